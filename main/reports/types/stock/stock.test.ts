import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { knownCustomer, sell, takeBack } from '../../../returns/money/money-fixtures'
import { openTill, stockProduct } from '../../../sale/sale-fixtures'
import { runReport } from '../run'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ at: '2026-07-31T14:00:00Z' })
})
afterEach(() => shop.close())

const month = { dateFrom: '2026-07-01', dateTo: '2026-07-31' }
const valuesOf = (type: string) => runReport({ type, ...month }).summary.map(({ value }) => value)

test('returns: cancelled ones are listed and counted for nothing', async () => {
  const cooker = stockProduct({ name: 'Fogão', price: 50 })
  const { id } = await sell(shop, { items: [{ id: cooker, quantity: 2 }], customerId: knownCustomer('Ana') }, 100)
  const [line] = (await shop.invoke('returns:sale-detail', { saleId: id, pin: ritaPin })).items
  await takeBack(shop, id, { items: [{ saleItemId: line!.id!, quantity: 1 }], creditDisposition: 'cash' })
  shop.db.exec(`INSERT INTO product_returns (local_uuid, sync_uuid, return_number, reason_code, status, loss_quantity, created_at, updated_at)
    VALUES ('x', 'x', 'D-2', 'molhado', 'cancelled', 5, '2026-08-01T02:30:00.000Z', '')`)
  expect(valuesOf('returns')).toEqual([1, 1, 1, 0, 0, 0, 0, 1])
  expect(runReport({ type: 'returns', ...month }).rows).toMatchObject([
    { return_number: 'D-2', reason_label: 'molhado', status_label: 'Cancelada' },
    { products: 'Fogão (1.000 UN)', customer_name: 'Ana', separation_notice: 'Reembolsado em dinheiro' },
  ])
})

test('what expires in the period, from the first day after its date on', () => {
  for (const expiration_date of ['2026-06-30', '2026-07-30', '2026-07-31', '2026-08-01'])
    stockProduct({ name: expiration_date, expiration_date })
  expect(valuesOf('expiry')).toEqual([2, 1, 1])
})

test('the shopping list knows what ran out a moment ago', async () => {
  shop.login(ritaPin)
  const ask = () => shop.invoke('reports:run', { type: 'purchase_list' })
  const rice = stockProduct({ name: 'Arroz', stock: 50, min_stock: 5 })
  expect((await ask()).rows).toEqual([])
  shop.db.prepare('UPDATE products SET stock = 1 WHERE id = ?').run(rice)
  expect((await ask()).rows).toMatchObject([{ id: rice, name: 'Arroz', stock: 1 }])
})
