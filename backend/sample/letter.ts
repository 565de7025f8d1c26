import type { CertificateInfo } from '../../src/common/api/records/team.ts'

const WIDTH = 900
const HEIGHT = 1260
const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }
const written = (text: string) => text.replace(/[&<>]/g, (character) => entities[character]!)

/** The letter with which a company lets somebody act for it, to be printed and stamped. */
export function drawLetter({ principalName, idNumber, teamName, companyName, regNo }: CertificateInfo) {
  const date = new Date()
  const lines: [x: number, y: number, text: string][] = [
    [100, 280, '致：维途生活（Velto）平台'],
    [156, 350, `兹授权 ${principalName}（证件号码：${idNumber}）`],
    [100, 406, `作为我司负责人，在贵平台以品牌“${teamName}”`],
    [100, 462, '办理企业认证、录入房源并联系租客。'],
    [156, 532, '我司保证所提供的资料真实有效，并承担由此产生的'],
    [100, 588, '一切责任。授权有效期至我司书面撤销之日止。'],
    [100, 720, `企业全称：${companyName}`],
    [100, 778, `统一社会信用代码：${regNo}`],
    [100, 836, '负责人签字：＿＿＿＿＿＿＿＿'],
    [560, 970, '（加盖公章）'],
    [560, 1040, `${date.getFullYear()}年${date.getMonth() + 1}月${date.getDate()}日`],
  ]
  const texts = lines.map(([x, y, text]) => `<text x="${x}" y="${y}">${written(text)}</text>`).join('')
  const title = `<text x="${WIDTH / 2}" y="160" font-size="54" font-weight="bold" text-anchor="middle" letter-spacing="24">授权书</text>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}" font-family="serif" font-size="26"><rect width="100%" height="100%" fill="#fff"/>${title}${texts}</svg>`
}
