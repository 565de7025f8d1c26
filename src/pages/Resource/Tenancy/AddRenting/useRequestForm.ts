import { computed, inject, provide, reactive, ref, type InjectionKey } from 'vue'
import type { Country } from '@/common/api/records/common'
import { catchMixin } from '@/common/utils/catchMixin'
import { useApp } from '@/useApp'
import { placeGap, stepGap } from './checks'
import { fromDraft, toDraft } from './draft'
import { blankForm, renewDates, todayIn, wishesOf, type RequestForm } from './rentInfo'

export type Transport = 'subway' | 'bus'
/** Also homes further away are taken, if one of these stops is near. */
export interface TransitOption {
  allow: boolean
  /** What the city has, and what of it the renter takes. */
  known: Transport[]
  transportationModeArr: Transport[]
}
const transitOption = (allow: boolean): TransitOption => ({ allow, known: [], transportationModeArr: [] })

export type RequestState = ReturnType<typeof createRequestForm>
const REQUEST: InjectionKey<RequestState> = Symbol('request')
/** The form that the page and its parts share. */
export const useRequestForm = () => inject(REQUEST)!

const lastStep = 4
const textOf = (form: RequestForm) => JSON.stringify(wishesOf(form))

/** The request that is being written: one form for each country, of which one is shown. */
export function createRequestForm() {
  const { storage } = useApp()
  const { openError } = catchMixin()
  const draft = storage.get('rentInfo')
  const place = storage.get('homeOptions') || storage.get('tempLocationPosition')
  const opened: Country = draft ? draft.rentInfo.country : place && place.country === 20 ? 20 : 19
  const forms = reactive({ 19: blankForm(19), 20: blankForm(20) })
  if (draft) forms[opened] = fromDraft(draft)
  const country = ref(opened)
  const form = computed(() => forms[country.value])

  function countryChange() {
    country.value = country.value === 19 ? 20 : 19
    form.value.rentInfo.startDate = todayIn(country.value)
    renewDates(form.value)
  }
  /** Compared with empty forms of today. */
  function isChanged() {
    const isFilled = (one: RequestForm) => {
      renewDates(one)
      return textOf(one) !== textOf(blankForm(one.rentInfo.country))
    }
    return country.value !== opened || Object.values(forms).some(isFilled)
  }

  /** Tells what is missing: answers whether nothing is. */
  function passes(gap: string) {
    if (gap) openError({ type: 2, desc: gap })
    return !gap
  }
  /** The places have to be there for every move, what the current step asks for only on the way forward. */
  function checkCurrentFull(isForward: boolean) {
    const { fullIndex, fulledStep } = form.value
    if (!passes(placeGap(form.value) || (isForward ? stepGap(form.value, fullIndex) : ''))) return false
    if (isForward || fullIndex === lastStep) fulledStep[fullIndex] = true
    return true
  }
  function nextStepItem() {
    if (checkCurrentFull(true)) form.value.fullIndex++
  }
  function prevStepItem() {
    if (checkCurrentFull(false)) form.value.fullIndex--
  }
  function changeItemIndex(step: number) {
    const { fullIndex, fulledStep } = form.value
    if (step === fullIndex || !checkCurrentFull(step > fullIndex)) return
    const isOpen = fulledStep.slice(0, lastStep).every(Boolean) || fulledStep[step] || fulledStep[step - 1]
    form.value.fullIndex = isOpen ? step : fullIndex + 1
  }

  const request = {
    /** The form on screen. */
    form,
    country,
    /** By `areaStatus`. */
    allowFarHouse: reactive({ 0: transitOption(false), 1: transitOption(true) }),
    countryChange,
    isChanged,
    saveDraft: () => storage.set('rentInfo', toDraft(form.value)),
    nextStepItem,
    prevStepItem,
    changeItemIndex,
  }
  provide(REQUEST, request)
  return request
}
