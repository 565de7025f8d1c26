import type { AppContext } from '../../../context.ts'

/** The one connection to the hub: built, kept up and started again. `websocketStatus` of the store tells whether it is up. */
export interface HubConnection {
  /** Builds a new connection after so many ms and starts it. */
  socketInit(delay?: number): void
  signalr_start(started?: () => void): void
  signalr_interval(): void
  signalr_getState(): boolean
  signalr_showError(down: boolean): void
  /** Calls a hub method; its result comes back. */
  signalr_invoke(method: string, ...args: unknown[]): Promise<any>
  socketPing(success?: () => void, failure?: (error: unknown) => void): void
  socketClose(): Promise<string>
  checkSocketStatus(): void
}

export function createHubConnection(_app: AppContext): HubConnection {
  return {
    socketInit() {},
    signalr_start() {},
    signalr_interval() {},
    signalr_getState: () => false,
    signalr_showError() {},
    signalr_invoke: () => Promise.reject(new Error('no hub')),
    socketPing() {},
    socketClose: () => Promise.resolve('connection.stop'),
    checkSocketStatus() {},
  }
}
