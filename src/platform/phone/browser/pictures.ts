import { insistOn } from '@/platform/insistOn'
import type { Files, LocalFile, Pictures } from '@/platform/phone/phone'
import { shrinkPicture } from './shrinkPicture' // not fetched when needed: pictures are also chosen without a network

/** Asks for pictures; none when the user turns back. Only a tap may call it. */
function pick(from: 'camera' | 'album', multiple: boolean): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*', multiple })
  if (from === 'camera') input.capture = 'environment'
  input.hidden = true
  document.body.append(input) // some phones forget an input that is not in the document
  return new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...input.files!])
    input.oncancel = () => resolve([])
    input.click()
  }).finally(() => input.remove())
}

const EDGE = { low: 1280, medium: 1600 }

export function createPictures(files: Files): Pictures {
  return {
    async choose(from, { count, quality = 'medium' }) {
      const picked = await pick(from, count > 1)
      const chosen: LocalFile[] = []
      for (const file of picked) {
        // one after another: several large photos at once can end a phone's browser
        const small = await shrinkPicture(file, EDGE[quality])
        const name = small === file ? file.name : file.name.replace(/(\.\w+)?$/, '.jpg')
        chosen.push(await files.add(small, name))
      }
      return chosen
    },
    size: (address) =>
      new Promise((resolve, reject) => {
        const image = new Image()
        image.onload = () => resolve({ width: image.naturalWidth, height: image.naturalHeight })
        image.onerror = () => reject(new Error(`No picture: ${address}`))
        image.src = address
      }),
    async cut(address, part, side) {
      const { cutPicture } = await insistOn(() => import('./cutPicture'))
      return files.add(await cutPicture(address, part, side), 'picture.png')
    },
    async saveToAlbum(path) {
      const address = (await files.address(path)) ?? path
      const link = Object.assign(document.createElement('a'), { href: address, download: path.split('/').pop()! })
      link.click()
    },
  }
}
