import { afterEach, expect, test } from 'vitest'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { companySecret } from '../pricing/company-secret'
import { cash, openTill, stockProduct, stockVariant } from '../sale-fixtures'

let shop: Shop
afterEach(() => shop.close())

const pix = (amount: number, externalPaymentId: string | null = null): SalePayload['payments'][number] => ({
  methodCode: 'pix_manual',
  amount,
  externalPaymentId,
})

const sale = (payload: Partial<SalePayload>): SalePayload => ({ requestId: 'r1', items: [], payments: [], ...payload })
const agree = (payload: SalePayload) => shop.invoke('sales:agree', payload) as Promise<SaleAgreement>
const sell = (payload: SalePayload) => shop.invoke('sales:create', payload) as Promise<SaleResult>
const stored = () => shop.db.prepare('SELECT description, quantity, unit_price, total FROM sale_items').all()

/** Everything that the shop has stored. */
const everything = () =>
  shop.db
    .prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_stat%'")
    .pluck()
    .all()
    .map(name => [name, shop.db.prepare(`SELECT * FROM ${name}`).all()])

const evening = JSON.stringify({ enabled: 1, percent: 10, start: '08:00', end: '10:00', days: [5] })

/** What can happen between the code on the screen and the money in the account. */
test.each([
  ['the price was changed', 'UPDATE products SET price = 99'],
  ['the product was archived', 'UPDATE products SET active = 0'],
  ['the product was deleted', "UPDATE products SET deleted_at = 'x', active = 0"],
  ['the size was removed', 'DELETE FROM product_variants'],
  ['the promotion ended at midnight', "UPDATE products SET promotion_end = '2026-07-30'"],
  ['the method was switched off', 'UPDATE payment_methods SET active = 0'],
  ['the shop stopped selling below zero', "UPDATE settings SET value = '0' WHERE key = 'stock_allow_negative_sale'"],
  ['the hour became a dear one', `INSERT OR REPLACE INTO settings VALUES ('pos_time_pricing533', '${evening}')`],
])('a paid sale is stored as agreed although %s', async (_, change) => {
  shop = await openTill()
  const bread = stockProduct({ name: 'Pão', promotion_enabled: 1, promotion_price: 8, promotion_end: '2026-07-31' })
  const shirt = stockProduct({ name: 'Camisa', price: 0 })
  const blue = stockVariant({ product_id: shirt, name: 'Azul', price: 60 })
  const items = [
    { id: bread, price: 8, quantity: 101 },
    { id: shirt, price: 60, quantity: 1, variant_id: blue },
  ]
  // The company's own key is made at its first use.
  companySecret()
  const before = everything()
  const { seal, ...agreement } = await agree(sale({ items, payments: [pix(868)] }))
  expect(agreement).toEqual({ requestId: 'r1', total: 868, balance: 868 })
  expect(everything()).toEqual(before)

  shop.db.exec(change)
  const paid = sale({ items, payments: [pix(868, 'e2e-1')], agreement: seal })
  expect((await sell(paid)).total).toBe(868)
  expect(stored()).toEqual([
    { description: 'Pão', quantity: 101, unit_price: 8, total: 808 },
    { description: 'Camisa • Azul', quantity: 1, unit_price: 60, total: 60 },
  ])
  expect(shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(bread)).toBe(-1)
  expect(await sell(paid)).toMatchObject({
    idempotentReplay: true,
    soldLines: [
      { productId: bread, variantId: null, name: 'Pão', quantity: 101, total: 808 },
      { productId: shirt, variantId: blue, name: 'Camisa • Azul', quantity: 1, total: 60 },
    ],
  })
  await expect(agree(sale({ items, payments: [pix(868)] }))).rejects.toThrow('já está gravada')
})

test.each([
  ['another sale', (seal: string) => sale({ requestId: 'r2', agreement: seal })],
  ['an altered one', (seal: string) => sale({ agreement: `${seal.slice(0, -3)}AAA` })],
  ['none at all', () => sale({ agreement: 'x' })],
  [
    'another company',
    (seal: string) => {
      setSetting('tenant_id', 'other')
      return sale({ agreement: seal })
    },
  ],
])('an agreement is worth nothing for %s', async (_, use) => {
  shop = await openTill()
  const goods = { items: [{ id: stockProduct({}), quantity: 1 }], payments: [pix(10, 'e')] }
  const { seal } = await agree(sale(goods))
  await expect(sell({ ...use(seal), ...goods })).rejects.toThrow('O valor combinado para esta venda')
  expect(stored()).toEqual([])
})

test('what the sale would refuse is refused before anybody pays, with the missing amount as figures', async () => {
  shop = await openTill()
  const items = [{ id: stockProduct({}), quantity: 1 }]
  const refusals: [Partial<SalePayload>, string][] = [
    [{ items: [{ ...items[0], price: 1 }], payments: [pix(1)] }, 'O preço de Produto mudou'],
    [{ items, payments: [pix(10.03)] }, 'Os pagamentos passam do total em'],
    [{ items, payments: [pix(10)], petshopContext: { items: [{ petId: 9 }] } }, 'O pet vinculado ao item Produto'],
    [{ items, payments: [{ methodCode: 'customer_credit', amount: 10 }] }, 'Autorize novamente o crédito'],
    [{ items, payments: [pix(10)], requestId: '' }, 'identificação'],
  ]
  for (const [payload, message] of refusals) await expect(agree(sale(payload))).rejects.toThrow(message)
  expect(await agree(sale({ items, payments: [pix(8)], checkoutDiagnostics: true }))).toMatchObject({
    checkoutFailure: { code: 'PAYMENT_BALANCE_REMAINING', details: { remaining: 2 } },
  })
})

test('one confirmed charge pays one sale', async () => {
  shop = await openTill()
  const goods = { items: [{ id: stockProduct({}), quantity: 1 }], payments: [pix(10, 'e2e-1')] }
  const { number } = await sell(sale(goods))
  await expect(sell(sale({ ...goods, requestId: 'r2' }))).rejects.toThrow(`já pagou a venda ${number}`)
  await expect(agree(sale({ ...goods, requestId: 'r2' }))).rejects.toThrow(`já pagou a venda ${number}`)
  expect((await sell(sale(goods))).number).toBe(number)
})

test('an authorized discount and store credit need no second word, and the discount goes to one sale', async () => {
  shop = await openTill()
  const items = [{ id: stockProduct({ price: 100 }), quantity: 1 }]
  const { token } = await shop.invoke('sales:authorize-discount', { pin: ritaPin, amount: 20 })
  const payload = sale({
    items,
    discount: 20,
    manualDiscount: 20,
    discountAuthorizationToken: token,
    payments: [pix(30), { methodCode: 'credit_store', amount: 50 }],
    saveCustomer: true,
    customerName: 'Ana',
    creditTerms: { adminPin: ritaPin, installments: 2 },
  })
  const { seal } = await agree(payload)
  await expect(sell({ ...payload, requestId: 'r2' })).rejects.toThrow('já foi utilizada ou expirou')

  // The next day, by somebody else, and without the PIN that nobody keeps.
  shop.clock.advance(26 * 3_600_000)
  state.currentOperator = { ...state.currentOperator!, permissions: [] }
  const payments = [pix(30, 'e'), payload.payments[1]!]
  const paid = await sell({ ...payload, payments, creditTerms: { installments: 2 }, agreement: seal })
  expect(paid).toMatchObject({ total: 80, discount: 20, status: 'credit_receivable' })
  expect(shop.db.prepare('SELECT amount, due_date FROM credit_installments').all()).toEqual([
    { amount: 25, due_date: '2026-08-30' },
    { amount: 25, due_date: '2026-09-29' },
  ])
})

test('a sale paid in parts keeps its price when the rest is paid in another way', async () => {
  shop = await openTill()
  shop.db.exec("UPDATE payment_methods SET discount_percent = 10 WHERE code = 'pix_manual'")
  const items = [{ id: stockProduct({ price: 100 }), quantity: 1 }]
  const discounted = await agree(sale({ items, discount: 10, payments: [pix(90)] }))
  expect(discounted.total).toBe(90)
  shop.db.exec('UPDATE products SET price = 150')
  // The discount belonged to PIX, the price to the sale.
  const { seal: agreement } = discounted
  await expect(sell(sale({ items, discount: 10, payments: [cash(90)], agreement }))).rejects.toThrow(
    'Pagamento incompleto',
  )
  const payments = [pix(40, 'e'), { methodCode: 'debit_manual', amount: 60 }]
  const renewed = await agree(sale({ items, payments, agreement }))
  expect(renewed.total).toBe(100)
  expect((await sell(sale({ items, payments, agreement: renewed.seal }))).total).toBe(100)
})

test('an agreed price holds for days; for longer only where its money came in outside', async () => {
  shop = await openTill()
  const items = [{ id: stockProduct({}), price: 10, quantity: 1 }]
  const { seal } = await agree(sale({ items, payments: [pix(10)] }))
  shop.db.exec('UPDATE products SET price = 15')
  shop.clock.advance(5 * 86_400_000)
  const { seal: renewed } = await agree(sale({ items, payments: [pix(10)], agreement: seal }))
  shop.clock.advance(5 * 86_400_000)
  for (const agreement of [seal, renewed]) {
    const late = sale({ items, payments: [cash(10)], agreement })
    await expect(sell(late)).rejects.toThrow('O preço de Produto mudou')
    await expect(agree({ ...late, payments: [pix(10)] })).rejects.toThrow('O preço de Produto mudou')
  }
  expect((await sell(sale({ items, payments: [pix(10, 'e2e')], agreement: renewed }))).total).toBe(10)
})

test('goods that came into the cart after the charge are not swallowed', async () => {
  shop = await openTill()
  const items = [{ id: stockProduct({}), quantity: 1 }]
  const { seal: agreement } = await agree(sale({ items, payments: [pix(10)] }))
  const payments = [pix(10, 'e')]
  const more = [...items, { id: stockProduct({}), quantity: 1 }]
  await expect(sell(sale({ items: more, payments, agreement }))).rejects.toThrow('não estão pagos')
  expect((await sell(sale({ items, payments, agreement }))).total).toBe(10)
})

test('what a table orders while its payment is on the way stays on the table', async () => {
  shop = await openTill()
  const { db } = shop
  const order = (name: string, price: number) =>
    db
      .prepare(
        `INSERT INTO restaurant_table_items (table_id, product_id, item_name, quantity, unit_price, total, created_at, updated_at)
         VALUES (7, ?, ?, 1, ?, ?, '', '')`,
      )
      .run(stockProduct({ name }), name, price, price)
  const payAhead = (amount: number) =>
    db
      .prepare("INSERT INTO table_partial_payments (table_id, amount, created_at, updated_at) VALUES (7, ?, '', '')")
      .run(amount)
  db.exec(
    "INSERT INTO restaurant_tables (id, name, status, created_at, updated_at) VALUES (7, 'Mesa 7', 'occupied', '', '')",
  )
  order('Prato', 30)
  payAhead(12)
  const table = sale({ tableId: 7, payments: [pix(18)] })
  const { seal, ...agreement } = await agree(table)
  expect(agreement).toMatchObject({ total: 30, balance: 18 })

  order('Café', 6)
  payAhead(2)
  expect((await sell({ ...table, payments: [pix(18, 'e')], agreement: seal })).total).toBe(30)
  expect(db.prepare('SELECT item_name, status FROM restaurant_table_items').raw().all()).toEqual([
    ['Prato', 'completed'],
    ['Café', 'open'],
  ])
  expect(db.prepare('SELECT status, total FROM restaurant_tables').get()).toEqual({ status: 'occupied', total: 6 })
  const partials = db.prepare('SELECT amount FROM table_partial_payments WHERE final_sale_id IS NULL').pluck()
  expect(partials.all()).toEqual([2])
})
