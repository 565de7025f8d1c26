import { readFileSync } from 'node:fs'
import { join } from 'node:path'

const PICTURES = join(import.meta.dirname, '../pictures')
const RATE = 8000

/** The files that stand in every world: pictures, drawn avatars and voice notes. */
export function sampleFile(name: string): { type: string; content: Buffer } | undefined {
  const [, letter] = /^avatar-([\da-f]{2,5})\.svg$/.exec(name) ?? []
  if (letter) return { type: 'image/svg+xml', content: Buffer.from(drawAvatar(parseInt(letter, 16))) }
  const [, voice, seconds] = /^voice-(\w+)-(\d+)\.wav$/.exec(name) ?? []
  if (voice) return { type: 'audio/wav', content: hum(parseInt(voice, 16), Number(seconds)) }
  const [, ending] = /^[\w-]+\.(jpg|svg)$/.exec(name) ?? []
  if (!ending) return undefined
  try {
    return { type: ending === 'svg' ? 'image/svg+xml' : 'image/jpeg', content: readFileSync(join(PICTURES, name)) }
  } catch {
    return undefined
  }
}

/** The first letter of a name, on a colour of its own. */
const drawAvatar = (letter: number) => {
  const hue = (letter * 47) % 360
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="hsl(${hue} 38% 52%)"/><text x="48" y="49" fill="#fff" font-family="sans-serif" font-size="44" text-anchor="middle" dominant-baseline="central">&#${letter};</text></svg>`
}

/** Somebody hums: syllables of a voice whose pitch wanders, so that no two notes sound alike. */
function hum(seed: number, seconds: number) {
  const samples = Buffer.alloc(RATE * Math.min(seconds, 60))
  const pitch = 110 + (seed % 130)
  let phase = 0
  for (let at = 0; at < samples.length; at++) {
    const time = at / RATE
    phase += (2 * Math.PI * pitch * (1 + 0.12 * Math.sin(time * 2.3 + seed))) / RATE
    const syllable = Math.max(0, Math.sin(time * Math.PI * 3.4)) ** 0.6 * (Math.sin(time * 1.1 + seed) > -0.8 ? 1 : 0)
    const tone = Math.sin(phase) + 0.6 * Math.sin(2 * phase) + 0.35 * Math.sin(4 * phase)
    samples[at] = 128 + 40 * syllable * tone
  }
  const head = Buffer.alloc(44)
  head.write('RIFF')
  head.writeUInt32LE(36 + samples.length, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20) // plain samples
  head.writeUInt16LE(1, 22) // one channel
  head.writeUInt32LE(RATE, 24)
  head.writeUInt32LE(RATE, 28)
  head.writeUInt16LE(1, 32)
  head.writeUInt16LE(8, 34) // bits
  head.write('data', 36)
  head.writeUInt32LE(samples.length, 40)
  return Buffer.concat([head, samples])
}
