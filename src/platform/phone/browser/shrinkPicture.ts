/** What a canvas can redraw without a loss that is seen: a GIF would stand still, a drawing would lose its sharpness. */
const SHRINKABLE = ['image/jpeg', 'image/png', 'image/webp']

/**
 * A JPEG that stands upright, no side longer than `edge`, without the place and time that cameras write into it. A
 * picture that the browser cannot read stays as it is.
 */
export async function shrinkPicture(file: Blob, edge: number): Promise<Blob> {
  const image = SHRINKABLE.includes(file.type) && (await createImageBitmap(file).catch(() => undefined))
  if (!image) return file
  const scale = Math.min(1, edge / Math.max(image.width, image.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(image.width * scale)
  canvas.height = Math.round(image.height * scale)
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.fillStyle = '#fff' // under transparent pictures
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  image.close()
  return new Promise((resolve) => canvas.toBlob((small) => resolve(small ?? file), 'image/jpeg', 0.8))
}
