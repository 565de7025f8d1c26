interface Size {
  width: number
  height: number
}
/** A picture in its own size, or as large as the box allows. */
export function fitInto({ width, height }: Size, most: Size): Size {
  const share = Math.min(1, most.width / width, most.height / height)
  const round = (length: number) => Number((length * share).toFixed(2))
  return { width: round(width), height: round(height) }
}
