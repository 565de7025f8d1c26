import type { AppContext } from '@/context'
import type { ShareContent } from '@/platform/phone'

export interface ShareObj {
  title: string
  /** The summary. */
  desc: string
  /** The web address that the share points to. */
  link: string
  imgUrl?: string
}
/** An invitation text or code that the page has put together. */
interface Invitation {
  type: 'shareNewUserCode' | 'shareJoinTeamCode'
  shareObj: ShareObj
}
export type ShareParams = string | Invitation

/** A rental request as others will see it. For a signed-in user the server notes the share. */
export async function shareOfRequest({ api, $store, $urlWeb }: AppContext, id: string): Promise<ShareObj> {
  const { title, desc, imgUrl } = await api.GetTenancyShareInfo(id)
  const { token, tabIndex } = $store.state
  const shareId = token && (await api.TenancyShare({ tenancyId: id, url: `${$urlWeb}/?tabIndex=${tabIndex}` }))
  const link = `${$urlWeb}/pages/Main/Index?tabIndex=Home&tenancyId=${id}${token ? `&shareId=${shareId}` : ''}`
  return { title, desc, link, imgUrl }
}

/** WeChat's kinds of shares are 0 to 5; 0 is a card for a web page. */
export function weChatType(type: string | number) {
  const number = parseInt(String(type))
  return number >= 0 && number <= 5 ? number : 0
}

export const contentOf = ({ title, desc, link, imgUrl }: ShareObj, type: number): ShareContent => ({
  type,
  title,
  summary: desc,
  href: link,
  imageUrl: imgUrl,
})

/** The phone's own sheet: a request goes with its link and picture, an invitation as its text alone. */
export async function shareBySystem(
  { phone, http }: AppContext,
  { title, link, imgUrl }: ShareObj,
  isRequest: boolean,
) {
  if (!isRequest) return phone.share.system({ type: 0, summary: title })
  const { path } = await phone.files.add(await http.download({ url: imgUrl! }))
  return phone.share.system({ type: 0, summary: title, href: link, imageUrl: path })
}
