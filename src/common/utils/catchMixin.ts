import { nextTick, shallowReactive } from 'vue'
import { useApp, type AppContext } from '../../context.ts'
import { onHide, onShow, onUnload, usePage, type Page, type Query } from '../../platform/pages/index.ts'
import { types_mu } from '../../store/index.ts'
import type { ErrorRecord } from './request/StatusCode.ts'

/** What the frame of a page draws for it. */
export interface PageParts {
  /** The dialog host. */
  showToast?: { open(error: ErrorRecord): void; close(): void }
  /** The mask over a page that waits for the server. */
  loading?: { open(text?: string): void; close(): void }
}
const parts = new WeakMap<Page, PageParts>()
/** The frame fills it when it is drawn. */
export function partsOf(page: Page): PageParts {
  if (!parts.has(page)) parts.set(page, shallowReactive<PageParts>({}))
  return parts.get(page)!
}

/** A query as text, for logs and addresses: values stand as they are. */
const processReloadKey = (query: Query) =>
  Object.entries(query)
    .map(([name, value]) => `${name}=${value}`)
    .join('&')

/** Reloads what the user sees. */
export function currentPageReload({ $router, $store, events }: AppContext) {
  if ($router.route.name !== 'Index') return void $router.reload()
  const { tabIndex } = $store.state
  if (tabIndex === 'Home') events.emit('refreshHome')
  if (tabIndex === 'Match') events.emit('refreshMatch')
  if (tabIndex === 'ChatList') $store.commit(types_mu.UPDATEISREFRESHCHATLIST, true)
}

/** What every page and its components can do with their page. */
export function catchMixin() {
  const app = useApp()
  const page = usePage()
  /** A page that is loading is not drawn yet. */
  const whenDrawn = (show: (parts: PageParts) => void) =>
    partsOf(page).loading ? show(partsOf(page)) : void nextTick(() => show(partsOf(page)))
  return {
    /** Shows a failed call, or a message of the screen's own. Faults of the program are only logged. */
    openError(error: unknown) {
      if (!error) return
      if (error instanceof ReferenceError || error instanceof TypeError) return console.warn('代码报错：', error)
      whenDrawn(({ showToast }) => showToast?.open(error))
    },
    loading: {
      open: (text?: string) => whenDrawn(({ loading }) => loading?.open(text)),
      close: () => whenDrawn(({ loading }) => loading?.close()),
    },
    currentPageReload: () => currentPageReload(app),
    processReloadKey,
    async checkBindByOpenid(code: string, openId: string, wxCacheKey: string) {
      const answer = await app.api.HasBindUserByWeChatOpenId({ code, openId, wxCacheKey }).catch(() => undefined)
      if (answer?.wxCachekey) app.storage.set('wxCachekey', answer.wxCachekey)
    },
  }
}

/** The page in front tells that a tapped push message was meant for another account. */
export function usePushNotices() {
  const { events } = useApp()
  const page = usePage()
  const noCurrentUserNotice = (push: { Nickname: string }) =>
    partsOf(page).showToast?.open({ desc: push.Nickname, type: 5 })
  const stop = () => events.off('notCurrentUserNotifiction', noCurrentUserNotice)
  onShow(() => void setTimeout(() => page.shown && events.on('notCurrentUserNotifiction', noCurrentUserNotice)))
  onHide(stop)
  onUnload(stop)
}
