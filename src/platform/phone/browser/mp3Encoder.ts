/** What a recording needs of the encoders, in a file of its own: the others are three times as large. */
export { createMp3Encoder } from 'wasm-media-encoders'
