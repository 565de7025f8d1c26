import { computed, onScopeDispose, reactive, ref } from 'vue'
import { catchMixin } from '@/common/utils/catchMixin'
import type { ErrorRecord } from '@/common/utils/request/StatusCode'
import { checkPhone, PhoneAreaArr } from '@/components/velto-bindphone/phoneNumber'
import { signInDevice } from '@/components/velto-bindphone/signInDevice'
import { useCodeWait } from '@/components/velto-bindphone/useCodeWait'
import type { VerifiedPhone } from '@/components/velto-bindphone/usePhoneProof'
import { useApp } from '@/useApp'
import { onLoad, onShow } from '@/platform/pages'
import { useLater } from '@/utils/useLater'
import { afterGetuserinfo, startSession, updateLoginMethod } from './afterSignIn'
import { checkAuthForm, hasPhone, signInBody, signInWithPhone, type SignInForm } from './signInForm'

interface Dialogs {
  /** Asks an account without a phone for one. */
  bindphoneTip(): void
  /** Tells why that phone was refused. */
  showMessage(text?: string): void
  privacyAgreement(): void
}

const NO_PHONE = 1009
const LOCK_MS = 5000
const CONSENT_MS = 100
/** While their store reviews the app, these builds ask for consent before every way in. */
const strictBrands = ['huawei', 'douyin']

/** The form of the sign-in page, the code that it asks for, and the sign-in itself. */
export function useSignIn(dialogs: Dialogs) {
  const app = useApp()
  const { api, isIos, storage, $brand, $config, $store } = app
  const { openError, mask } = catchMixin()
  const later = useLater()
  const tell = (desc: string) => openError({ type: 2, desc })

  // ---- the form

  const form = reactive<SignInForm>({ isPwdLogin: false, userCode: '', password: '', vercode: '', indexPhoneArea: 0 })
  const codeWait = useCodeWait()
  /** Begins with the account that was typed or used last, unless a code is on its way to another phone. */
  onLoad(() => {
    const last = storage.get('loginRecord')
    codeWait.resume()
    if ($store.state.loginCachePhone) return offer($store.state.loginCachePhone)
    if (!last) return
    form.isPwdLogin = last.hasPwd
    offer((!last.hasPwd && codeWait.waitingPhone()) || last.phoneNumber)
  })
  onShow(() => {
    codeWait.resume()
    if (!form.userCode) offer(codeWait.waitingPhone())
  })
  /** A phone comes with its area: next to the password nobody could choose it. */
  function offer(account = '') {
    form.userCode = account
    const area = PhoneAreaArr.findIndex((one) => checkPhone(account, one))
    if (area >= 0) form.indexPhoneArea = area
  }
  function setMode(isPwdLogin: boolean) {
    form.isPwdLogin = isPwdLogin
    if (!isPwdLogin && /\D/.test(form.userCode)) form.userCode = '' // a user number gets no code
  }

  const isAsking = ref(false)
  async function sendVerCode() {
    if (codeWait.wait.countDown) return tell('您刚刚获取过验证码了!\n\r请在倒计时结束后再试吧')
    if (!hasPhone(form)) return tell('请输入正确的手机号')
    if (isAsking.value) return
    isAsking.value = true
    const phone = form.userCode
    try {
      await api.GetAccountVerCode({ phone, type: 1 })
      codeWait.start(phone)
      tell('短信发送成功，请注意查收')
    } catch (error) {
      openError(error)
    } finally {
      isAsking.value = false
    }
  }

  // ---- consent, while a store reviews the app

  const androidAgree = ref(false)
  const isReviewed = computed(() => !isIos && !!$store.state.androidCheckVersion)
  const isStrict = computed(() => isReviewed.value && strictBrands.includes($brand))
  const showsAgreementBox = computed(() => (form.isPwdLogin ? isStrict.value : isReviewed.value))
  let afterConsent = () => {}
  /** Answers whether the way is free; if not, it goes on by itself once the user has agreed. */
  function hasConsent(isNeeded: boolean, goOn: () => void) {
    if (!isNeeded || androidAgree.value) return true
    afterConsent = goOn
    dialogs.privacyAgreement()
    return false
  }
  function handleAgree() {
    androidAgree.value = true
    later(CONSENT_MS, () => afterConsent())
  }

  // ---- the sign-in

  /** An attempt is on its way. After a while another one may start all the same. */
  const loginStatus = ref(false)
  let attempts = 0
  /** Somebody is signed in, or the page is gone: answers that are still to come change nothing. */
  let isSignedIn = false
  let isGone = false
  onScopeDispose(() => (isGone = true))
  let bindPhoneCacheTagId: string | undefined
  /** What the server has accepted: when the user's record did not come, the same again asks for nothing but that. */
  let accepted = ''

  async function enter() {
    isSignedIn = true
    await afterGetuserinfo(app, openError)
    isSignedIn = !!$store.state.userInfo
  }
  onLoad(() => void ($store.state.token && !$store.state.userInfo && enter()))

  /** With a verified phone: again, for an account that had none. */
  async function signin(verified?: VerifiedPhone) {
    if (loginStatus.value || isSignedIn) return
    const fault = verified ? '' : checkAuthForm(form, $config.isProduction)
    if (fault) return tell(fault)
    if (!hasConsent(showsAgreementBox.value, () => void signin(verified))) return

    const attempt = ++attempts
    loginStatus.value = true
    const release = () => attempt === attempts && (loginStatus.value = false)
    later(LOCK_MS, release)
    const unmask = mask()
    const way = form.isPwdLogin ? 'password' : 'vercode'
    const body = verified
      ? signInWithPhone(verified, signInDevice(app), bindPhoneCacheTagId)
      : signInBody(form, signInDevice(app), bindPhoneCacheTagId)
    const proof = JSON.stringify(body)
    try {
      if (!$store.state.token || accepted !== proof) {
        const token = await api.AccountLogin(body)
        if (isSignedIn || isGone) return
        startSession(app, token)
        updateLoginMethod(app, way)
        accepted = proof
      }
      await enter()
    } catch (error) {
      if (!isSignedIn && !isGone && attempt === attempts) tellRefusal(error, !!verified)
    } finally {
      release()
      unmask()
    }
  }
  function tellRefusal(error: unknown, isRepeat: boolean) {
    const { code, data, desc } = (error ?? {}) as ErrorRecord
    form.vercode = ''
    if (code === NO_PHONE) {
      bindPhoneCacheTagId = data as string
      dialogs.bindphoneTip()
    } else if (isRepeat) dialogs.showMessage(desc)
    else openError(error)
  }

  return {
    form,
    wait: codeWait.wait,
    setMode,
    isAsking,
    sendVerCode,
    androidAgree,
    isReviewed,
    isStrict,
    showsAgreementBox,
    hasConsent,
    handleAgree,
    loginStatus,
    signin,
  }
}
