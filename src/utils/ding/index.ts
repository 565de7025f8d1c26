import landlordNotice from '@/static/sounds/notices/landord_notice_sound.mp3?no-inline'
import normalNotice from '@/static/sounds/notices/normal_notice_sound.mp3?no-inline'
import specialNotice from '@/static/sounds/notices/special_notice_sound.mp3?no-inline'
import type { Phone, SoundPlayer } from '@/platform/phone/phone'

const sounds: Record<string, string> = { normalNotice, landlordNotice, specialNotice }
type NoticeSound = 'normalNotice' | 'landlordNotice' | 'specialNotice'

/** What is not heard while a page is open. */
const muted: Record<string, NoticeSound[]> = { '/pages/Chatroom/Chat': ['normalNotice'] }

const players = new WeakMap<Phone, SoundPlayer>()

/** Plays the sound of a notice, unless the page at this path mutes it. A sound that it does not know is silence. */
export function playSound(phone: Phone, type: string, page = '') {
  if (!Object.hasOwn(sounds, type) || muted[page]?.includes(type as NoticeSound)) return
  if (!players.has(phone)) players.set(phone, phone.sounds.createPlayer())
  players.get(phone)!.play(sounds[type]!, { onError: (error) => console.warn('notice sound', error) })
}
