import { ref } from 'vue'
import { catchMixin } from '@/common/utils/catchMixin'
import { signInDevice } from '@/components/velto-bindphone/signInDevice'
import { useApp } from '@/useApp'
import { useLater } from '@/utils/useLater'
import { afterGetuserinfo, startSession, updateLoginMethod } from './afterSignIn'

const AUTHORISED = 6000
const RATE_MS = 3000

/** The ways in that begin outside the app: WeChat, Apple, and the carrier's one-tap sign-in. */
export function useOtherWays() {
  const app = useApp()
  const { api, phone, storage, $router } = app
  const { openError, mask } = catchMixin()
  const later = useLater()
  /** The sign-in went on to the page that asks for a phone. */
  const noBindPhone = ref(false)
  let isLoginning = false

  async function signInWith(provider: 'weixin' | 'apple') {
    if (isLoginning) return
    if (['none', 'unknown'].includes(phone.network.type()))
      return openError({ type: 2, desc: '您的网络未连接\n请先检查网络!' })
    isLoginning = true
    try {
      if (!(await phone.signIn.list()).includes(provider)) return
      await phone.signIn.signIn(provider)
      noBindPhone.value = true
      await $router.push('Authorized', { otherWay: provider === 'apple' ? 'Apple' : 'Wechat' })
    } catch {
      if (provider === 'weixin') void phone.native.toast('微信登录授权失败', { icon: 'none' })
    } finally {
      isLoginning = false
    }
  }

  /** An attempt began less than three seconds ago: the next tap only ends that wait. */
  let tapRate = false
  async function onkeyLogin() {
    if (tapRate) return void (tapRate = false)
    tapRate = true
    later(RATE_MS, () => (tapRate = false))
    updateLoginMethod(app, 'rate')
    if (!(await phone.carrier.checkVerifyEnable()).enable)
      return void phone.native.toast('您的流动网络讯号异常，\n请使用其他方式登录', { icon: 'none' })
    const { code, content = '' } = await phone.carrier.loginAuth({})
    if (code !== AUTHORISED) return
    const unmask = mask()
    try {
      const clientId = storage.get('facilityId')
      startSession(app, await api.AppWithAuroraLogin({ token: content, clientId, ...signInDevice(app) }))
      await afterGetuserinfo(app, openError)
    } catch (error) {
      openError(error)
    } finally {
      unmask()
    }
  }

  return {
    noBindPhone,
    signin_wechat: () => void signInWith('weixin'),
    signin_apple: () => void signInWith('apple'),
    onkeyLogin: () => void onkeyLogin(),
  }
}
