import type { PermissionKind, Phone } from '@/platform/phone/phone'

const kinds = {
  push: 'push',
  location: 'location',
  record: 'microphone',
  camera: 'camera',
  album: 'photos',
} as const satisfies Record<string, PermissionKind>
const androidKinds = { 'android.permission.ACCESS_FINE_LOCATION': 'location' } as const

/** 0: refused this time, -1: refused for good. Refusals are results, nothing here rejects. */
type PermissionAnswer = 1 | 0 | -1
export type PermissionUtils = ReturnType<typeof createPermissionUtils>

export function createPermissionUtils({ permissions }: Phone) {
  async function ask(kind: PermissionKind): Promise<PermissionAnswer> {
    const state = await permissions.request(kind).catch(() => 'denied')
    if (state === 'granted') return 1
    return state === 'denied' ? -1 : 0
  }
  return {
    /** Without asking the user. */
    judgeIosPermission: (kind: 'push' | 'location' | 'record') => permissions.state(kinds[kind]) === 'granted',
    requestAndroidPermission: (name: keyof typeof androidKinds) => ask(androidKinds[name]),
    premissionCheck: async (kind: 'camera' | 'album' | 'record') => ((await ask(kinds[kind])) > 0 ? 1 : -1),
    /** The app's own page in the phone's settings. */
    gotoAppPermissionSetting: () => permissions.openSettings(),
  }
}
