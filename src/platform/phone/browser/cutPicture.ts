import type { PicturePart } from '@/platform/phone/phone'

/** Cuts from the picture's own pixels, however small it is shown. What is transparent becomes black. */
export async function cutPicture(address: string, { left, top, width, height }: PicturePart, side: number) {
  const image = new Image()
  image.src = address
  await image.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side })
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.fillRect(0, 0, side, side)
  const { naturalWidth, naturalHeight } = image
  const part = [left * naturalWidth, top * naturalHeight, width * naturalWidth, height * naturalHeight] as const
  context.drawImage(image, ...part, 0, 0, side, side)
  const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  return content ?? Promise.reject(new Error('The picture cannot be drawn'))
}
