import type { AppContext } from '@/context'
import type { SessionType } from '@/common/api/records/chat'
import { numberToChinese } from './chineseNumber'
import { deepClone } from './deepClone'
import { emojiNames } from './emojiNames'
import { shortCityNames } from './shortCityNames'

export interface SharedUtils {
  /** The emoji names. */
  list: string[]
  sessionTypeConfig: SessionKind[]
  /** Px to responsive units, or back. */
  up2rpx(value: number, back?: boolean): number
  /** 7 as '07' */
  formatBit(number: number): number | string
  /** 3661 as '01:01:01' */
  formatSeconds(seconds: number): string
  /** 3661 as '01:01' */
  formatMintues(seconds: number): string
  /** 1234567.6 as '1,234,568' */
  numFormat(value: number | string | null | undefined): string
  /** In full-width digits. */
  functionToDBC(value: number | string): string
  /** A native toast that tells of a mistake. */
  showMsg(text: string): void
  deepClone<Value>(value: Value): Value
  /** 105 as '一百零五' */
  numberToChinese(number: number): string
  /** '大理白族自治州' as '大理州' */
  cityPinyinToName(name: string): string
}

/** How the chat screens label a conversation. */
export interface SessionKind {
  key: SessionType
  name: string
  color?: string
  value: 0 | 1 | 2 | 3
}
const sessionTypeConfig: SessionKind[] = [
  { key: 'tenant', name: '租客', color: '#FF6E72', value: 0 },
  { key: 'tenantByOwner', name: '租客 - 个人', color: '#FF6E72', value: 0 },
  { key: 'landlord', name: '出租人', color: '#FFAD74', value: 1 },
  { key: 'colleague', name: '同事', color: '#78B2C1', value: 2 },
  { key: 'system', name: '', value: 3 },
]

const FULL_WIDTH = 65_248

const formatBit = (number: number) => (number > 9 ? number : `0${number}`)
const formatMintues = (seconds: number) =>
  [Math.floor(seconds / 60) % 60, Math.floor(seconds % 60)].map(formatBit).join(':')

function numFormat(value: number | string | null | undefined) {
  const number = Number(value) || 0
  const whole = Math.sign(number) * Math.round(Math.abs(number))
  return (whole || 0).toLocaleString('en-US')
}

export function createSharedUtils({ phone, windowWidth, $maxWidth }: AppContext): SharedUtils {
  const ratio = 750 / Math.min(windowWidth, $maxWidth)
  return {
    list: emojiNames,
    sessionTypeConfig,
    up2rpx: (value, back) => (back ? value / ratio : value * ratio),
    formatBit,
    formatSeconds: (seconds) => `${formatBit(Math.floor(seconds / 3600))}:${formatMintues(seconds)}`,
    formatMintues,
    numFormat,
    functionToDBC: (value) =>
      String(value).replace(/[!-~]/g, (character) => String.fromCharCode(character.charCodeAt(0) + FULL_WIDTH)),
    showMsg: (text) =>
      void phone.native.toast(text, { icon: 'none', image: '/static/imgs/icon_fb_incorrect.png', mask: true }),
    deepClone,
    numberToChinese,
    cityPinyinToName: (name) => shortCityNames[name] ?? name,
  }
}
