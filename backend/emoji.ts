import { nothing } from './answer.ts'

/** The pictures of the emoji, by the number in their address: drawn by the phone's own font. */
const characters = [
  ...'🙂😖😍😶😎😭🥺🤐😴😫😅😡😜😁😮🙁🧐😨😱🤮🤭😊🙄🤥🤤🥱😰😑😄🪖💪🤬🤔🤫😵😩😞💀😤❓😔😶😂😳😏🤨😆😯😒😣😢😈😘😲🥹💉🍉🍺🏀🎸☕🍚🐷🌹👻💋❤💔🎂⚡💣🔫🎱🐛💩🌙☀🎁🕶🎨🍳🌾👍👎✌👊🤟🚫👌',
]
const EMOJI = /^\/static\/imgs\/emoji2?\/(\d+)\.png$/

export const isEmoji = (path: string) => EMOJI.test(path)

export function serveEmoji(path: string): Response {
  const character = characters[Number(EMOJI.exec(path)?.[1])]
  if (!character) return nothing(404)
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10"><text x="5" y="8.4" font-size="8.6" text-anchor="middle">${character}</text></svg>`
  return new Response(picture, { headers: { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=3600' } })
}
