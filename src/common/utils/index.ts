import type { AppContext } from '@/context'
import { createHubConnection, type HubConnection } from './hub/connection'
import { createFrameClassifier, type FrameClassifier } from './hub/classifier'
import { createMessageSender, type MessageSender } from './hub/sending'
import { createLegacyRequest, type LegacyRequest } from './request/legacy'
import { createSession, type Session } from './session'
import { createSharedUtils, type SharedUtils } from './shared'

/** What screens use all over: formats, the hub, sending messages, signing out. */
export interface Utils extends SharedUtils, HubConnection, FrameClassifier, MessageSender, Session {
  request: LegacyRequest
}

export const createUtils = (app: AppContext): Utils => ({
  ...createSharedUtils(app),
  ...createHubConnection(app),
  ...createFrameClassifier(app),
  ...createMessageSender(app),
  ...createSession(app),
  request: createLegacyRequest(app),
})
