// Makes the icon font and its glyph table from icons.json: each name's icon, and after a colon its weight.
import { once } from 'node:events'
import { readFile, writeFile } from 'node:fs/promises'
import { Readable } from 'node:stream'
import svg2ttf from 'svg2ttf'
import { SVGIcons2SVGFontStream } from 'svgicons2svgfont'
import wawoff2 from 'wawoff2'

const assets = new URL('../node_modules/@phosphor-icons/core/assets/', import.meta.url)
const folder = new URL('../src/components/velto-icons/', import.meta.url)
const icons = Object.entries(JSON.parse(await readFile(new URL('icons.json', import.meta.url), 'utf8')))

const font = new SVGIcons2SVGFontStream({ fontName: 'uniicons', fontHeight: 1024, descent: 0, log() {} })
const parts = []
font.on('data', (part) => parts.push(part))

/** Equal drawings share a character. */
const characters = new Map()
function character(name, drawing) {
  if (!characters.has(drawing)) {
    const unicode = String.fromCharCode(0xe900 + characters.size)
    characters.set(drawing, unicode)
    font.write(Object.assign(Readable.from([drawing]), { metadata: { name, unicode: [unicode] } }))
  }
  return characters.get(drawing)
}

const tone = /<path [^>]*opacity="0\.2"\/>/g
const glyphs = []
const tones = []
for (const [name, source] of icons) {
  const [icon, weight = 'regular'] = source.split(':')
  const file = weight === 'regular' ? icon : `${icon}-${weight}`
  const drawing = await readFile(new URL(`${weight}/${file}.svg`, assets), 'utf8')
  glyphs.push([name, character(name, drawing.replace(tone, ''))])
  if (weight === 'duotone') {
    const toneOnly = drawing.replace(/<path .*(?=<\/svg>)/, drawing.match(tone).join(''))
    tones.push([name, character(`${name} tone`, toneOnly)])
  }
}
const finished = once(font, 'end')
font.end()
await finished

const { buffer } = svg2ttf(parts.join(''), { ts: 0 })
await writeFile(new URL('uniicons.woff2', folder), await wawoff2.compress(buffer))

const key = (name) => (/^\w+$/.test(name) ? name : `'${name}'`)
const escape = (glyph) => `\\u${glyph.charCodeAt(0).toString(16)}`
const table = (rows) => `{\n${rows.map(([name, glyph]) => `  ${key(name)}: '${escape(glyph)}',\n`).join('')}}`
await writeFile(
  new URL('iconGlyphTable.ts', folder),
  `// Made by scripts/icons.mjs from scripts/icons.json.
export const iconGlyphTable = ${table(glyphs)} as const
export type IconName = keyof typeof iconGlyphTable

/** What large glyphs have under their lines. */
export const toneGlyphTable: Partial<Record<IconName, string>> = ${table(tones)}
`,
)
console.log(`${icons.length} icons, ${characters.size} glyphs`)
