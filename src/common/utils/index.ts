import type { AppContext } from '../../context.ts'
import { createHubConnection, type HubConnection } from './hub/connection.ts'
import { createFrameClassifier, type FrameClassifier } from './hub/classifier.ts'
import { createMessageSender, type MessageSender } from './hub/sending.ts'
import { createLegacyRequest, type LegacyRequest } from './request/legacy.ts'
import { createSession, type Session } from './session.ts'
import { createSharedUtils, type SharedUtils } from './shared.ts'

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
