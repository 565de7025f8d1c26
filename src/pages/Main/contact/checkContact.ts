import type { UserInfo } from '@/common/api/records/user'
import type { ContactPrice } from '@/common/api/records/coin'
import type { Html } from '@/common/api/records/common'
import type { HouseCard } from '@/common/api/records/house'
import type { TenancyItem } from '@/common/api/records/tenancy'
import type { AppContext } from '@/context'

/** How the checks before a contact end, each with what the user is then told or asked. */
export type Verdict =
  | { is: 'offDuty' }
  | { is: 'deposit'; price: number }
  | { is: 'wait'; message: Html }
  | { is: 'noHouse' }
  | { is: 'noMatch'; reason: Html; house?: HouseCard }
  /** Another request of the renter fits, and its voice note has to be heard. */
  | { is: 'otherRequest'; tenancyId: string }
  /** Somebody else was faster. */
  | { is: 'taken'; desc: Html; needDelete: boolean }
  | { is: 'unheard' }
  | ReadyToContact
export interface ReadyToContact {
  is: 'ready'
  /** The request to contact the renter for: the one that fits. */
  tenancyId: string
  price: ContactPrice
  /** To be answered first, '' for none. */
  question: string
}

interface CheckHost {
  onDepositDecided(): void
  /** A house of the user fits this request. */
  onMatched(tenancyId: string): void
  onFailedDutyCheck(error: unknown): void
  /** The user has just heard the voice note of this request. */
  hasHeard(tenancyId: string): boolean
}

/** Asks the server all that stands before a contact, one after the other, up to the first thing in the way. */
export async function checkContact(
  { api }: Pick<AppContext, 'api'>,
  user: Pick<UserInfo, 'isTeam' | 'usedMargin' | 'hasHouse'>,
  { id, voiceRemarkPath }: Pick<TenancyItem, 'id' | 'voiceRemarkPath'>,
  { onDepositDecided, onMatched, onFailedDutyCheck, hasHeard }: CheckHost,
): Promise<Verdict> {
  if (user.isTeam) {
    const isOnDuty = await api.IsAllowContactInWorkplan().catch(onFailedDutyCheck)
    if (!isOnDuty) return { is: 'offDuty' }
  }
  if (!user.usedMargin) {
    const { result, price, message } = await api.HasMargin({ id })
    onDepositDecided()
    if (result) return { is: 'deposit', price }
    if (message) return { is: 'wait', message }
  }
  if (!user.hasHouse) return { is: 'noHouse' }

  const match = await api.CheckMatch({ tenancyId: id })
  if (!match.result) return { is: 'noMatch', reason: match.reason, house: match.house }
  const { tenancyId, tenancyHasVoice, confirm, error } = match
  onMatched(tenancyId)
  const isOther = tenancyId !== id
  if (isOther && tenancyHasVoice && !hasHeard(tenancyId)) return { is: 'otherRequest', tenancyId }

  const { isExists, needDelete, desc } = await api.CheckSameRoleOrder({ tenancyId: id, channel: 1 })
  if (!isExists) return { is: 'taken', desc, needDelete }
  if ((isOther || voiceRemarkPath) && !(await api.CheckListenRecording({ tenancyId: id }))) return { is: 'unheard' }
  return { is: 'ready', tenancyId, price: await api.GetPrice(), question: confirm ? error : '' }
}
