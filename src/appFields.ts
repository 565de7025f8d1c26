import * as config from './config'
import type { Platform } from './platform/index'

/** What every screen can read of the app and of the phone it runs on. */
export function createAppFields({ phone }: Platform) {
  const SYSTEM_INFO = phone.system
  const { platform, osName, osVersion } = SYSTEM_INFO
  const major = parseInt(osVersion)
  return {
    SYSTEM_INFO,
    $url: config.urlPrefix,
    $urlWeb: config.urlWeb,
    $urlWebIos: config.urlWebIos,
    $urlPms: config.urlPms,
    $urlTs: config.urlTs,
    $config: config.$config,
    /** The widest that content gets, in px. */
    $maxWidth: 440,
    $version: config.version,
    $brand: config.brand,

    /** '10' for Android 10 */
    system: SYSTEM_INFO.system.replace(/^(android|ios)/i, '').trim(),
    brand: SYSTEM_INFO.brand,
    model: SYSTEM_INFO.model,
    platform,
    isIos: platform.toLowerCase() === 'ios',
    isTablet: false,
    isPc: false,
    isWXBrower: false,
    windowWidth: SYSTEM_INFO.windowWidth,
    windowHeight: SYSTEM_INFO.windowHeight,
    /** Heights in px of the status bar, and of it with the page's bar below. */
    StatusBar: SYSTEM_INFO.statusBarHeight,
    CustomBar: SYSTEM_INFO.statusBarHeight + 55,
    $androidLowerSystem: osName.toLowerCase() === 'android' && major < 6,
    isAppleLogin: platform === 'ios' && major >= 13,
  }
}
export type AppFields = ReturnType<typeof createAppFields>
