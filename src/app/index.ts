import type { AppContext } from '../context.ts'
import { createDevice, type Device } from './device.ts'
import { createInstaller, type Installer } from './installer.ts'
import { createLaunch, type Launch } from './launch.ts'
import { createLinks, type Links } from './links.ts'
import { createOutbox, type Outbox } from './outbox.ts'
import { createPictures, type Pictures } from './pictures.ts'
import { createPush, type PushNotices } from './push.ts'
import { createServices, type Services } from './services.ts'

/** The services that live as long as the app. Each file beside this one has a group of them. */
export interface AppRoot extends Launch, Links, PushNotices, Pictures, Outbox, Device, Installer, Services {}
export type { UserPlace } from './services.ts'

export const createAppRoot = (app: AppContext): AppRoot => ({
  ...createLaunch(app),
  ...createLinks(app),
  ...createPush(app),
  ...createPictures(app),
  ...createOutbox(app),
  ...createDevice(app),
  ...createInstaller(app),
  ...createServices(app),
})
