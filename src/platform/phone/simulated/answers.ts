import type {
  AppleUser,
  PermissionKind,
  PermissionState,
  SystemInfo,
  WebPage,
  WeChatGrant,
} from '@/platform/phone/phone'

export interface PhoneSettings extends SystemInfo {
  /** Those that are not set are granted; the microphone's is the browser's own. */
  permissions: Partial<Record<PermissionKind, PermissionState>>
  uuid: string
  imei: string
  oaid: string
  /** The push service's name for this phone. */
  clientId: string
  /** The user has agreed to the privacy policy. */
  agreed: boolean
}

/** How services end that a browser does not have. An answer holds until another one is given. */
export interface Answers {
  /** 'paid' unless told. */
  payment?: 'paid' | 'cancel' | 'fail'
  purchase?: 'paid' | 'cancel'
  /** What Apple sells of what it is asked for: all of it unless told. */
  products?: string[] | 'fail'
  /** What WeChat or Apple says of the user. */
  signIn?: Partial<WeChatGrant & AppleUser> | 'cancel'
  /**
   * The number of the SIM card, which is also the token that the carrier gives, once the user has tapped on its screen.
   * Without one there is no such login.
   */
  carrier?: string
  share?: 'taken' | 'cancel'
  installer?: 'installed' | 'refused'
  openApp?: 'opened' | 'missing'
  /** In place of the file chooser. */
  pictures?: File[] | 'denied'
  /** In place of the microphone. */
  recorder?: Blob | 'denied'
  /** What the user answers when the phone asks for a permission. */
  permission?: PermissionState
  /** In place of the web: the page that an address leads to. */
  webPage?: (address: string) => WebPage
  /** In place of the phone's own dialog and action sheet. */
  dialog?: boolean
  actionSheet?: number
}

/** What the simulated services know of each other. */
export interface Simulation {
  settings: Omit<PhoneSettings, keyof SystemInfo>
  answers: Answers
  send: typeof fetch
}
