/*
 * Follows a proposal without a sale through its steps, refusals, copying and deletion, by way of
 * the shop's channels. Each test starts from one draft of 87 written by Rita, and the clock moves
 * only where a test advances it, so dates and numbers can be compared exactly.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../tests/shop'
import { openTill, stockProduct } from '../sale/sale-fixtures'

let shop: Shop
let id: number
beforeEach(async () => {
  shop = await openTill()
  shop.login(ritaPin)
  const productId = stockProduct({ name: 'Chapa', price: 50 })
  // Two sheets at 40 are 80, less 10 percent 72, and with the additional 15 the total is 87.
  const items = [
    { productId, description: 'Chapa', quantity: 2, unitPrice: 40, discountType: 'percent', discountValue: 10 },
  ]
  const asked = { customerName: 'Ana', title: 'Reforma', additional: 15, items }
  id = (await shop.invoke('quotes:save', asked)).id
})
afterEach(() => shop.close())

test('a proposal moves on, each step with its date and its words', async () => {
  const approved = await shop.invoke('quotes:status', { id, status: 'approved' })
  expect(approved).toMatchObject({ status_label: 'Aprovado', approved_at: '2026-07-31T12:00:00.000Z' })
  expect(approved.events.at(-1)).toMatchObject({
    note: 'Status alterado para Aprovado.',
    amount: 87,
    actor: 'Dona Rita',
  })
  const noted = await shop.invoke('quotes:event', { id, note: ' Pediu prazo ' })
  expect(noted.status).toBe('approved')
  // Creation, approval and the note: a note without a status is stored under the present one and
  // adds an event of its own.
  expect(noted.events).toHaveLength(3)
  expect(noted.events_json).toBe(noted.timeline_json)
})

// The change is spread after the id, so the last case asks for quote 99 in place of the stored
// one.
test.each([
  ['quotes:status', { status: 'sold' }, 'Status inválido.'],
  ['quotes:status', { status: 'paid' }, 'Use Aprovar e cobrar'],
  ['quotes:event', { note: 'x' }, 'Digite o andamento da negociação.'],
  ['quotes:delete', { id: 99 }, 'Orçamento não encontrado.'],
] as const)('%s refuses %o', async (channel, change, message) => {
  await expect(shop.invoke(channel, { id, ...change })).rejects.toThrow(message)
  // A refusal leaves no trace: the quote is still a draft, and its history holds nothing but its
  // creation.
  expect((await shop.invoke('quotes:list', { page: 1 })).rows).toMatchObject([
    { status: 'draft', events: [{ type: 'created' }] },
  ])
})

test('a copy is a proposal of its own, and grants no more than its writer may', async () => {
  await shop.invoke('quotes:status', { id, status: 'rejected' })
  // Ten days on, the copy is numbered and dated from 10 August, not from its model, and is valid
  // for 15 days from then.
  shop.clock.advance(10 * 86_400_000)
  const copy = await shop.invoke('quotes:duplicate', { id })
  expect(copy).toMatchObject({
    duplicated: true,
    quote_number: 'ORC-20260810-0002',
    title: 'Reforma — cópia',
    status: 'draft',
    total: 87,
    valid_until: '2026-08-25',
    events: [{ type: 'duplicated', note: 'Criado como cópia de ORC-20260731-0001.' }],
  })
  shop.login(julianaPin)
  // The sheets are quoted at 40 against a price of 50, which Juliana may not grant by copying
  // either.
  await expect(shop.invoke('quotes:duplicate', { id })).rejects.toThrow('Para orçar por menos')

  await shop.invoke('quotes:delete', { id })
  expect((await shop.invoke('quotes:list', { page: 1 })).rows).toMatchObject([{ id: copy.id }])
})
