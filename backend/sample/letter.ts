import type { CertificateInfo } from '../../src/common/api/records/team.ts'

const [WIDTH, HEIGHT, MARGIN] = [900, 1260, 100]
const [SIZE, LINE] = [26, 56]
const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }
const written = (text: string) => text.replace(/[&<>]/g, (character) => entities[character]!)
/** Latin letters take about half the room of Chinese ones. */
const widthOf = (text: string) =>
  [...text].reduce((width, letter) => width + (letter < '\u2e80' ? SIZE * 0.6 : SIZE), 0)

/** What stays on one line: a letter or a number, with the marks around it. */
const UNIT = /[“（]?(\w{1,20}|.)[，。、：）”]*/gu
/** Breaks a paragraph at the edge of the paper. */
function wrap(text: string, indent: number) {
  const lines = ['']
  for (const unit of text.match(UNIT) ?? []) {
    const line = lines.at(-1)! + unit
    const room = WIDTH - 2 * MARGIN - (lines.length > 1 ? 0 : indent)
    if (widthOf(line) > room) lines.push(unit)
    else lines[lines.length - 1] = line
  }
  return lines
}

/** The letter with which a company lets somebody act for it, to be printed and stamped. */
export function drawLetter({ principalName, idNumber, teamName, companyName, regNo }: CertificateInfo) {
  const date = new Date()
  const paragraphs: [space: number, indent: number, text: string][] = [
    [0, 0, '致：维途生活（Velto）平台'],
    [
      14,
      2 * SIZE,
      `兹授权 ${principalName}（证件号码：${idNumber}）作为我司负责人，在贵平台以品牌“${teamName}”办理企业认证、录入房源并联系租客。`,
    ],
    [14, 2 * SIZE, '我司保证所提供的资料真实有效，并承担由此产生的一切责任。授权有效期至我司书面撤销之日止。'],
    [76, 0, `企业全称：${companyName}`],
    [2, 0, `统一社会信用代码：${regNo}`],
    [2, 0, '负责人签字：＿＿＿＿＿＿＿＿'],
    [78, 460, '（加盖公章）'],
    [14, 460, `${date.getFullYear()}年${date.getMonth() + 1}月${date.getDate()}日`],
  ]
  let y = 280 - LINE
  const texts = paragraphs.flatMap(([space, indent, text]) => {
    y += space
    return wrap(text, indent).map(
      (line, index) => `<text x="${MARGIN + (index ? 0 : indent)}" y="${(y += LINE)}">${written(line)}</text>`,
    )
  })
  const title = `<text x="${WIDTH / 2}" y="160" font-size="54" font-weight="bold" text-anchor="middle" letter-spacing="24">授权书</text>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}" font-family="serif" font-size="${SIZE}"><rect width="100%" height="100%" fill="#fff"/>${title}${texts.join('')}</svg>`
}
