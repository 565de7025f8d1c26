const secret =
  /^(authorization|(prev|verify|authorization)?code|.*(token|pwd|password|receipt)|wxCacheKey|loginByCodeCacheTagId)$/i
const BLANK = '***'

/** An address without the secrets in its query. */
export const logAddress = (address: string) =>
  address.replace(/([?&]([^=&#]+)=)[^&#]*/g, (all, start: string, name: string) =>
    secret.test(name) ? start + BLANK : all,
  )

/** The JSON text of a value, as it may be logged, stored and shown: passwords, codes, tokens and receipts are blanked. */
export const logText = (value: unknown) =>
  JSON.stringify(value, (name, member: unknown) => {
    if (member && secret.test(name)) return BLANK
    return typeof member === 'string' ? logAddress(member) : member
  })

/** The same as a value of its own, to be part of a longer text. */
export const withoutSecrets = (value: object) => JSON.parse(logText(value)) as unknown
