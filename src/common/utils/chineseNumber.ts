const DIGITS = '零一二三四五六七八九'
const PLACES = ['', '十', '百', '千']
const GROUPS = ['', '万', '亿', '万亿', '亿亿']

/** 1010 as 一千零一十. Up to four digits, none in front for an empty place. */
function groupToChinese(group: number) {
  const digits = [...String(group)].map((digit, index, all) =>
    digit === '0' ? '零' : DIGITS[Number(digit)]! + PLACES[all.length - 1 - index]!,
  )
  return digits.join('').replace(/零+/g, '零').replace(/零$/, '')
}

/** A whole number in Chinese numerals: 20005 as 二万零五, 10 as 一十. */
export function numberToChinese(number: number) {
  if (number === 0) return '零'
  let text = ''
  for (let index = 0, rest = number; rest > 0; index++, rest = Math.floor(rest / 10_000)) {
    const group = rest % 10_000
    const gap = group && group < 1000 && rest >= 10_000 ? '零' : ''
    if (group) text = gap + groupToChinese(group) + GROUPS[index]! + text
  }
  return text
}
