import type { KeptReceipt } from './app/receipts'
import type { RechargeCatalog } from './common/api/records/coin'
import type { Country, Role } from './common/api/records/common'
import type { HouseInfo, TenancyInfo } from './common/api/records/house'
import type { UserInfo } from './common/api/records/user'
import type { ErrorRecord } from './common/utils/request/StatusCode'
import type { SentCode } from './components/velto-bindphone/useCodeWait'
import type { StoredChoice } from './components/velto-set-role/identityChoice'
import type { HomeOptions } from './pages/Main/Home/homeOptions'
import type { AccountChange } from './pages/Member/InfoChange/accountChange'
import type { SignInWay } from './pages/Member/Login/afterSignIn'
import type { TenancyInfoIndex } from './pages/Resource/House/AddHouse/tenancyInfo'
import type { RequestDraft } from './pages/Resource/Tenancy/AddRenting/draft'
import type { PageTarget } from './pages'
import type { PendingMessage, RefusedTarget, RoleNames, SessionOutbox, TabName } from './store/state'

interface Row<Value> {
  /** Signing out removes what belongs to the account; the rest is the phone's. */
  owner: 'account' | 'phone'
  /** How long `$simpleCache` keeps it, in seconds. */
  seconds?: number
  /** Only a type. */
  value?: Value
}
const account = <Value>(seconds?: number): Row<Value> => ({ owner: 'account', seconds })
const phone = <Value>(seconds?: number): Row<Value> => ({ owner: 'phone', seconds })
const DAY = 86_400

/** All that the app stores. A key that ends in "_" is one for each id that is put behind it. */
export const storageKeys = {
  // The store's own fields
  token: account<string>(),
  userInfo: account<UserInfo | ''>(),
  role: account<Role>(),
  alreadyNum: account<number>(),
  userTypeConfig: account<RoleNames[]>(),
  customerRecord: account<PendingMessage[]>(),
  contactRecord: account<SessionOutbox[]>(),
  customerFile: account<PendingMessage[]>(),
  contactFile: account<SessionOutbox[]>(),
  noLoginPath: account<RefusedTarget | null>(),
  rentingListParams: account<Record<string, any> | null>(),
  tabIndex: phone<TabName>(),
  statusBar: phone<boolean>(),
  shareId: phone<number | string>(),
  shareType: phone<number | string>(),
  clientId: phone<string>(),

  // The phone and its app
  currentFingerId: phone<string>(),
  facilityId: phone<string>(),
  deviceIMEI: phone<string>(),
  deviceOAID: phone<string>(),
  version: phone<{ version: string; code: number }>(),
  velto_systemInfo: phone<SystemFlags>(),
  SystemConfig: phone<{ maxCanShowTenantNumHouseCount?: number }>(),
  appLaunch: phone<number>(),
  launchApp: phone<number>(),
  permissionList: phone<unknown>(),
  permission_back_page: phone<PageTarget>(),
  iosPushStatus: phone<true>(DAY),
  /** True: it does not vibrate for new messages. */
  isAllowVibrate: phone<boolean>(),
  /** Personalised push messages, by the user's code. */
  allowCustomPushStatus_: phone<boolean>(),
  /** Personalised recommendations. */
  isPersonal: phone<boolean>(),
  cameraRestart: phone<string>(),

  // Signing in
  'anonymous-token': phone<string>(),
  'anonymous-userInfo': phone<object>(),
  loginRecord: phone<{ phoneNumber: string; hasPwd: boolean; showQuick: boolean }>(),
  sendVerCode: phone<SentCode>(60),
  Forceout: phone<true>(),
  auth_method: account<SignInWay>(),
  /** Why the carrier's login was refused today. */
  auroraLoginError: phone<ErrorRecord>(),
  auth_setpwd_show: account<boolean>(),
  bindwechat: account<number>(),
  wxCacheKey: account<string>(),
  wxCachekey: account<string>(),
  pms_token: account<string>(),
  ts_token: account<string>(),
  sts_token: account<string>(),
  /** The change of the account that is open, for a reload of its page. */
  tempInfoChange: account<AccountChange>(),

  // Places
  homeOptions: account<HomeOptions>(),
  tempLocation: phone<string>(DAY),
  tempLocationPosition: phone<{ lat: number; lng: number; country: Country | '中国' }>(),
  locationAreaCode: phone<number>(),
  isDetaultArea: phone<boolean>(),

  // The main page
  SHOW_INDEX_COMMON: phone<true>(),
  showCommon: phone<true>(),
  openChoosePublishTip: phone<true>(),
  chatlistRole: account<number>(),
  getUserinfoDisplay: account<true>(),
  currentTab: account<number>(),
  AddRentingBackTabIndex: phone<TabName>(),
  routerBack: phone<string>(),
  showCurDay: phone<{ show: boolean; page: string }>(),
  velto_prompry_: phone<true>(DAY),
  shareTenancy: phone<object>(),
  isShowGuide_AutoContact: account<true>(),
  AiHelper_AutoContact: account<true>(),
  /** Who was asked how he came to the app. */
  fillQuestion_: phone<true>(),
  /** The task for which automatic contact is shown. */
  autoContact_task: account<number>(),
  /** The request that the tab of matched renters shows first. */
  urgeTenancyId: account<string>(),
  /** How a matched renter is removed was shown. */
  isShowGuide_match: phone<true>(),

  // Conversations
  /** Where the conversations of the other sides are was shown. */
  isShowChangeRole: phone<true>(),
  sessionid: account<string>(),
  /** In px, of the last one that the phone has shown. */
  keyboardHeight: phone<number>(),
  /** The hint to describe the houses better was shown. */
  isShowEditHouseTip: account<true>(),

  // Rental requests and houses
  rentInfo: account<RequestDraft>(),
  /** The hint to get the app was shown on the page of a request, by user. */
  'show_download_tip&rentingInfo:userid_': phone<true>(3600),
  /** How a request is shared was shown. */
  isShowGuide_tenancy: phone<true>(),
  /** Why a landlord's houses have to be asked for was shown. */
  showHouseTips: phone<true>(DAY),
  /** The requests whose matches were looked at on another page, for the tab that lists them, too. */
  isReadList: account<Record<string, 1>>(),
  tenancyInfo: account<TenancyInfo>(),
  tenancyInfoIndex: account<TenancyInfoIndex>(),
  houseInfo: account<HouseInfo>(),
  /** The places of the country that the form for many houses does not show. */
  houseInfo_china: account<HouseInfo['eachHouseInfo']>(),
  houseInfo_england: account<HouseInfo['eachHouseInfo']>(),
  chooseNames: account<StoredChoice>(),
  /** Whoever has no letting identity is asked for it once, unbidden. */
  firstTimeGuideToSetRole_: phone<true>(),

  // Coins
  cashPledgeSessionId: account<string>(),
  velto_vbInfo: account<{ orderCode: string; vbNum: number | string }>(),
  TopupOrigin: account<string>(),
  /** The price list as it was last. */
  TopUpCache: account<RechargeCatalog>(),
  /** What was chosen of it when the payment was begun: positions, -1 for nothing of that kind. */
  curIndex: account<{ curSchemeIndex: number; curShopIndex: number }>(),
  balance: account<{ isTeam: boolean; num: number }>(),
  /** Paid through Apple, and not checked by the server yet. */
  iapReceipts: phone<KeptReceipt[]>(),
  getCodeCachePage: account<{ code?: string }>(),

  // Feedback
  FEEDBACK_LAST_SUBMIT_TIMESTAMP: account<number>(),
  FEEDBACK_QUANTITY_SUBMITTED_TODAY: account<{ timestamp: number; count: number }>(),

  // Written by older versions only: signing out still removes them
  'Promotion-Token': account<never>(),
  locs: account<never>(),
  info: account<never>(),
  houseInfoIndex: account<never>(),
  houseLocs: account<never>(),
  payment_platform: account<never>(),
  orderInfo: account<never>(),
} satisfies Record<string, Row<unknown>>

/** What the server hides while a store reviews the app. */
interface SystemFlags {
  showAndroidCancellation?: unknown
  showCustomPushSwitch?: unknown
  showAppleLoginTitle?: 0 | 1
}

type Rows = typeof storageKeys
type Declared = keyof Rows
type Spelled<Key extends Declared> = Key extends `${string}_` ? `${Key}${string}` : Key
export type StorageKey = { [Key in Declared]: Spelled<Key> }[Declared]
type RowOf<Key extends StorageKey> = Key extends Declared
  ? Key
  : { [Row in Declared]: Key extends Spelled<Row> ? Row : never }[Declared]
export type Stored<Key extends StorageKey> = Rows[RowOf<Key>] extends Row<infer Value> ? Value : never

const isOfRow = (row: string, key: string) => (row.endsWith('_') ? key.startsWith(row) : key === row)
export const storageRow = (key: string): Row<unknown> | undefined =>
  Object.entries<Row<unknown>>(storageKeys).find(([row]) => isOfRow(row, key))?.[1]

export const accountKeys = (Object.keys(storageKeys) as Declared[]).filter(
  (key): key is Extract<Declared, StorageKey> => storageKeys[key].owner === 'account',
)

/** The phone's key-value storage, as the app sees it. A missing key reads as ''. */
export interface AppStorage {
  get<Key extends StorageKey>(key: Key): Stored<Key> | ''
  set<Key extends StorageKey>(key: Key, value: Stored<Key>): void
  remove(key: StorageKey): void
  clear(): void
  keys(): string[]
}
