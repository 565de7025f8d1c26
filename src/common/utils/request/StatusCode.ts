/** What every failed call rejects with, and what a screen shows with `openError`. */
export interface ErrorRecord {
  /** Which dialog shows it: 1 (also 0 or none) a notice, 2 a toast, 3 the daily limit, 4 too few coins, 5 another account. */
  type?: 0 | 1 | 2 | 3 | 4 | 5 | 'forceExitTip' | 'updateNotice' | 'bindWeChatTip'
  desc?: string
  title?: string
  /** The `state` of the answer. */
  code?: number
  fromApi?: string
  fromData?: string
  errRes?: string
  isSnapshot?: boolean
  /** The server is there, but not this address. */
  netBreak?: boolean
  data?: any
  /** Toast only. */
  imgSrc?: string
  isHtml?: boolean
}
