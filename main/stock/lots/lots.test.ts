/*
 * Runs the lot and expiry channels against a real shop database with a fixed clock and a logged-in
 * operator. The first test follows one lot from receipt through correction to deletion, each step
 * building on the one before. The others cover goods that may not have a lot, and which goods the
 * expiry list shows.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { allocateProductBatches } from '../batches'

let shop: Shop
beforeEach(async () => {
  // The expiry dates below are counted from this day, and a lot without a purchase date is given
  // it.
  shop = await openShop({ login: ritaPin, at: '2026-03-10T12:00:00.000Z' })
})
afterEach(() => shop.close())

const stockOf = (id: number) => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(id)

test('a lot is received once, put right, and deleted only while no sale names it', async () => {
  const milk = stockProduct({ name: 'Leite', stock: 2, cost: 4, lot_control: 1 })
  const entry = { productId: milk, quantity: '1,5', lotCode: 'L7', unitCost: 5, expirationDate: '2026-04-01' }
  const lot = await shop.invoke('product:batches:receive', { ...entry, requestId: 'lot-00000001' })
  expect(lot).toMatchObject({ lot_code: 'L7', quantity: 1.5, cost: 5, source: 'manual', deduplicated: false })
  // The same request id with the same lines brings back the stored receipt. The stock of 3.5
  // below, 2 + 1.5, proves that the goods were added once.
  expect(await shop.invoke('product:batches:receive', { ...entry, requestId: 'lot-00000001' })).toEqual({
    ...lot,
    deduplicated: true,
  })
  expect(stockOf(milk)).toBe(3.5)

  const { id } = lot
  // Empty texts do different things here: the lot code and the purchase date keep their stored
  // values, while the expiry date is cleared.
  const details = { purchaseDate: '', expirationDate: '', unitCost: 6, notes: 'trocado' }
  await shop.invoke('product:batches:update', { id, lotCode: '', ...details })
  expect(await shop.invoke('product:batches:list', { productId: milk })).toMatchObject([
    { lot_code: 'L7', purchase_date: '2026-03-10', expiration_date: '', cost: 6, available_quantity: 1.5 },
  ])
  const remove = () => shop.invoke('product:batches:delete', { id })
  await expect(remove()).rejects.toThrow('Zere ou transfira o saldo disponível antes de excluir este lote.')
  // The allocation below needs a sale item to name. The sale itself carries no amounts.
  shop.db.exec(`INSERT INTO sales (id, number, subtotal, total, payment_method, created_at) VALUES (1, '1', 0, 0, 'cash', '');
    INSERT INTO sale_items (id, sale_id, description, quantity, unit_price, cost, total) VALUES (1, 1, '', 1, 0, 0, 0)`)
  // Uses up the whole 1.5, so that deleting gets past the check of the balance and meets the one
  // for sales.
  allocateProductBatches(milk, 1.5, 1)
  await expect(remove()).rejects.toThrow('Há vendas com produtos deste lote.')
  shop.db.exec('DELETE FROM sale_item_batches')
  await remove()
  await expect(remove()).rejects.toThrow('Lote não encontrado.')
})

test('what has no stock of its own gets no lot', async () => {
  const shirt = stockProduct({ name: 'Camisa' })
  stockVariant({ product_id: shirt, name: 'M' })
  const receive = (productId: number, quantity: number) =>
    shop.invoke('product:batches:receive', { productId, quantity })
  await expect(receive(shirt, 1)).rejects.toThrow('Escolha o tamanho/cor em Produtos → Entrada de estoque')
  await expect(receive(stockProduct({ name: 'Frete', product_type: 'service' }), 1)).rejects.toThrow('Frete: o estoque')
  // 0.0004 is above zero when the entry line is read with six decimals, and is refused only after
  // the rounding for stock quantities.
  await expect(receive(stockProduct({ name: 'Sal' }), 0.0004)).rejects.toThrow('Informe a quantidade recebida.')
  // The refusals must leave no lot behind either.
  expect(shop.db.prepare('SELECT count(*) FROM product_batches').pluck().get()).toBe(0)
})

test('what expires is told by its lots, or by the product where there is none', async () => {
  // Seen from 2026-03-10 these lie -1, 0, 30 and 52 days away.
  const dates = { Ontem: '2026-03-09', Hoje: '2026-03-10', Abril: '2026-04-09', Maio: '2026-05-01' }
  for (const [name, expirationDate] of Object.entries(dates))
    await shop.invoke('product:batches:receive', {
      productId: stockProduct({ name, stock: 0, expiration_date: '2026-03-01' }),
      quantity: 2,
      expirationDate,
    })
  stockProduct({ name: 'Sem lote', stock: 5, expiration_date: '2026-03-12' })
  stockProduct({ name: 'Acabou', stock: 0, expiration_date: '2026-03-12' })
  const names = async (filter: object) =>
    (await shop.invoke('expiry:summary', filter)).rows.map(({ product_name }) => product_name)
  // Abril, exactly 30 days ahead, is still in. Sem lote expires sooner but comes last, because
  // products without lots follow the lots. Acabou has no stock and is missing.
  expect(await names({})).toEqual(['Ontem', 'Hoje', 'Abril', 'Sem lote'])
  expect(await names({ status: 'expired' })).toEqual(['Ontem'])
  // -3 is raised to 1 day, which leaves out Sem lote with its two days.
  expect(await names({ status: 'soon', days: -3 })).toEqual(['Hoje'])
  expect(await names({ status: 'all', search: 'MAIO' })).toEqual(['Maio'])
  setSetting('expiry_alert_days', '2')
  // Soon are Hoje with 2 units and Sem lote with 5, which makes 7. Abril now lies beyond the
  // limit.
  expect(await shop.invoke('expiry:summary')).toMatchObject({
    alertDays: 2,
    until: '2026-03-12',
    totals: { all: 3, expired: 1, soon: 2, expiredUnits: 2, soonUnits: 7 },
  })
})
