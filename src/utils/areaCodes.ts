import type { Storage } from '@/platform/storage'

/** The phone area code of the region that the user is in. */
type AreaCode =
  | 86 // mainland China
  | 44 // United Kingdom
  | -1 // Hong Kong, Macao and Taiwan

const otherRegions = ['香港特别行政区', '澳门特别行政区', '台湾省']
/** Taken where the region has no offers of its own. */
const DEFAULT_PRC_AREA = { city: '深圳市', country: '中国', lat: 22.54286, lng: 114.05956 }

export type AreaCodes = ReturnType<typeof createAreaCodes>

/** Each question is about the given code, else about the stored one. */
export function createAreaCodes(storage: Storage) {
  const getAreaCode = () => (Number(storage.get('locationAreaCode')) || 86) as AreaCode
  const setAreaCode = (code: AreaCode) => storage.set('locationAreaCode', code)
  const is = (wanted: AreaCode, code?: number | string) => (Number(code) || getAreaCode()) === wanted
  const isPRC = (code?: number | string) => is(86, code)
  /** Also true for an empty name. */
  const isPrcSar = (name: string, code?: number | string) =>
    Number(code) === -1 || otherRegions.some((region) => region.includes(name))
  return {
    getAreaCode,
    setAreaCode,
    removeAreaCode: () => storage.remove('locationAreaCode'),
    isPRC,
    isUK: (code?: number | string) => is(44, code),
    isOtherArea(code?: number | string) {
      const isOther = is(-1, code)
      storage.set('isDetaultArea', isOther) // the map picker reads it
      return isOther
    },
    isPrcSar,
    isChinaMainland: (name: string) => isPRC() && !isPrcSar(name),
    GET_DEFAULT_PRC_AREA() {
      setAreaCode(86)
      return DEFAULT_PRC_AREA
    },
  }
}
