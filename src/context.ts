import { inject, type InjectionKey } from 'vue'
import type { AppRoot } from './app/index.ts'
import { createAppRoot } from './app/index.ts'
import { createAppFields, type AppFields } from './appFields.ts'
import { createApi, type Api } from './common/api/index.ts'
import { createRequest } from './common/utils/request/index.ts'
import { createUtils, type Utils } from './common/utils/index.ts'
import { createEvents, type Events } from './events.ts'
import type { Platform } from './platform/index.ts'
import { createRouter, type Router } from './router/index.ts'
import { createStore, type Store } from './store/index.ts'
import { createAreaCodes, type AreaCodes } from './utils/areaCodes.ts'
import { createPermissionUtils, type PermissionUtils } from './utils/permissionUtils.ts'
import { createSideSlipDetector, type SideSlipDetector } from './utils/sideSlipDetector.ts'
import { createSimpleCache, type SimpleCache } from './utils/simpleCache.ts'

/**
 * One app. Its parts need each other in a circle, so each is made with this record and reads it only when it is called,
 * never while it is being made.
 */
export interface AppContext extends Platform, AppFields {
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

export const APP: InjectionKey<AppContext> = Symbol.for('app') // the same after a hot reload
/** The app that a component belongs to. */
export const useApp = () => inject(APP)!
