/*
 * Shows that renewing the index of customer keys makes a customer findable again after the key
 * function has changed under it.
 */
import { expect, test } from 'vitest'
import { openShop } from '../../../../tests/shop'
import { returnCustomerKey } from '../../keys'
import { customerOf, renewKeysWithLetters } from './customers'

const [document, stamp] = ['12ABC34501DE35', '2026-07-31T12:00:00.000Z']

test('whose document has letters is found by it, though their key was once made of its figures alone', async () => {
  const shop = await openShop()
  const { db } = shop
  db.exec('DROP INDEX customers_key')
  // Replaces the SQL function with one that gives a fixed key. SQLite takes only deterministic
  // functions into an index.
  const keyIs = (key: string) =>
    db.function('pdv_customer_key', { deterministic: true }, (_id, _name, _code, _document, _whatsapp, _phone) => key)
  keyIs('of figures')
  db.exec(
    'CREATE INDEX customers_key ON customers (pdv_customer_key(id, name, external_code, document, whatsapp, phone))',
  )
  db.prepare('INSERT INTO customers (name, document, created_at, updated_at) VALUES (?, ?, ?, ?)').run(
    'Bar',
    '12.abc.345/01de-35',
    stamp,
    stamp,
  )
  // The function now answers differently, but the index still holds the key computed at the
  // insert.
  keyIs(returnCustomerKey({ document }))

  renewKeysWithLetters(db)
  for (const row of [{ customer_key: returnCustomerKey({ document }) }, { customer_document: document }])
    expect(customerOf(row)).toMatchObject({ name: 'Bar' })
  // This check compares index entries with the rows, so a stale key would show here.
  expect(db.pragma('integrity_check', { simple: true })).toBe('ok')
  await shop.close()
})
