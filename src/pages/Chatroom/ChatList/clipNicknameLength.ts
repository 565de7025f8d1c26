const MOST = 150
const widthOf = (character: string) => {
  if (/[\u4e00-\u9fa5]/.test(character)) return 30
  if (/[ilI]/.test(character)) return 7
  return /[a-z]/i.test(character) ? 15 : 20
}

/** As much of a name as fits on a small tag. No character is cut in half. */
export function clipNicknameLength(name: string) {
  let rest = MOST
  let kept = ''
  for (const character of name) {
    rest -= character.length * widthOf(character)
    if (rest < 0) return `${kept}...`
    kept += character
  }
  return kept
}
