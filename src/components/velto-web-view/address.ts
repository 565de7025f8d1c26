const parse = (address: string) => (URL.canParse(address) ? new URL(address) : undefined)

export const isWebAddress = (address: string) => /^https?:$/.test(parse(address)?.protocol ?? '')
export const isSameOrigin = (one: string, other: string) => {
  const origin = parse(one)?.origin
  return isWebAddress(one) && origin === parse(other)?.origin
}
/** The address is on this host or on one below it. */
export function isOnHost(address: string, host: string) {
  const { hostname = '' } = parse(address) ?? {}
  return !!host && isWebAddress(address) && (hostname === host || hostname.endsWith(`.${host}`))
}
