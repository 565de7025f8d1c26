const SLOW_RATES = [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160]
const FAST_RATES = [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320]
const SAMPLE_RATES = [44_100, 48_000, 32_000]

/** The frame of sound that begins there, if one does: its bytes and its seconds. */
function frameAt(sound: Uint8Array, at: number) {
  const [sync, kind = 0, rates = 0] = [sound[at], sound[at + 1], sound[at + 2]]
  const [version, layer] = [(kind >> 3) & 3, (kind >> 1) & 3]
  if (sync !== 0xff || kind >> 5 !== 7 || version === 1 || layer !== 1) return undefined
  const isFast = version === 3 // the others are for speech: half the samples, at a half or a quarter of the rate
  const kilobits = (isFast ? FAST_RATES : SLOW_RATES)[rates >> 4]
  const sampleRate = SAMPLE_RATES[(rates >> 2) & 3]! / [4, 1, 2, 1][version]!
  if (!kilobits || !sampleRate) return undefined
  const samples = isFast ? 1152 : 576
  const size = Math.floor((kilobits * 125 * samples) / sampleRate) + ((rates >> 1) & 1)
  return { size, seconds: samples / sampleRate }
}

/** How long an mp3 lasts. Whatever else it may be lasts 0 s. */
export function secondsOf(sound: Uint8Array) {
  let seconds = 0
  let at = 0
  while (at < sound.length) {
    const frame = frameAt(sound, at)
    seconds += frame?.seconds ?? 0
    at += frame?.size ?? 1
  }
  return seconds
}
