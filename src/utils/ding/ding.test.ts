import { expect, test } from 'vitest'
import { createSimulatedPhone } from '@/platform/phone'
import { playSound } from './index'

test.each([
  { type: 'normalNotice', page: '/pages/Main/Index', sound: /normal_notice/ },
  { type: 'normalNotice', page: '/pages/Chatroom/Chat' },
  { type: 'landlordNotice', page: '/pages/Chatroom/Chat', sound: /landord_notice/ },
  { type: 'toString' },
])('$type on $page sounds: $sound', ({ type, page, sound }) => {
  const phone = createSimulatedPhone()
  playSound(phone, type, page)
  expect(phone.sounds.playing?.address ?? 'silence').toMatch(sound ?? 'silence')
})
