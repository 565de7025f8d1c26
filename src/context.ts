import type { AppRoot } from './app/index'
import { createAppRoot } from './app/index'
import { createAppFields, type AppFields } from './appFields'
import { createApi, type Api } from './common/api/index'
import { createRequest } from './common/utils/request/index'
import { createUtils, type Utils } from './common/utils/index'
import { createEvents, type Events } from './events'
import type { Platform } from './platform/index'
import { createRouter, type Router } from './router/index'
import { createStore, type Store } from './store/index'
import { createAreaCodes, type AreaCodes } from './utils/areaCodes'
import { createPermissionUtils, type PermissionUtils } from './utils/permissionUtils'
import { createSideSlipDetector, type SideSlipDetector } from './utils/sideSlipDetector'
import { createAppStorage, type AppStorage } from './storageKeys'
import { createSimpleCache, type SimpleCache } from './utils/simpleCache'

/**
 * One app. Its parts need each other in a circle, so each is made with this record and reads it only when it is called,
 * never while it is being made.
 */
export interface AppContext extends Omit<Platform, 'storage'>, AppFields {
  storage: AppStorage
  events: Events
  $simpleCache: SimpleCache
  areaCodes: AreaCodes
  permissionUtils: PermissionUtils
  sideSlipDetector: SideSlipDetector
  $store: Store
  $router: Router
  /** The functions of the back-end: `api.GetPrice()`. */
  api: Api
  $utils: Utils
  /** The app's own services: launch, links, pictures, updates. */
  root: AppRoot
}

export function createAppContext(platform: Platform): AppContext {
  const app = { ...platform, ...createAppFields(platform) } as AppContext
  app.storage = createAppStorage(platform.storage)
  app.events = createEvents()
  app.$simpleCache = createSimpleCache(app.storage)
  app.areaCodes = createAreaCodes(app.storage)
  app.permissionUtils = createPermissionUtils(app.phone)
  app.sideSlipDetector = createSideSlipDetector(app.phone)
  app.$store = createStore(app)
  app.$router = createRouter(app)
  app.api = createApi(createRequest(app))
  app.$utils = createUtils(app)
  app.root = createAppRoot(app)
  return app
}
