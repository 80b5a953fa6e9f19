/*
 * Exercises the editing of a finished sale's goods through the same channels the screen calls,
 * against a real database. Most tests sell something, sometimes bend the stored rows with SQL,
 * edit the sale and then compare stock, drawer, debt, profit and quote with worked figures. Two
 * tests call the payment spreading directly instead. The shop is opened anew for each test, and
 * the SQL that names sale 1 or debt 1 relies on that.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { sharedPayments } from '../../../common/selling/edited-payments'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import type { SaleRow } from '../../sale/store/store-sale'
import { books, drawer, onCredit, sell, storedSale } from './correction-fixtures'

let shop: Shop
beforeEach(async () => {
  // Selling below zero stock is forbidden here, which the refusal for an overdrawn shelf needs,
  // and the 6 % tax rate feeds the expected tax and profit figures.
  shop = await openTill({ settings: { stock_allow_negative_sale: '0', default_tax_rate: '6' } })
})
afterEach(() => shop.close())

type Line = { productId?: number; quantity?: unknown; unitPrice?: unknown }
/**
 * The extra fields are spread last, so a test can replace the PIN or add overrides for discount
 * and surcharge.
 */
const edit = (saleId: number, items: Line[], more: object = {}) =>
  shop.invoke('sales:update-items', { saleId, items, pin: ritaPin, reason: 'Quantidade errada', ...more })
const stockOf = (id: number) => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(id)
/**
 * Ordered by id, so the rows come in the order in which the edit stored its lines.
 */
const items = (saleId: number) =>
  shop.db.prepare('SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id').all(saleId) as Record<string, number>[]

test('the sale is as if the new goods had been sold: stock, money, profit, customer and quote', async () => {
  const coffee = stockProduct({ name: 'Café', price: 10, stock: 3 })
  const sugar = stockProduct({ name: 'Açúcar', price: 5, stock: 10, promotion_enabled: 1, promotion_price: 4 })
  const sale = await sell(shop, [{ id: coffee, quantity: 3 }], {
    payments: [cash(33, 50)],
    surchargeMode: 'percent',
    surchargeValue: 10,
    saveCustomer: true,
    customerName: 'Ana',
  })
  // The sync mark and the public address are planted so that the test can see the edit clear both
  // of them.
  shop.db.exec(`UPDATE sales SET synced_at = 'x';
    INSERT INTO service_quotes (quote_number, customer_name, public_token, status, sale_id, cloud_public_url, created_at, updated_at)
      VALUES ('ORC-1', 'Ana', 't', 'paid', ${sale.id}, 'https://x', '', '')`)

  // All three came back before two of them are sold again.
  const shown = await edit(sale.id, [
    { productId: coffee, quantity: 2, unitPrice: 10 },
    { productId: sugar, quantity: 1, unitPrice: 0 },
  ])
  // Two coffees make 20 and the sugar 4 at its promotion price; the sale's own 10 % then lifts the
  // lines to 22 and 4.40.
  expect(shown.items).toMatchObject([
    { description: 'Café', quantity: 2, total: 22 },
    { description: 'Açúcar', quantity: 1, total: 4.4, promotion_discount: 1 },
  ])
  // Coffee started at 3 and ends at 1, so the three that were sold came back before two left
  // again.
  expect([stockOf(coffee), stockOf(sugar), drawer()]).toEqual([1, 9, 26.4])
  // The goods cost 4 apiece, 12 in all, so 26.40 less 12 and less 1.58 tax leaves 12.82.
  expect(storedSale(shop, sale.id)).toMatchObject({
    subtotal: 26.4,
    surcharge_amount: 2.4,
    total: 26.4,
    // 6 % of each line, as at the sale.
    tax_total: 1.58,
    net_profit: 12.82,
    synced_at: null,
  })
  // The customer still handed over 50, so the change grows from 17 to 23.60.
  expect(shop.db.prepare('SELECT received_amount, change_amount FROM sale_payments').get()).toEqual({
    received_amount: 50,
    change_amount: 23.6,
  })
  expect(shop.db.prepare('SELECT total_spent FROM customers').pluck().get()).toBe(26.4)
  const quote = shop.db.prepare('SELECT * FROM service_quotes').get() as Record<string, string>
  // The quote keeps goods and surcharge apart, 24 and 2.40, while the sale's subtotal already
  // holds both.
  expect(quote).toMatchObject({ subtotal: 24, additional: 2.4, total: 26.4, status: 'paid', cloud_public_url: '' })
  expect(JSON.parse(quote.items_json!)).toMatchObject([
    { productId: coffee, quantity: 2, unitPrice: 10 },
    { productId: sugar, quantity: 1, unitPrice: 4, listPrice: 5 },
  ])
})

test('a promotion that is over gives nobody its price any more', async () => {
  const coffee = stockProduct({ name: 'Café', price: 10 })
  const over = { promotion_enabled: 1, promotion_price: 2, promotion_end: '2020-01-31' }
  const sugar = stockProduct({ name: 'Açúcar', price: 5, ...over })
  const sale = await sell(shop, [{ id: coffee, quantity: 1 }], { payments: [cash(10)] })
  // A price of 0 asks for today's, and as the promotion ended in 2020 that is the regular 5.
  const shown = await edit(sale.id, [{ productId: sugar, quantity: 1, unitPrice: 0 }])
  expect(shown.items).toMatchObject([{ description: 'Açúcar', total: 5 }])
})

test('a fixed surcharge is spread over the lines to the cent, and the discount ends at what there is', async () => {
  const [a, b, c] = ['A', 'B', 'C'].map(name => stockProduct({ name, price: 10 })) as [number, number, number]
  const sale = await sell(shop, [{ id: a, quantity: 5 }], {
    payments: [cash(51)],
    surchargeMode: 'fixed',
    surchargeValue: 1,
  })
  await edit(
    sale.id,
    [a, b, c].map(productId => ({ productId, quantity: 1, unitPrice: 10 })),
  )
  // The surcharge of 1 over three equal lines gives 0.33 each, and the last line takes the cent
  // left over, so the lines still add up to 31.
  expect(items(sale.id).map(item => item.total)).toEqual([10.33, 10.33, 10.34])
  // Set behind the program's back to exceed what the next edit can carry: 10 of goods and 1 of
  // surcharge stop the discount at 11 and the total at 0.
  shop.db.exec('UPDATE sales SET discount = 40')
  await edit(sale.id, [{ productId: a, quantity: 1, unitPrice: 10 }])
  expect(storedSale(shop, sale.id)).toMatchObject({ surcharge_amount: 1, discount: 11, total: 0 })
})

test('combos and lots: an edit after an edit gives back what the last one took', async () => {
  const flour = stockProduct({ name: 'Farinha', stock: 10 })
  const cake = stockProduct({
    name: 'Bolo',
    price: 30,
    stock: 5,
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify([{ componentProductId: flour, quantity: 2, unit: 'UN' }]),
  })
  // Just 6 of the 10 units lie in a lot, so selling 6 empties the lot while the product keeps 4.
  const milk = stockProduct({ name: 'Leite', stock: 10, lot_control: 1 })
  shop.db
    .prepare(
      "INSERT INTO product_batches (product_id, available_quantity, created_at, updated_at) VALUES (?, 6, '', '')",
    )
    .run(milk)
  const before = books(shop)
  const sale = await sell(
    shop,
    [
      { id: cake, quantity: 1 },
      { id: milk, quantity: 4 },
    ],
    { payments: [cash(70)] },
  )
  // Four cakes need 8 flour, and the books hold 8 after the first sale. Giving back the first
  // cake's 2 makes 10, of which 2 remain.
  await edit(sale.id, [
    { productId: cake, quantity: 4, unitPrice: 30 },
    { productId: milk, quantity: 6, unitPrice: 10 },
  ])
  expect(books(shop)).toMatchObject({ lots: [{ available_quantity: 0, status: 'depleted' }], drawer: 180 })
  expect([stockOf(flour), stockOf(milk)]).toEqual([2, 4])
  // Dropping the cake altogether has to return all 8 flour, not just the 2 of the original sale.
  await edit(sale.id, [{ productId: milk, quantity: 1, unitPrice: 10 }])
  expect([stockOf(flour), stockOf(milk)]).toEqual([10, 9])

  await shop.invoke('sales:cancel', { saleId: sale.id, reason: 'Devolveu tudo', pin: ritaPin })
  // Cancelling after two edits must restore lots, stock and drawer exactly, which fails if any
  // edit left something untaken or returned it twice.
  expect(books(shop)).toEqual(before)
})

/**
 * The cast lets this handful of fields stand in for a whole payment row.
 */
const paid = (amount: number, more: object = {}) =>
  ({
    amount,
    received_amount: amount,
    status: 'approved',
    kind: 'credit_card',
    fee_percent: 0,
    fee_fixed: 0,
    ...more,
  }) as never
// Cards of 60 and 40 keep their proportion at 150, giving 90 and 60. In the last case the old
// total is 0, so there is no proportion to keep and the payment takes the full 12.
test.each([
  ['two cards keep their shares', [paid(60), paid(40)], 100, 150, [90, 60]],
  ['the last one takes the cents that are left', [paid(10), paid(10), paid(10)], 30, 10, [3.33, 3.33, 3.34]],
  ['a sale that cost nothing', [paid(0)], 0, 12, [12]],
])('payments follow the total: %s', (_, payments, before, total, shares) => {
  expect(sharedPayments(payments, before, total).map(({ amount }) => amount)).toEqual(shares)
})
test('a card’s fee is taken of the new amount', () => {
  // The fee is 2 % of 50 plus the fixed 0.50, so 1.50, which leaves 48.50 net.
  const [share] = sharedPayments([paid(100, { fee_percent: 2, fee_fixed: 0.5 })], 100, 50)
  expect(share).toMatchObject({ fee_amount: 1.5, net_amount: 48.5, received_amount: 50 })
})

/**
 * There is no condition on the row because the test's sale has a single line.
 */
const item = (fields: string) => `UPDATE sale_items SET ${fields}`
// Each case gives a name, the SQL that spoils the finished sale and the refusal expected. The
// closed box works because 12 taken from stock does not match the 2 sold.
test.each<[string, string, RegExp]>([
  ['a cancelled sale', "UPDATE sales SET status = 'cancelled'", /^Venda cancelada não pode ser editada/],
  ['one that is half taken back', "UPDATE sales SET status = 'refund_pending'", /^Somente uma venda concluída/],
  ['a receipt of a debt', "UPDATE sales SET sale_type = 'debt_payment'", /não tem produtos próprios/],
  [
    'a sale of which goods came back',
    "INSERT INTO product_returns (local_uuid, sync_uuid, return_number, sale_id, created_at, updated_at) VALUES ('a', 'a', 'D1', 1, '', '')",
    /devolver o estoque duas vezes/,
  ],
  [
    'a sale with containers out',
    `INSERT INTO customer_returnables
       (local_uuid, sync_uuid, sale_id, customer_id, source_product_id, return_product_id, created_at, updated_at)
       VALUES ('a', 'a', 1, 1, 1, 1, '', '')`,
    /controle de vasilhame/,
  ],
  [
    'a sale with a note, whatever it is called',
    "INSERT INTO fiscal_documents (sale_id, document_type, status, created_at, updated_at) VALUES (1, 'nfce', 'Emitida', '', '')",
    /nota fiscal autorizada/,
  ],
  [
    'a sale whose note may exist',
    `INSERT INTO fiscal_documents (sale_id, document_type, status, access_key, created_at, updated_at)
       VALUES (1, 'nfce', 'pending_confirmation', '${'1'.repeat(44)}', '', '')`,
    /ainda não foi confirmada/,
  ],
  ['a sale with a free line', item('product_id = NULL'), /frete, serviço ou item livre/],
  ['a sale of a size', item('variant_id = 3'), /grade de produto/],
  ['a sale of a closed box', item('stock_quantity = 12'), /embalagem fracionada/],
  ['a sale without payment', 'DELETE FROM sale_payments', /não possui forma de pagamento/],
  [
    'a sale paid with the customer’s credit',
    "UPDATE sale_payments SET method_code = 'customer_credit'",
    /crédito do cliente/,
  ],
  ['more than the shelf holds', 'UPDATE products SET stock = 1', /sem estoque suficiente/],
  ['a product that is sold loose', 'UPDATE products SET fraction_sale_enabled = 1', /venda fracionada/],
])('%s is refused, and nothing moves', async (_, prepare, refusal) => {
  const coffee = stockProduct({ name: 'Café', stock: 10 })
  // Saving Ana gives the sale a customer, to whom the case with containers refers as number 1.
  const toAna = { payments: [cash(20)], saveCustomer: true, customerName: 'Ana' }
  const sale = await sell(shop, [{ id: coffee, quantity: 2 }], toAna)
  shop.db.exec(prepare)
  // Taken after the spoiling SQL, so that the comparison at the end shows the effect of the edit
  // alone.
  const before = [books(shop), storedSale(shop, sale.id), items(sale.id)]
  // For the overdrawn shelf, the 2 sold come back to the 1 left, and 3 do not cover 4. That
  // refusal and the one for missing payments come after the stock was given back, so these cases
  // also prove the rollback.
  await expect(edit(sale.id, [{ productId: coffee, quantity: 4, unitPrice: 10 }])).rejects.toThrow(refusal)
  expect([books(shop), storedSale(shop, sale.id), items(sale.id)]).toEqual(before)
})

test('a sale on credit costs more or less: the debt takes it, and what was paid at once stays in the drawer', async () => {
  const coffee = stockProduct({ name: 'Café', stock: 10 })
  const sale = await sell(shop, [{ id: coffee, quantity: 5 }], onCredit(40, [cash(10)]))
  const to = (quantity: number) => edit(sale.id, [{ productId: coffee, quantity, unitPrice: 10 }])
  const owed = () => shop.db.prepare('SELECT amount FROM credit_installments').pluck().all()
  // Checks the same debt in all the places that store it: the customer's balance, the receivable,
  // the installments and the sale's credit payment. The 10 paid at once must never move.
  const stands = (total: number, installments: number[]) => {
    const owes = total - 10
    expect(books(shop)).toMatchObject({ drawer: 10, owed: [{ credit_balance: owes }], receivable: [{ open: owes }] })
    expect([storedSale(shop, sale.id).total, owed()]).toEqual([total, installments])
    expect(shop.db.prepare('SELECT amount FROM sale_payments WHERE sale_id = ?').pluck().all(sale.id)).toEqual([
      owes,
      10,
    ])
  }
  // From 50 to 80 the debt grows from 40 to 70, which the two installments share as 35 each.
  await to(8)
  stands(80, [35, 35])
  await to(3)
  stands(30, [10, 10])
  // A total of 9 lies below the 10 already paid, so the debt would have to fall below zero.
  await expect(edit(sale.id, [{ productId: coffee, quantity: 1, unitPrice: 9 }])).rejects.toThrow(
    'O novo total é menor que o valor já recebido.',
  )
  stands(30, [10, 10])
  expect(stockOf(coffee)).toBe(7)

  const change = { creditSaleId: 1, pin: ritaPin, reason: 'Perdoada' }
  // The sale keeps its status as a credit sale while its debt no longer counts, and that mismatch
  // is what the edit refuses.
  await shop.invoke('credit:set-status', { ...change, status: 'cancelled' })
  const refusal = 'Reative o carnê antes de alterar o total da venda'
  await expect(to(4)).rejects.toThrow(refusal)
  // The screen says so before anybody has typed anything.
  expect((await shop.invoke('sales:detail', { saleId: sale.id })).editObstacle).toContain(refusal)
})

test('what came in for a debt has paid for the right goods', async () => {
  const pan = stockProduct({ name: 'Panela', price: 100, cost: 50 })
  const sale = await sell(shop, [{ id: stockProduct({ name: 'Café' }), quantity: 5 }], onCredit(40, [cash(10)]))
  const receipt = () => shop.db.prepare<[number], SaleRow>('SELECT * FROM sales WHERE parent_sale_id = ?').get(sale.id)!
  // The 10 paid down is a fifth of the sale of 50, so the receipt carries a fifth of the goods'
  // cost of 20, and 10 less 4 less 0.60 leaves 5.40.
  expect(receipt()).toMatchObject({ total: 10, product_cost_total: 4, tax_total: 0.6, net_profit: 5.4 })
  // No price is sent, so the pan comes at today's 100. The receipt's 10 then stands for a tenth of
  // it, with 5 of its cost of 50.
  await edit(sale.id, [{ productId: pan, quantity: 1 }])
  expect(receipt()).toMatchObject({ total: 10, product_cost_total: 5, tax_total: 0.6, net_profit: 4.4 })
  expect(items(receipt().id)).toMatchObject([{ description: 'Panela', quantity: 0.1, total: 10 }])
})

test('goods in sizes, no longer sold or that nobody can mean are refused in a sentence', async () => {
  const coffee = stockProduct({ name: 'Café' })
  const old = stockProduct({ name: 'Chá', active: 0 })
  const shirt = stockProduct({ name: 'Camisa' })
  stockVariant({ product_id: shirt, name: 'M' })
  const sale = await sell(shop, [{ id: coffee, quantity: 1 }], { payments: [cash(10)] })
  await expect(edit(sale.id, [{ productId: shirt, quantity: 1 }])).rejects.toThrow('Camisa tem variações ou é um kit')
  // The tea is refused because this sale never had it; a product already in the sale may stay even
  // when inactive.
  await expect(edit(sale.id, [{ productId: old, quantity: 1 }])).rejects.toThrow('não encontrado ou inativo')
  await expect(edit(sale.id, [{ productId: coffee, quantity: -1 }])).rejects.toThrow('não podem ser negativos')
  await expect(edit(sale.id, [{ productId: coffee, quantity: 0 }])).rejects.toThrow('ao menos um produto')
  await expect(edit(0, [])).rejects.toThrow('Venda inválida.')
  // The goods are empty here as well, yet the answer is about the permission, because the PIN is
  // checked before the goods are read.
  await expect(edit(sale.id, [], { pin: '5678' })).rejects.toThrow('não possui a permissão “Cancelar venda”')
})

test('a quote’s freight line becomes the sale’s surcharge when the quote is edited, and no more than the goods', async () => {
  const coffee = stockProduct({ name: 'Café' })
  const sale = await sell(shop, [{ id: coffee, quantity: 3 }], { payments: [cash(30)] })
  // Builds the sale as a quote with freight leaves it: a line without a product, named as the
  // freight line, with sale and payment raised to 35.
  shop.db.exec(`INSERT INTO sale_items (sale_id, description, quantity, unit_price, cost, total)
      VALUES (${sale.id}, 'Acréscimo / frete do orçamento', 1, 5, 0, 5);
    UPDATE sales SET subtotal = 35, total = 35; UPDATE sale_payments SET amount = 35`)
  const lines = [{ productId: coffee, quantity: 3, unitPrice: 10 }]
  // Without a surcharge override the freight line counts as a free item and blocks the edit.
  await expect(edit(sale.id, lines)).rejects.toThrow('frete, serviço ou item livre')
  // The goods come to 30, so a surcharge of 31 is refused rather than quietly cut down.
  await expect(edit(sale.id, lines, { additionalOverride: 31 })).rejects.toThrow(
    'não pode passar do valor dos produtos',
  )
  await edit(sale.id, lines, { additionalOverride: 8, discountOverride: 3 })
  expect(storedSale(shop, sale.id)).toMatchObject({
    surcharge_mode: 'fixed',
    surcharge_amount: 8,
    discount: 3,
    total: 35,
  })
  // The freight line is gone and its successor sits in the goods: 30 plus 8 makes 38, and the
  // discount of 3 comes off the sale's total, not off the line.
  expect(items(sale.id)).toMatchObject([{ quantity: 3, total: 38 }])
})
