import type { Device, DeviceType } from '@/common/api/records/user'
import type { AppContext } from '@/context'

const deviceTypes: Record<string, DeviceType | undefined> = { android: 1, ios: 2, other: 3 }

/** What every sign-in tells of the phone. */
export const signInDevice = ({ brand, system, model, platform }: AppContext): Device => ({
  brand,
  systemVersion: system,
  deviceModel: model,
  deviceType: deviceTypes[platform.toLowerCase()],
})
