/*
 * Checks how people registered at the online store become customers here, and how statements of
 * what they owe go back to it. Each test opens its own shop with a cloud at its side, fills the
 * store through `register` and the shop's table through `known`, runs the real import or upload,
 * and then looks at the rows or at the calls the cloud received. The order within a test matters,
 * since later steps build on the links, settings and ids left by the earlier ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { JsonRecord as Json } from '../../../common/json'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { customers } from '../../database/schema/customers'
import { insertRow } from '../../database/write-row'
import { setSetting } from '../../frame/settings'
import { cacheStorefrontProvisioning } from '../provisioning'
import { importStorefrontCustomers } from './import'
import { sendStatements } from './statements'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  shop.cloud.openStore(company())
  cacheStorefrontProvisioning({ created: true, slug: 'loja' })
})
afterEach(() => shop.close())

const company = () => shop.cloud.state.companies[0]!
const stamps = { created_at: '2026-01-02', updated_at: '2026-01-02' }
const known = (fields: Json) => insertRow(shop.db, customers, { name: 'Ana', ...stamps, ...fields })
const register = (person: Json) => shop.cloud.registerCustomer(company(), person)
const all = () => shop.db.prepare<[], Json>('SELECT * FROM customers ORDER BY id').all()
/**
 * SQLite counts every row inserted, updated or deleted on this connection, so two equal readings
 * mean that nothing at all was written in between.
 */
const writes = () => shop.db.prepare('SELECT total_changes()').pluck().get()

const phone = '+55 (18) 99999-0001'
/**
 * The same kind of number written with and without punctuation: both sides have to be reduced to
 * digits before they are compared.
 */
const [cpf, otherCpf] = ['529.982.247-25', '11144477735']

// The last value is the id the registered person must be linked to. An id beyond the people listed
// means that a new customer is made: with two known, 3 is new and 2 is the second of them.
test.each<[string, Json[], Json, number]>([
  ['the CPF, whatever the phone', [{ document: '52998224725', phone: '1833330000' }], { document: cpf }, 1],
  ['nobody by a CPF that two have', [{ document: cpf }, { document: cpf, phone: '18999990001' }], { document: cpf }, 3],
  [
    'the one of two whom the shop kept',
    [{ document: cpf, deleted_at: '2026-01-03' }, { document: cpf }],
    { document: cpf },
    2,
  ],
  ['the phone, with its country or without', [{ whatsapp: '18999990001' }], {}, 1],
  ['nobody by a phone that two share', [{ phone: '18999990001' }, { whatsapp: '5518999990001' }], {}, 3],
  ['nobody with another CPF', [{ phone: '18999990001', document: otherCpf }], { document: cpf }, 2],
])('who registers is known by %s', async (_, people, registered, id) => {
  for (const person of people) known(person)
  register({ phone, name: 'Ana Prado', ...registered })
  expect(await importStorefrontCustomers()).toMatchObject({ ok: true, count: 1 })
  expect(shop.db.prepare('SELECT customer_id FROM storefront_customer_links').pluck().all()).toEqual([id])
  // A new customer adds one row, a recognised one adds none: id 3 with two people gives 3 rows, id
  // 2 with two people stays at 2.
  expect(all()).toHaveLength(Math.max(id, people.length))
})

test('what the shop knows stays, the rest is completed, and no address is made of two', async () => {
  known({ name: 'Dona Ana', phone: '18999990001' })
  known({ name: 'Bia', phone: '18999990002', address: 'Rua Velha', city: 'Assis' })
  // The first customer has no address and takes all of this. The second lives in Assis, so the
  // city differs and not even the missing number is taken.
  const home = { street: 'Rua das Flores', number: '12', city: 'Marília', zip_code: '17500-000' }
  register({ phone, name: 'Ana', email: 'ana@example.com', ...home })
  register({ phone: '18999990002', name: 'Bia', email: 'bia@example.com', ...home })
  // Three digits are fewer than the ten a usable phone needs, so this person leaves no row.
  register({ phone: '123', name: 'Ninguém' })
  await importStorefrontCustomers()
  expect(all()).toMatchObject([
    { name: 'Dona Ana', email: 'ana@example.com', address: 'Rua das Flores', number: '12', zip_code: '17500000' },
    { name: 'Bia', email: 'bia@example.com', address: 'Rua Velha', number: '', city: 'Assis' },
  ])

  const before = writes()
  expect(await importStorefrontCustomers()).toMatchObject({ ok: true, created: 0 })
  expect(writes()).toBe(before)

  // Linked once and for all.
  register({ phone, document: cpf })
  // Neither this phone nor the CPF is known here, so only the link can lead to the first customer.
  // The CPF is filled in, and the phone the shop had stays.
  company().store!.customers!.at(-1)!.phone = '11988887777'
  await importStorefrontCustomers()
  expect(all()).toMatchObject([{ document: '52998224725', phone: '18999990001' }, {}])
})

test('who registered can be deleted for good, and comes back only by buying again', async () => {
  register({ phone, name: 'Ana' })
  await importStorefrontCustomers()
  await shop.invoke('db:remove', { table: 'customers', id: 1, pin: ritaPin, reason: 'A pedido da cliente' })
  // The store names the last person again, with the very time the previous run ended on, and that
  // must not bring her back.
  await importStorefrontCustomers()
  expect(all()).toEqual([])

  register({ phone, name: 'Ana Prado' })
  await importStorefrontCustomers()
  expect(all()).toMatchObject([{ name: 'Ana Prado' }])
})

test('somebody from the future keeps nobody else out', async () => {
  register({ phone })
  // Were this time kept as the mark, the next run would ask only for people after 2999 and miss
  // the second one.
  company().store!.customers![0]!.updated_at = '2999-01-01 12:00:00'
  await importStorefrontCustomers()
  register({ phone: '18999990002' })
  await importStorefrontCustomers()
  expect(all()).toHaveLength(2)
})

test('pages that end in a cut line come again; a terminal fetches nobody', async () => {
  for (let n = 0; n < 600; n++) register({ phone: `1899${1_000_000 + n}`, name: `Cliente ${n}` })
  // The first page is answered normally once and the second is cut. 500 customers are then already
  // saved, but the mark isn't, so the next run starts over and finds 500 linked and 100 to create.
  shop.cloud.when('/api/storefront/customers', { late: 0, once: true })
  const cut = shop.cloud.when('/api/storefront/customers', { as: 'cut' })
  expect(await importStorefrontCustomers()).toMatchObject({ ok: false })
  cut()
  expect(await importStorefrontCustomers()).toMatchObject({ created: 100, linked: 500 })
  setSetting('device_role', 'terminal')
  expect(await importStorefrontCustomers()).toMatchObject({ ok: true, skipped: true })
})

test('the store hears what everybody owes, once, from the Host', async () => {
  setSetting('device_role', 'host')
  for (let n = 0; n < 120; n++) known({ phone: `1899${1_000_000 + n}` })
  known({ phone: '' })
  const lost = shop.cloud.when('/api/storefront/customer-statements429', { as: 'cut' })
  // An upload that failed must not be remembered as done, or the next call would answer that
  // nothing changed.
  await expect(sendStatements()).rejects.toThrow()
  lost()
  shop.cloud.calls.length = 0
  expect(await sendStatements()).toEqual({ ok: true, count: 120 })
  // The customer without a phone gets no statement, which leaves 120 rows in chunks of 50, 50 and
  // 20, and only the last is marked complete.
  expect(shop.cloud.calls.map(({ body }) => [(body.rows as Json[]).length, body.complete])).toEqual([
    [50, false],
    [50, false],
    [20, true],
  ])
  const before = writes()
  expect([await sendStatements(), writes()]).toEqual([{ unchanged: true }, before])

  known({ phone: '18999990001', updated_at: '2026-02-01' })
  expect(await sendStatements()).toEqual({ ok: true, count: 121 })
  expect(company().store!.statements).toHaveLength(121)
  // Seven hours are past the six after which everything is sent again, changed or not. Only the
  // date is faked, so that real timers go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 7 * 3_600_000 })
  expect(await sendStatements()).toMatchObject({ ok: true })
})
