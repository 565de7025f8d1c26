import type { ServerCall } from '../../api/hub.ts'

/** The outcome of one of the app's sends. State 200 confirms it. */
export interface HubCompletion {
  /** The local id of the message. */
  invocationId: string
  state: number
  data: any
  desc?: string
}
/** One call of the server, its arguments brought into one form. */
export type HubInvocation = ServerCall
export type ReceivedMessages = [completions: HubCompletion[], calls: HubInvocation[]]
