import { expect, test } from 'vitest'
import { countCards, countTabs, newCount, type SideCount } from './sideCounts'

const cards = [newCount(1), newCount(2)]
const read = (counted: SideCount[]) => counted.map(({ unreadCount, content }) => [unreadCount, content])
const tab = (tabId: 1 | 2 | 3, unreadCount: number, sessionCount: number) => ({ tabId, unreadCount, sessionCount })

test('the assistant counts on the side that the user acts for only', () => {
  const message = { chatTabs: [tab(1, 9, 12), tab(2, 5, 3), tab(3, 7, 7)], systemUnReadCount: 2 }
  expect(read(countTabs(cards, message, 3))).toEqual([
    [3, '共 3 个对话'],
    [9, '共 12 个对话'],
  ])
  const alone = { chatTabs: [tab(2, 5, 3)], systemUnReadCount: 2 }
  expect(read(countTabs(cards, alone, 3)).map(([count]) => count)).toEqual([3, 2])
})

test('the chat list tells what it has counted', () => {
  const known = countTabs(cards, { chatTabs: [tab(1, 9, 12), tab(2, 5, 3)] }, 2)
  const renter = { ...newCount(1), unreadCount: 4, sessionCount: 0 }
  expect(read(countCards(known, [renter, newCount(3)]))).toEqual([
    [4, '共 1 个对话'],
    [0, '共 12 个对话'],
  ])
})
