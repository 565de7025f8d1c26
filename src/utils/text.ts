const entities: Record<string, string> = {
  '"': '&quot;',
  '\\': '&#92;',
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  ' ': '&ensp;',
  '\u3000': '&emsp;',
  '\t': '&emsp;',
  "'": '&#x27;',
  '/': '&#47;',
}
const characters: Record<string, string> = {
  '&quot;': '"',
  '&#92;': '\\',
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&emsp;': '\u3000',
}
const group = /\\u([\da-f]{4})/gi
const toCharacter = (_: string, digits: string) => String.fromCharCode(parseInt(digits, 16))

/** Text of a user as the server keeps it in chats and as rich text shows it. */
export const escapeHtml = (text: unknown) =>
  typeof text === 'string' ? text.replace(/["\\&<> \u3000\t'/]/g, (character) => entities[character]!) : ''

/** Stored chat text back in characters, but for '&ensp;', '&#x27;' and '&#47;', which rich text shows by itself. */
export const decodeStr = (text: unknown) =>
  typeof text === 'string' ? text.replace(/&(?:quot|#92|amp|lt|gt|emsp);/g, (entity) => characters[entity]!) : ''

/** Each code unit as '\u4e2d'. */
export const encodeUniCode = (text: string) =>
  text &&
  Array.from({ length: text.length }, (_, at) => `\\u${text.charCodeAt(at).toString(16).padStart(4, '0')}`).join('')

/** The characters of all groups like '\u4e2d'; a text without any stays. */
export const decodeUniCode = (text: string) => text && (text.match(group)?.join('').replace(group, toCharacter) ?? text)

/** `decodeStr`, with groups like '\u4e2d' among the text. */
export const decodeExistingUniCode = <Text>(text: Text) => text && decodeStr(text).replace(group, toCharacter)
