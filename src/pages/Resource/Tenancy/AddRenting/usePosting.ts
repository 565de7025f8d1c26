import { reactive } from 'vue'
import { catchMixin } from '@/common/utils/catchMixin'
import { partsOf } from '@/common/utils/pageParts'
import { onBeforeLeave, usePage } from '@/platform/pages'
import { types_ac, types_mu } from '@/store'
import { useApp } from '@/useApp'
import { useLater } from '@/utils/useLater'
import { tenancyRecord } from './tenancyRecord'
import { useRequestForm } from './useRequestForm'

const COUNTDOWN = 3
interface PostingState {
  status: 'idle' | 'posting' | 'published'
  tempCountdown: number
  /** The page of the request did not open. */
  isLeftBehind: boolean
}

/** Sends the request, and opens its page once the server has taken it and the countdown is over. */
export function usePosting() {
  const { api, events, storage, $router, $simpleCache, $store } = useApp()
  const { task } = catchMixin()
  const { form, allowFarHouse } = useRequestForm()
  const page = usePage()
  const later = useLater()
  const state = reactive<PostingState>({ status: 'idle', tempCountdown: COUNTDOWN, isLeftBehind: false })
  let tenancyId = ''
  let timer = 0

  function countDown() {
    timer = later(1000, () => {
      state.tempCountdown--
      if (state.tempCountdown) countDown()
      else void moveOn()
    })
  }
  async function moveOn() {
    if (state.tempCountdown || !tenancyId) return
    if (page.query.from !== 'RentingList') {
      if ($store.state.role !== 2) $store.commit(types_mu.UPDATEUSERROLE, 2)
      $store.commit(types_mu.UPDATETABINDEX, 'Match')
    }
    state.isLeftBehind = !(await $router.replace('RentingInfo', { id: tenancyId, isShowMatch: 1 }))
  }

  const post = task(api.AddTenancyRecord, { mask: false, isDeed: true })
  async function startMatching() {
    if (state.status !== 'idle') return
    state.status = 'posting'
    partsOf(page).showToast?.close() // what was wrong before is mended
    countDown()
    const answer = await post(tenancyRecord(form.value, allowFarHouse))
    if (!answer) {
      clearTimeout(timer)
      Object.assign(state, { status: 'idle', tempCountdown: COUNTDOWN })
      return
    }
    state.status = 'published'
    tenancyId = answer.data
    storage.remove('rentInfo')
    events.emit('refreshHome', true)
    events.emit('refreshRentingList')
    const { userInfo } = $store.state
    if (userInfo) $simpleCache.remove(`show_download_tip&rentingInfo:userid_${userInfo.id}`)
    void $store.dispatch(types_ac.GETUSERINFO, () => events.emit('closeCommon'))
    await moveOn()
  }
  /** Nobody would know whether the request was published. */
  onBeforeLeave(() => state.status !== 'posting' || $store.state.forceExit)

  return { state, startMatching }
}
