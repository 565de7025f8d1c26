import type { UploadType } from '@/common/api/records/user'
import type { AppContext } from '@/context'
import { types_mu } from '@/store'

/** What the app may know of the phone, and the carrier's one-tap login, which needs to know it. */
export interface Device {
  /** The id that the back-end knows the phone by: '000000' while the phone may not be asked. */
  getUniqueId(): Promise<{ fingerId: string }>
  /** How many files of a kind the phone may still upload today. */
  leftToday(uploadType: UploadType): Promise<number>
  /** Android: asks whether the store still reviews this build, which decides what may be read. False without an answer. */
  checkAndroid(): Promise<boolean>
  /** Registers the push client and starts the one-tap login; `refresh` also when it runs already. */
  pluginThird(refresh?: boolean): Promise<void>
  /** The user's consent, or the platform's own, covers reading the identifiers of the phone. */
  mayIdentify(): boolean
  /** iOS: which permissions are given, to see whether the user has changed one in the settings. */
  getPermissionList(): { name: string; allow: boolean }[]
}

const UNKNOWN = '000000'
const LOGIN_READY = 8000
const PRE_LOGIN_DONE = 7000

export function createDevice(app: AppContext): Device {
  const { phone, storage, isIos, $brand: brandName } = app
  const log = (JVerification: string, result: unknown) => void app.api.WriteLog({ JVerification, result })

  function mayIdentify() {
    const { androidCheckVersion, androidNeedShowThirdLogin } = app.$store.state
    return isIos || (phone.device.agreed && (androidCheckVersion === false || androidNeedShowThirdLogin))
  }

  async function getUniqueId() {
    const known = storage.get('currentFingerId')
    const isReviewed = !!app.$store.state.androidCheckVersion && ['huawei', 'vivo', 'oppo'].includes(brandName)
    if (!isIos && isReviewed && !phone.device.agreed) {
      if (!known) throw new Error('no device id before the consent')
      return { fingerId: known }
    }
    if (!mayIdentify()) {
      if (!known) storage.set('currentFingerId', UNKNOWN)
      return { fingerId: known || UNKNOWN }
    }
    const { uuid, imei, oaid } = await phone.device.ids()
    if (oaid) storage.set('deviceOAID', oaid)
    storage.set('currentFingerId', uuid)
    storage.set('deviceIMEI', imei)
    return { fingerId: uuid }
  }

  async function checkAndroid() {
    const { api, $store } = app
    void api.CheckAndroidVersionForAuroraLogin({ brandName }).then(
      (allowed) => $store.commit(types_mu.UPDATEANDROIDNEEDSHOWTHIRDLOGIN, !!allowed),
      () => {},
    )
    const version = phone.system.appVersion
    const isReviewed = await api.CheckAndroidVersion({ version, brandName }).catch(() => undefined)
    if (isReviewed === undefined) return false
    $store.commit(types_mu.UPDATEANDROIDCHECKVERSION, isReviewed)
    await getUniqueId().catch(() => {})
    return true
  }

  async function pluginThird(refresh = false) {
    const { initJvCode } = app.$store.state
    void app.root.bindPushClientid()
    log('准备初始化一键登录', { initJvCode, refresh })
    if ((initJvCode && !refresh) || !mayIdentify()) return
    void app.root.removePartialInstallers()
    await startCarrierLogin().catch((error) => console.warn('JG-JVerification', error))
  }

  async function startCarrierLogin() {
    const { commit } = app.$store
    const result = await phone.carrier.init()
    log('初始化一键登录中', result)
    const isReady = result.code === LOGIN_READY
    commit(types_mu.UPDATEINITJVCODE, isReady)
    if (!isReady || !(await phone.carrier.checkVerifyEnable()).enable) return
    const { code } = await phone.carrier.preLogin()
    commit(types_mu.UPDATEISPRELOGIN, code === PRE_LOGIN_DONE)
  }

  function getPermissionList() {
    if (!isIos) return []
    const kinds = { RECORD: 'microphone', GALLERY: 'photos', CAMERA: 'camera' } as const
    return Object.entries(kinds).map(([name, kind]) => ({ name, allow: phone.permissions.state(kind) === 'granted' }))
  }

  const leftToday = (uploadType: UploadType) =>
    app.api.GetMyUploadCounts({ uploadType, fingerId: storage.get('currentFingerId') })

  return { getUniqueId, leftToday, checkAndroid, pluginThird, mayIdentify, getPermissionList }
}
