import type { AppContext } from '@/context'
import { endpoints } from '@/common/api'

interface InstalledVersion {
  version: string
  code: number | string
}

/** These ask about the user: a visitor's token must not answer for one. */
const tokenOnlyUrls = [endpoints.GetLandlordIdentityStatus.path, endpoints.GetUserInfo.path]

/** The token that a call of this endpoint, or the hub, carries now: the user's, else the visitor's. */
export const tokenFor = ({ $store, storage }: AppContext, url = '') =>
  $store.state.token || (tokenOnlyUrls.includes(url) ? '' : storage.get('anonymous-token'))

/** Where the user is, for the server's log. */
export function requestUrl({ $router, $store }: AppContext) {
  const { name, path } = $router.route
  if (!name) return 'onLaunch'
  return name === 'Index' ? `${path}?tabIndex=${$store.state.tabIndex}` : path
}

/** The version that the update check has noted, else the one that the phone names. */
export function installedVersion({ storage, phone }: Pick<AppContext, 'storage' | 'phone'>): InstalledVersion {
  const { appVersion, appVersionCode } = phone.system
  return (storage.get('version') as InstalledVersion | '') || { version: appVersion, code: appVersionCode }
}

export function createHeaders(app: AppContext, url: string, { version, code } = installedVersion(app)) {
  const { storage, isIos, brand } = app
  const device = [storage.get('deviceIMEI'), storage.get('deviceOAID')]
  return {
    Authorization: `Bearer ${tokenFor(app, url)}`,
    RequestUrl: url.includes('GetWeChatJSConfig') ? 'onLaunch' : requestUrl(app),
    'content-encoding': 'gzip',
    facilityId: storage.get('facilityId'),
    DI: ['app', isIos ? 'ios' : 'android', version, code, brand || '-', ...device].join('/'),
  }
}
