/** The areas whose phones can sign in, with the code that the server has for their country. */
export const PhoneAreaArr = [
  { title: '中国（+86）', value: 86, country: 19, rule: /^(\+?86)?1\d{10}$/ },
  { title: '英国（+44）', value: 44, country: 20, rule: /^\+?(44)?[07](?!0{9})\d{9,13}$/ },
] as const
type PhoneArea = (typeof PhoneAreaArr)[number]

export const checkPhone = (phone: string, { rule }: PhoneArea) => rule.test(phone)

const digitsOf = (typed: string) => typed.replace(/[^\d+]/g, '')
/**
 * A number as it is dialled at home, whichever way it was written where it was copied. Only a whole one begins with a bare 86:
 * a 186… whose first digit is being corrected does, too.
 */
const homeNumber = (typed: string) =>
  digitsOf(typed)
    .replace(/^(\+86|86(?=1\d{9}))/, '')
    .replace(/^\+?440?/, '0')

/** What a field takes of a typed code. No number has a minus sign: the keyboard's slip is to be seen at once. */
export function typedNumber({ target }: Event, read = digitsOf) {
  const field = target as HTMLInputElement
  field.value = field.value.includes('-') ? '1' : read(field.value)
  return field.value
}
const MOST_DIGITS = 11
/**
 * The same for a phone. Of a full one no digit makes room for another, as with a `maxlength`, which would cut what is pasted
 * before its blanks are gone.
 */
export function typedPhone(event: Event) {
  const field = event.target as HTMLInputElement
  const behind = field.value.length - field.selectionEnd!
  const phone = typedNumber(event, (typed) => {
    const number = homeNumber(typed)
    const caret = number.length - behind
    return number.slice(0, caret - Math.max(0, number.length - MOST_DIGITS)) + number.slice(caret)
  })
  if (behind) field.setSelectionRange(phone.length - behind, phone.length - behind)
  return phone
}

/** Accounts of the United Kingdom are known without the 0 before the number. Codes are asked for with it. */
export const accountPhone = (phone: string, { value }: PhoneArea) =>
  value === 44 && phone.length === 11 && phone.startsWith('0') ? phone.slice(1) : phone
