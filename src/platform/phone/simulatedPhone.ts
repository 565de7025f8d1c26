import type { LocalFile, Off, Phone, SystemInfo } from './phone.ts'

const listeners = <Payload>() => {
  const all = new Set<(payload: Payload) => void>()
  return {
    on(listener: (payload: Payload) => void): Off {
      all.add(listener)
      return () => all.delete(listener)
    },
    emit: (payload: Payload) => [...all].forEach((listener) => listener(payload)),
  }
}

export type SimulatedPhone = ReturnType<typeof createSimulatedPhone>

/** A phone in the browser. What a browser can do it does, the rest answers as it is told. */
export function createSimulatedPhone(settings: Partial<SystemInfo> = {}) {
  const platform = settings.platform ?? 'android'
  const system: SystemInfo = {
    platform,
    system: platform === 'ios' ? 'iOS 16.2' : 'Android 13',
    osName: platform,
    osVersion: platform === 'ios' ? '16.2' : '13',
    brand: 'browser',
    model: 'browser',
    windowWidth: window.innerWidth,
    windowHeight: window.innerHeight,
    statusBarHeight: 0,
    safeAreaInsets: { top: 0, bottom: 0 },
    appName: '维途生活',
    appVersion: '1.1.9',
    appVersionCode: 30,
    ...settings,
  }
  const files = new Map<string, Blob>()
  const none = () => () => {}
  const refused = () => Promise.reject(new Error('not on this phone'))
  const foreground = listeners<boolean>()
  const phone = {
    system,
    device: {
      ids: () => Promise.resolve({ uuid: 'browser', imei: '', oaid: '' }),
      androidId: () => Promise.resolve('browser'),
      agreed: true,
      agree() {},
    },
    permissions: {
      state: () => 'granted',
      request: () => Promise.resolve('granted'),
      openSettings() {},
    },
    push: { clientId: () => Promise.resolve('browser'), onClick: none, onReceive: none, setBadge() {} },
    launch: { arguments: '', source: '', pathExtra: '', onNewIntent: none, setShortcuts() {} },
    signIn: { list: () => Promise.resolve([]), signIn: refused, signOut: () => Promise.resolve() },
    carrier: {
      init: () => Promise.resolve({ code: 8000 }),
      checkVerifyEnable: () => Promise.resolve({ enable: false }),
      preLogin: () => Promise.resolve({ code: 7000 }),
      loginAuth: refused,
      onNotice: none,
    },
    payment: { request: refused, products: () => Promise.resolve([]), purchase: refused },
    pictures: { choose: () => Promise.resolve([]), size: refused, saveToAlbum: () => Promise.resolve() },
    files: {
      add(content, name = 'file'): Promise<LocalFile> {
        const path = `_temp/${Date.now()}-${files.size}-${name}`
        files.set(path, content)
        return Promise.resolve({ path, size: content.size, name })
      },
      keep: (path) => Promise.resolve(path),
      read: (path) => Promise.resolve(files.get(path)),
      remove: (path) => Promise.resolve(void files.delete(path)),
      address: (path) => Promise.resolve(files.has(path) ? URL.createObjectURL(files.get(path)!) : undefined),
    },
    recorder: { record: refused },
    sounds: { createPlayer: () => ({ play() {}, pause() {}, resume() {}, seek() {}, stop() {} }) },
    installer: {
      list: () => Promise.resolve([]),
      remove: () => Promise.resolve(),
      download: () => ({ pause() {}, resume() {}, abort() {}, done: refused() }),
      move: () => Promise.resolve(),
      sha256: () => Promise.resolve(''),
      install: refused,
    },
    share: { to: refused, system: refused },
    network: { type: () => 'wifi', onChange: none },
    keyboard: { onHeight: none, hide() {} },
    window: {
      onResize: none,
      setStatusBar() {},
      closeSplash() {},
      lockPortrait() {},
      onBackKey: none,
      onForeground: foreground.on,
      onEdgeSwipe: none,
    },
    native: {
      toast: (text) => Promise.resolve(console.info(text)),
      hideToast() {},
      dialog: () => Promise.resolve(false),
      actionSheet: () => Promise.resolve(-1),
    },
    vibrate() {},
    clipboard: { write: () => Promise.resolve(), read: () => Promise.resolve('') },
    call() {},
    openUrl() {},
    openApp: refused,
    quit() {},
    restart() {},
  } satisfies Phone
  return phone
}
