import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import type { ReturnRequest } from '../goods/types'
import { books, knownCustomer, sell, takeBack } from '../money/money-fixtures'

let shop: Shop
let ana: number
let crate: number
let beer: number
beforeEach(async () => {
  shop = await openTill()
  ana = knownCustomer('Ana')
  crate = stockProduct({ name: 'Engradado', price: 30, stock: 20 })
  const inCrates = { returnable_enabled: 1, return_product_id: crate, return_due_days: 3 }
  beer = stockProduct({ name: 'Cerveja', price: 50, ...inCrates })
})
afterEach(() => shop.close())

const stock = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(crate)
const buy = (quantity: number, returnableDepositMode: 'paid' | 'unpaid') =>
  sell(
    shop,
    { items: [{ id: beer, quantity }], customerId: ana, returnableDepositMode },
    quantity * (returnableDepositMode === 'paid' ? 80 : 50),
  )
const bringBack = (returnableId: number, quantity: number, asked = {}) =>
  shop.invoke('returns:quick-return', { returnableId, quantity, pin: ritaPin, ...asked })
const cancelReturn = (returnId: number) =>
  shop.invoke('returns:cancel', { returnId, reason: 'Engano', pin: ritaPin, refundReversalConfirmed: true })

/** What is still owed, as the returns' list, the customer's page and the stock know it. */
async function owed() {
  const listed = await shop.invoke('returns:pending', { pin: ritaPin, customerId: ana })
  const { returnables, returnableTotals } = await shop.invoke('customer:detail', { id: ana })
  expect(returnables.filter(({ status }) => status !== 'returned' && status !== 'cancelled')).toEqual(listed)
  const board = await shop.invoke('returns:dashboard', { pin: ritaPin })
  expect([returnableTotals.pendingQuantity, returnableTotals.pending]).toEqual([board.pendingQuantity, listed.length])
  return { stock: stock(), left: listed.map(row => [row.id, row.quantity_remaining]) }
}

test('crates come back one by one, or their deposit is paid back with the sale', async () => {
  await buy(2, 'unpaid')
  const withDeposit = await buy(3, 'paid')
  const told = shop.db
    .prepare("SELECT json_extract(payload_json, '$.saleUuid') FROM product_return_outbox ORDER BY id")
    .pluck()
    .all()
  expect(told).toEqual(shop.db.prepare('SELECT sync_uuid FROM sales ORDER BY id').pluck().all())
  expect(await owed()).toEqual({
    stock: 15,
    left: [
      [2, 3],
      [1, 2],
    ],
  })

  const first = await bringBack(1, 1)
  expect(await owed()).toEqual({
    stock: 16,
    left: [
      [2, 3],
      [1, 1],
    ],
  })
  await expect(bringBack(1, 1.000002)).rejects.toThrow('A quantidade de Engradado supera a pendência. Restam 1 UN.')
  const last = { localUuid: 'the-last-crate' }
  await bringBack(1, 1, last)
  expect(await bringBack(1, 1, last)).toMatchObject({ idempotent: true })
  await expect(bringBack(1, 1)).rejects.toThrow('A pendência já foi concluída ou cancelada. Atualize a lista.')
  expect(await owed()).toEqual({ stock: 17, left: [[2, 3]] })

  // Of the others, one has come back without its money: that deposit is no longer paid out here.
  await bringBack(2, 1)
  const { returnables } = await shop.invoke('sales:detail', { saleId: withDeposit.id })
  expect(returnables).toMatchObject([{ id: 2, quantity_remaining: 2 }])
  const { drawer } = books(shop)
  const { sale, items } = await shop.invoke('returns:sale-detail', { saleId: withDeposit.id, pin: ritaPin })
  const deposit = items.find(({ product_id }) => product_id === crate)!
  expect(deposit).toMatchObject({ quantity: 3, remaining: 2 })
  const asked: ReturnRequest & { saleId: number } = {
    saleId: sale.id,
    customerId: ana,
    items: [{ saleItemId: deposit.id!, quantity: 2 }],
    creditDisposition: 'cash',
    pin: ritaPin,
  }
  const { quoteHash } = await shop.invoke('returns:financial-quote', asked)
  const refund = { financialReturn: true, quoteHash, refundAdminPin: ritaPin, refundConfirmed: true }
  const { detail } = await shop.invoke('returns:create', { ...asked, ...refund })
  expect(detail.items).toMatchObject([{ returnable_id: 2, returnable_status: 'returned', quantity: 2, stock_delta: 2 }])
  expect(books(shop).drawer).toBe(drawer - 60)
  expect(await owed()).toEqual({ stock: 20, left: [] })

  await cancelReturn(detail.id!)
  expect(books(shop).drawer).toBe(drawer)
  expect(await owed()).toEqual({ stock: 18, left: [[2, 2]] })
  await cancelReturn((first as { detail: { id: number } }).detail.id)
  expect(await owed()).toEqual({
    stock: 17,
    left: [
      [2, 2],
      [1, 1],
    ],
  })
  await expect(cancel(shop, withDeposit.id)).rejects.toThrow('devolução')
})

test('full bottles bring the crates along that were lent with them', async () => {
  // Three crates are lent, and one more is bought.
  const items = [
    { id: beer, quantity: 3 },
    { id: crate, quantity: 1 },
  ]
  const { id: saleId } = await sell(shop, { items, customerId: ana, returnableDepositMode: 'unpaid' }, 180)
  await bringBack(1, 1)
  const before = { stock: 17, left: [[1, 2]] }
  expect(await owed()).toEqual(before)
  const sold = (await shop.invoke('returns:sale-detail', { saleId, pin: ritaPin })).items
  expect(sold.map(({ remaining }) => remaining)).toEqual([3, 1])

  const bringFull = (quantity: number) =>
    takeBack(shop, saleId, { items: [{ saleItemId: sold[0]!.id!, quantity }], creditDisposition: 'cash' })
  const first = await bringFull(1)
  expect([first.amount_cents, await owed()]).toEqual([5000, { stock: 18, left: [[1, 1]] }])
  // Of two crates one has come back empty.
  const rest = await bringFull(2)
  expect([rest.amount_cents, await owed()]).toEqual([10_000, { stock: 19, left: [] }])
  expect(shop.db.prepare('SELECT total_quantity FROM product_returns WHERE id = ?').pluck().get(rest.return_id)).toBe(2)

  await cancelReturn(rest.return_id)
  expect(await owed()).toEqual({ stock: 18, left: [[1, 1]] })
  await cancelReturn(first.return_id)
  expect(await owed()).toEqual(before)
})

test('a broken crate is paid back, and goes to the losses', async () => {
  const { id: saleId } = await buy(1, 'paid')
  const { items } = await shop.invoke('returns:sale-detail', { saleId, pin: ritaPin })
  const line = { saleItemId: items[1]!.id!, quantity: 1, destination: 'loss' } as const
  const asked = { saleId, customerId: ana, items: [line], creditDisposition: 'credit', pin: ritaPin } as const
  const { quoteHash } = await shop.invoke('returns:financial-quote', asked)
  await shop.invoke('returns:create', { ...asked, quoteHash, financialReturn: true })
  expect(await owed()).toEqual({ stock: 19, left: [] })
})

test('nobody waits for a crate that the shop no longer knows', async () => {
  await buy(2, 'unpaid')
  shop.db.exec(`UPDATE products SET deleted_at = 'x' WHERE id = ${crate}`)
  await expect(shop.invoke('returns:quick-return', { returnableId: 1, quantity: 2 })).rejects.toThrow('permissão')
  expect(await bringBack(1, 1)).toMatchObject({ orphanClosed: true, quantity: 2, stockDelta: 0 })
  expect(await owed()).toEqual({ stock: 18, left: [] })
  await expect(bringBack(1, 1)).rejects.toThrow('A pendência já foi concluída ou cancelada. Atualize a lista.')
  expect(shop.db.prepare('SELECT COUNT(*) FROM product_returns').pluck().get()).toBe(0)
})

test('who owes containers may bring them back as somebody whom the shop has let go', async () => {
  await buy(1, 'unpaid')
  shop.db.exec(`UPDATE customers SET active = 0; UPDATE products SET active = 0 WHERE id = ${crate}`)
  expect(await bringBack(1, 1)).toMatchObject({ detail: { customer_name: 'Ana', return_type: 'returnable' } })
  expect(stock()).toBe(20)
})

test('the list knows what is late and finds by any name', async () => {
  await buy(1, 'unpaid')
  await buy(1, 'unpaid')
  await bringBack(2, 1)
  const list = (filter: object) => shop.invoke('returns:pending', { pin: ritaPin, ...filter })
  const ids = async (filter: object) => (await list(filter)).map(({ id }) => id)
  shop.clock.advance(3 * 24 * 3600_000)
  expect((await list({}))[0]).toMatchObject({ due_date: '2026-08-03', overdue: 0 })
  shop.clock.advance(24 * 3600_000)
  expect(await list({ status: 'all' })).toMatchObject([
    { id: 1, overdue: 1 },
    { id: 2, overdue: 0, status: 'returned' },
  ])
  for (const search of ['ana', 'CERV', 'engrad']) expect(await ids({ search })).toEqual([1])
  for (const search of ['%', 'x'.repeat(100_000)]) expect(await ids({ search })).toEqual([])
  expect(await ids({ status: 'returned' })).toEqual([2])
  expect(await ids({ customerId: 99 })).toEqual([])
})
