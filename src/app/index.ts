import type { AppContext } from '@/context'
import { createDevice, type Device } from './device'
import { createInstaller, type Installer } from './installer'
import { createLaunch, type Launch } from './launch'
import { createLinks, type Links } from './links'
import { createOutbox, type Outbox } from './outbox'
import { createPictures, type Pictures } from './pictures'
import { createPush, type PushNotices } from './push'
import { createReceipts, type Receipts } from './receipts'
import { createServices, type Services } from './services'

/** The services that live as long as the app. Each file beside this one has a group of them. */
export interface AppRoot extends Launch, Links, PushNotices, Pictures, Outbox, Receipts, Device, Installer, Services {}
export type { UserPlace } from './services'

export const createAppRoot = (app: AppContext): AppRoot => ({
  ...createLaunch(app),
  ...createLinks(app),
  ...createPush(app),
  ...createPictures(app),
  ...createOutbox(app),
  ...createReceipts(app),
  ...createDevice(app),
  ...createInstaller(app),
  ...createServices(app),
})
