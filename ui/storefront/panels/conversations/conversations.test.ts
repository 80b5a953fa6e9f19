/*
 * Checks how messages given newest first are grouped by phone, and which rows and messages count
 * as contacts from customers.
 */
import { expect, test } from 'vitest'
import { contactsIn, threadsOf } from './conversations'

const message = (id: number, phone: string, sender: string, name = '') => ({ id, phone, sender, name })

test('messages stand by customer, the newest last', () => {
  // The store's message comes first and has no name, so Rui is taken from the older one; 22 has
  // none and shows its phone.
  const messages = [message(3, '11', 'store'), message(2, '22', 'customer'), message(1, '11', 'customer', 'Rui')]
  expect(threadsOf(messages).map(({ name, messages }) => [name, messages.map(({ id }) => id)])).toEqual([
    ['Rui', [1, 3]],
    ['22', [2]],
  ])
})

test('only customers are news', () => {
  const rows = [{ id: 1 }]
  const messages = [message(1, '11', 'customer'), message(2, '11', 'store')]
  expect([...contactsIn({ rows, messages })]).toEqual(['i1', 'm1'])
  expect(contactsIn({ rows: 'nothing', messages: null })).toEqual(new Set())
})
