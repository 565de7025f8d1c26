import { defineComponent, h, provide } from 'vue'
import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import type { ChatMessage } from '@/chat/message'
import { types_mu } from '@/store'
import { MESSAGE_HOST, type MessageHost } from './host'
import { useLinkMessage } from './useLinkMessage'

/** A page of somebody without a house, opened over the main page, and what a tap on its messages does. */
async function start(page: string) {
  const started = await startApp({ as: '13800000007' })
  const { app, mount, open } = started
  await open('Index')
  let follow!: ReturnType<typeof useLinkMessage>
  const Messages = defineComponent(() => {
    follow = useLinkMessage()
    return () => h('p')
  })
  await mount({ setup: () => (provide(MESSAGE_HOST, {} as MessageHost), () => h(Messages)) }, { page })
  return {
    ...started,
    follow: (type: number, card: object) => follow({ type, content: JSON.stringify(card) } as ChatMessage),
    place: () => [...app.$router.stack.map(({ name }) => name), app.$store.state.tabIndex].join(' '),
  }
}

test.each([
  ['Chat', 14, { tenancyId: 't1' }, 'Match'],
  ['AiHelper', 22, { flag: 'Index?tabIndex=Match&role=3' }, 'Match'],
  ['CustomerService', 22, { flag: 'Index?tabIndex=Home' }, 'Home'],
])('in %s a message of type %i with %j leads to its tab of the one main page', async (page, type, card, tab) => {
  const { follow, place, settled } = await start(page)
  follow(type, card)
  await settled()
  expect(place()).toBe(`Index ${tab}`)
})

test('a request that a card is about is asked for, also by who acts as a renter so far', async () => {
  const { app, backend, connect, follow, settled } = await start('AiHelper')
  app.$store.commit(types_mu.UPDATEUSERROLE, 2)
  await Promise.all([connect(), settled()])
  follow(14, { tenancyId: 't1' })
  await settled()
  expect(backend.requests('GetMatchedTenants').at(-1)?.body).toMatchObject({ tenancyId: 't1' })
})

test('whoever has left the page is not led on by what he has tapped there', async () => {
  const { app, backend, clock, follow, place } = await start('AiHelper')
  backend.answer('GetAutoContactOptions', { data: { isOpen: true }, delay: 1000 })
  follow(22, { flag: 'Index?tabIndex=Match&showAutoContact=1' })
  await app.$router.push('About')
  await clock.pass(1000)
  expect(place()).toBe('Index AiHelper About Home')
})
