const characters = new Intl.Segmenter()
const MOST = 8

export const nothingFound = (key: string) => {
  const all = Array.from(characters.segment(key), ({ segment }) => segment)
  const start = all.length > MOST ? `${all.slice(0, MOST).join('')}...` : key
  return `没有找到 "${start}" 相关结果`
}
