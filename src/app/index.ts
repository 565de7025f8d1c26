import type { AppContext } from '../context.ts'
import type { UpdateData } from '../common/api/records/user.ts'

/** The services that live as long as the app. Each file beside this one has a group of them. */
export interface AppRoot {
  onLaunch(): void
  onShow(): void
  onHide(): void
  /** One value of an address's query. */
  getQuery(name: string, address: string): string
  /** Addresses at which stored pictures can be shown. */
  resetPicUrl(paths: string[]): string[]
  /** Notes that a page was opened. */
  getBrowseHistory(page: string, isSignedIn: boolean): void
  /** The user's city, found by the network address. */
  getLocation(found?: (place: UserPlace) => void): Promise<void>
  /** Rejects when there is no update. */
  checkUpdateApp(options?: { apkVersion?: string; wgtVersion?: string; upateToLatest?: boolean }): Promise<UpdateData>
  startDownload(offer: UpdateData, ready?: () => void): void
  copyClipBoard(text: unknown, tell?: boolean): void
}
export interface UserPlace {
  city: string
  country: string
  lat: number
  lng: number
}

export function createAppRoot(app: AppContext): AppRoot {
  return {
    onLaunch() {},
    onShow() {},
    onHide() {},
    getQuery: () => '',
    resetPicUrl: (paths) =>
      paths.map((path) => (/^\/?uploads\//.test(path) ? `${app.$url}/${path.replace(/^\//, '')}` : path)),
    getBrowseHistory() {},
    getLocation: () => Promise.resolve(),
    checkUpdateApp: () => Promise.reject(new Error('no update')),
    startDownload() {},
    copyClipBoard: (text) => void app.phone.clipboard.write(String(text)),
  }
}
