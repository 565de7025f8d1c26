import type { AppContext } from '@/context'
import { types_mu } from '@/store'
import { accountKeys } from '@/storageKeys'
import { endpoints } from '@/common/api'
import type { Facility } from '@/common/api/records/user'
import { createHeaders } from './request/headers'

export interface Session {
  /**
   * Leaves nothing of the account behind; does nothing while nobody is signed in. It never navigates. True keeps the
   * countdown of the verification code.
   */
  loginOut(keepCountdown?: boolean): void
  /** Signs out and puts this page in the place of all others. No leave prompt can stop it. */
  loginOutTo(page: 'Login' | 'Index'): Promise<void>
  /** The phone no longer gets the account's push messages. Sent while the token still counts, so before `AccountLogout`. */
  unbindPushClient(): Promise<void>
  /** Registers the phone with the back-end; `done` gets its id. */
  getDevice(done?: (facilityId: string) => void): void
}

export function createSession(app: AppContext): Session {
  const { phone, storage, $simpleCache } = app

  /** The headers are those of this moment, whoever is signed in when the id is known; how it ends concerns nobody. */
  async function unbindPushClient() {
    const { method, path } = endpoints.UnbindPushClientId
    const headers = createHeaders(app, path)
    try {
      const clientId = app.$store.state.clientId || (await phone.push.clientId())
      await app.http.request({ method, url: app.$url + path, data: { clientId }, headers })
    } catch (error) {
      console.warn('unbindPushClient', error)
    }
  }

  function resetStore() {
    const { commit } = app.$store
    commit(types_mu.CLEARTOKEN)
    commit(types_mu.UPDATEUSERINFO, '')
    commit(types_mu.UPDATEUSERROLE, 0)
    commit(types_mu.UPDATEALREADYNUM, 0)
    commit(types_mu.SETUSERTYPECONFIG, [])
    commit(types_mu.UPDATECHOOSEMEMBER, [])
    commit(types_mu.UPDATECACHEVB, 0)
    commit(types_mu.UPDATEBINDCLIENTSTATUS, false)

    commit(types_mu.UPDATEUNREADCOUNT, 0)
    commit(types_mu.UPDATESTAFFHASUNREAD, false)
    commit(types_mu.UPDATENEWMATCHCOUNT, 0)
    commit(types_mu.UPDATENEWMATCHNUMBER, 0)
    commit(types_mu.UPDATENEWTENANTCOUNT, false)
    commit(types_mu.CLEARRECEIVEMATCHMESSAGE)
    commit(types_mu.UPDATETEMPINAPPRECEIVEMESSAGE, [])
    commit(types_mu.DELETENOTICEINFO)

    commit(types_mu.UPDATENOSENDCUSTOMERRECORD, [])
    commit(types_mu.UPDATENOSENDCONTACTRECORD, [])
    commit(types_mu.UPDATENOSENDCUSTOMERFILE, [])
    commit(types_mu.UPDATENOSENDCONTACTFILE, [])
    commit(types_mu.UPDATEUPLOADINGCUSTOMERFILE, [])
    commit(types_mu.UPDATEUPLOADINGCONTACTFILE, [])
    commit(types_mu.CLEARNOLOGINPATH)
    commit(types_mu.CLEARRENTINGLISTPARAMS)
  }

  function loginOut(keepCountdown = false) {
    const { token, userInfo } = app.$store.state
    if (!token && !userInfo) return // what is stored now is a guest's
    void unbindPushClient()
    for (const key of accountKeys) $simpleCache.remove(key)
    resetStore()
    if (!keepCountdown) $simpleCache.remove('sendVerCode')
  }

  async function loginOutTo(page: 'Login' | 'Index') {
    app.$store.commit(types_mu.UPDATEFORCEEXIT, true)
    loginOut()
    await app.$router.replaceAll(page)
    app.$store.commit(types_mu.UPDATEFORCEEXIT, false)
  }

  /** Only as much as the user has agreed to, and nothing that names the phone while a store reviews the app. */
  async function describeDevice(): Promise<Facility> {
    const id = storage.get('facilityId')
    const { agreed } = phone.device
    const { model: type, platform: system, system: version } = phone.system
    if (app.isIos || (agreed && app.$store.state.androidCheckVersion === false)) {
      const ids = await phone.device.ids().catch(() => undefined)
      return { id, clientId: ids?.uuid, type, system, version, source: app.isIos ? 2 : 1 }
    }
    return agreed ? { id, clientId: await phone.device.androidId() } : { id }
  }

  /** A phone without an id registers once, however many ask for it meanwhile. */
  let first: Promise<string> | undefined
  const register = async () => app.api.AddUserFacility(await describeDevice())
  async function getDevice(done?: (facilityId: string) => void) {
    try {
      const isKnown = !!storage.get('facilityId')
      const facilityId = await (isKnown ? register() : (first ??= register().finally(() => (first = undefined))))
      if (!storage.get('facilityId')) storage.set('facilityId', facilityId)
      done?.(facilityId)
    } catch (error) {
      console.warn('getDevice', error) // whoever needs the id next tries again
    }
  }

  return { loginOut, loginOutTo, unbindPushClient, getDevice: (done) => void getDevice(done) }
}
