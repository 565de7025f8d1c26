import { expect, test, vi } from 'vitest'
import type { PictureSheet } from '@/app/pictures'
import { startApp } from '../../../tests/harness.ts'
import VeltoPicturesManager from './velto-pictures-manager.vue'

async function openSheet(options?: Parameters<typeof startApp>[0]) {
  const app = await startApp(options)
  const props = { tips: '最多九张', permissionTitle: '发送图片' }
  const sheet = await app.mount<PictureSheet>(VeltoPicturesManager, { props })
  const camera = vi.fn()
  const album = vi.fn()
  sheet.open(camera, album)
  await app.settled()
  return { ...app, sheet, camera, album, props }
}

test('a choice goes to its source once; quick further taps are dropped', async () => {
  const { tap, clock, camera, album, props } = await openSheet()
  await tap('拍摄')
  await tap('拍摄')
  await tap('从相册选择')
  expect(camera.mock.calls).toEqual([[props]])
  expect(album).not.toHaveBeenCalled()
  await clock.pass(800)
  await tap('从相册选择')
  expect(album.mock.calls).toEqual([[props]])
})

test('the tap that opened the sheet cannot close it', async () => {
  const { find, clock, text } = await openSheet()
  const mask = find('选择图片').parentElement!
  mask.click()
  await clock.pass(399)
  expect(text()).toContain('拍摄')
  await clock.pass(1)
  mask.click()
  await clock.pass(400)
  expect(text()).toBe('')
})

test('an iPhone that gives no access says so, and the sheet stays', async () => {
  const { tap, text, camera } = await openSheet({ phone: { platform: 'ios', permissions: { camera: 'denied' } } })
  await tap('拍摄')
  expect(camera).not.toHaveBeenCalled()
  expect(text()).toContain('发送图片您需要先开启相机的权限哦 !')
  expect(text()).toContain('从相册选择')
})
