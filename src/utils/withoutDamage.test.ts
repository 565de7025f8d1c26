import { expect, test } from 'vitest'
import { withoutDamage } from './withoutDamage'

const message = { id: 'a', content: '在吗' }
const outbox = [{ sessionId: '', message: [{ id: '', content: '' }] }]
const list = { schemes: [{ id: '' }], 'goods?': [{ id: '' }] }
const place = [{ location: {} }, { city: '' }]

test.each([
  ['a text', 'x', '', 'x'],
  ['no text', { a: 1 }, '', undefined],
  ['no record', [1], {}, undefined],
  ['what a record has besides', { id: 7, more: [null] }, { id: 0 }, { id: 7, more: [null] }],
  ['a record without its id', { name: 'x' }, { id: '' }, undefined],
  ['nothing but damaged entries', [null, 'x', {}], outbox, []],
  [
    'damaged entries within an entry',
    [{ sessionId: 's', message: [message, { id: 'b' }, null] }, { sessionId: 't' }],
    outbox,
    [{ sessionId: 's', message: [message] }],
  ],
  ['a list that is none', { schemes: {} }, list, undefined],
  ['a part that need not be there', { schemes: [] }, list, { schemes: [] }],
  ['the same when it is damaged', { schemes: [], goods: 'x' }, list, { schemes: [] }],
  ['entries of two kinds', [{ location: {} }, { city: '伦敦' }, {}], place, [{ location: {} }, { city: '伦敦' }]],
  ['a list of anything', [0, null], [], [0, null]],
])('%s', (_, value, least, whole) => expect(withoutDamage(value, least)).toStrictEqual(whole))
