/*
 * Checks who is accepted to answer for a return: the logged-in operator first, then whoever owns a
 * typed PIN. Each test gets a newly opened shop with two more operators written straight into its
 * users table.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { pinHashOf } from '../access/operators/pin-hash'
import { authorizeProductReturn } from './rights'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin })
  // The only right given is the one for losses, so the later success with the plain right shows
  // that the one covers the other.
  const employ = shop.db.prepare(
    `INSERT INTO users (name, username, pin_hash, role, permissions_json, active, created_at, updated_at)
     VALUES (?, ?, ?, 'stock', '["returns_manage"]', ?, '', '')`,
  )
  employ.run('Léo', 'leo', pinHashOf('2580'), 1)
  employ.run('Bia', 'bia', pinHashOf('1470'), 0)
})
afterEach(() => shop.close())

test('whoever may answers by being logged in, everybody else asks for a PIN', () => {
  const refused = 'Este operador não tem permissão para registrar devoluções.'
  expect(() => authorizeProductReturn()).toThrow(refused)
  expect(() => authorizeProductReturn('returns', julianaPin)).toThrow(refused)
  // Nobody's, or of somebody who has left: whoever mistyped theirs is not sent to ask for a right.
  for (const pin of ['1470', '9999']) expect(() => authorizeProductReturn('returns', pin)).toThrow('PIN incorreto')
  // With no PIN typed there is nothing to call wrong, so the message asks for one.
  expect(() => authorizeProductReturn('returns_manage')).toThrow('Informe o PIN de alguém')
  // Who decides on losses may record a return.
  expect(authorizeProductReturn('returns', ' 2580 ')).toMatchObject({ name: 'Léo', permissions: ['returns_manage'] })
  shop.login(ritaPin)
  // The PIN is valid but ignored: the operator now logged in holds the right.
  expect(authorizeProductReturn('returns_manage', '2580').name).toBe('Dona Rita')
})
