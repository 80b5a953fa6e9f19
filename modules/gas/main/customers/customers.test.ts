/*
 * Sends customer requests to a depot opened afresh for each test and closed after it. The helpers
 * ask through the depot as a screen would, while stored reads the table itself, so both the
 * answers and what was written can be compared.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { customers } from '../../../../main/database/schema/customers'
import { updateRow } from '../../../../main/database/write-row'
import { reader } from '../../../../main/sales-history/cancel/cancel-fixtures'
import { ritaPin } from '../../../../tests/shop'
import { type Depot, home, openDepot, sell } from '../delivery-fixtures'
import type { CustomersPage, CustomersQuery } from './search'

let depot: Depot
beforeEach(async () => {
  depot = await openDepot()
})
afterEach(() => depot.shop.close())

const search = (query: CustomersQuery = {}) => depot.ask<CustomersPage>('customers', query as Fields)
const save = (customer: Fields) => depot.ask<{ id: number; reminder_days: number }>('saveCustomer', customer)
const stored = (id: number) =>
  reader(depot.shop).one(`SELECT phone, whatsapp, city, city_code FROM customers WHERE id = ${id}`)

test('a number takes the place of the one that the form showed, and another town forgets its code', async () => {
  const { shop, ana, atDoor, water } = depot
  const numbers = { phone: '1133334444', whatsapp: '11987654321' }
  updateRow(shop.db, customers, ana, { ...numbers, city: 'São Paulo', state: 'SP', city_code: '3550308' })
  await save({ ...home, id: ana })
  // The number in home is already one of the two on record, so neither is touched.
  expect(stored(ana)).toMatchObject({ ...numbers, city_code: '3550308' })
  await save({ ...home, id: ana, phone: '11 90000-1111' })
  // Two different numbers are on record, so the typed one replaces whatsapp alone.
  expect(stored(ana)).toMatchObject({ phone: '1133334444', whatsapp: '11900001111' })
  await atDoor([{ id: water, quantity: 1 }], 15, { customer: { id: ana, ...home, city: 'Osasco' } })
  // The order's address is written back to the customer; the old code belonged to the former town
  // and must not stay beside Osasco.
  expect(stored(ana)).toMatchObject({ city: 'Osasco', city_code: '' })
})

test('who bought long ago is due, until something is ordered or the reminder is off', async () => {
  const { shop, ana, water, order, bring, leave, ask } = depot
  const due = async () => (await search({ segment: 'due' })).rows.map(({ name }) => name)
  expect(await search({ segment: 'never' })).toMatchObject({ total: 1, summary: { total: 1, due: 0 } })
  const made = await order([{ productId: water, quantity: 2 }])
  await leave(made)
  await bring(made)
  // The business day of the next check, 30 August, is day 30, so this is day 29 and one too early.
  shop.clock.set('2026-08-29T12:00:00Z')
  expect(await due()).toEqual([])
  // In Brazil it is still the day before.
  shop.clock.set('2026-08-31T01:30:00Z')
  expect((await search()).rows[0]).toMatchObject({
    days_since_purchase: 30,
    last_purchase_cents: 3000,
    reminder_due: true,
  })
  expect(await due()).toEqual(['Ana Souza'])
  const next = await order([{ productId: water, quantity: 1 }])
  // An open order silences the reminder although the 30 days are over.
  expect(await due()).toEqual([])
  await ask('cancel', { id: next.id, version: next.version, reason: 'Desistiu', pin: ritaPin })
  await save({ ...home, id: ana, reminder_days: 0 })
  // The order was cancelled before, so the empty list now comes from the interval of 0.
  expect(await due()).toEqual([])
  await sell(shop, water, 1, 15)
})

// The row with a%a would find Ana Souza if the percent sign worked as a wildcard; 0 shows that it
// is taken literally.
test.each<[string, CustomersQuery, number]>([
  ['words in any order', { search: 'souza ana' }, 1],
  ['a number with its marks', { search: '(11) 98765-4321' }, 1],
  ['nobody’s sign', { search: 'a%a' }, 0],
  ['a part of the district', { neighborhood: 'CENT' }, 1],
  ['another district', { neighborhood: 'Sul' }, 0],
])('customers are found by %s', async (_, query, total) => {
  await save({ ...home, id: depot.ana })
  expect((await search(query)).total).toBe(total)
})

// Every row is laid over the valid home, whose number Ana already has. The last row changes
// nothing and so gets as far as the duplicate check, which runs after those for the address and
// the interval.
test.each<[Fields, string]>([
  [{ name: 'Ana' }, 'Informe o nome completo do cliente.'],
  [{ phone: '987654321' }, 'Informe o telefone do cliente com DDD.'],
  [{ state: 'S1' }, 'Complete rua, número (ou S/N), bairro, cidade e UF da entrega.'],
  [{ zip_code: '0100' }, 'Confira o CEP: ele deve conter 8 números.'],
  [{ reminder_days: 366 }, 'O alerta deve ter de 1 a 365 dias; use 0 para desativar.'],
  [{ reminder_days: 2.5 }, 'O alerta deve ter de 1 a 365 dias; use 0 para desativar.'],
  [{}, 'Já existe cliente com esse telefone. Selecione o cadastro encontrado.'],
])('a new customer with %j is refused', async (wrong, message) => {
  await expect(save({ ...home, ...wrong })).rejects.toThrow(message)
})

// The limits in days become part of the SQL text, so a value that is more than digits has to be
// refused.
test.each<[CustomersQuery, string]>([
  [{ segment: 'x' }, 'Filtro de recompra inválido.'],
  [{ segment: 'custom', minDays: '1 OR 1' }, 'Informe um número de dias válido.'],
  [{ segment: 'custom', minDays: 9, maxDays: 3 }, 'O mínimo de dias não pode superar o máximo.'],
])('a search for %j is refused', async (query, message) => {
  await expect(search(query)).rejects.toThrow(message)
})
