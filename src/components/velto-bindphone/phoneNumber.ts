/** The areas whose phones can sign in, with the code that the server has for their country. */
export const PhoneAreaArr = [
  { title: '中国（+86）', value: 86, country: 19, rule: /^(\+?86)?1\d{10}$/ },
  { title: '英国（+44）', value: 44, country: 20, rule: /^\+?(44)?[07](?!0{9})\d{9,13}$/ },
] as const
type PhoneArea = (typeof PhoneAreaArr)[number]

export const checkPhone = (phone: string, { rule }: PhoneArea) => rule.test(phone)

/**
 * What a field for a phone or a code takes of what was typed. No number has a minus sign: the keyboard's slip is to be seen
 * at once.
 */
export function typedNumber({ target }: Event) {
  const field = target as HTMLInputElement
  field.value = field.value.includes('-') ? '1' : field.value.replace(/[^\d+]/g, '')
  return field.value
}

/** Accounts of the United Kingdom are known without the 0 before the number. Codes are asked for with it. */
export const accountPhone = (phone: string, { value }: PhoneArea) =>
  value === 44 && phone.length === 11 && phone.startsWith('0') ? phone.slice(1) : phone
