interface Size {
  width: number
  height: number
}
/** The largest that a picture gets in a message, in parts of 750 of the screen's width. */
const MOST: Size = { width: 500, height: 336 }

/** Shrinks a picture of so many px to the room of a message. A small one stays as it is. */
export function fit({ width, height }: Size, windowWidth: number): Size {
  const unit = windowWidth / 750
  const [w, h] = [Math.trunc(width), Math.trunc(height)]
  const scale = Math.min(1, (MOST.width * unit) / w, (MOST.height * unit) / h)
  const round = (length: number) => Math.round(length * scale * 100) / 100
  return { width: round(w), height: round(h) }
}
