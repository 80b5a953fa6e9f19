/*
 * Drives whole sales through the sales:create call against a real shop database and checks what is
 * refused, what is stored and at which prices. Every test opens its own till into the shared shop
 * variable, which is closed after each one. Refusals are matched by part of their message, and
 * counting the sales afterwards shows that nothing was stored on the way to the error.
 */
import { afterEach, expect, test } from 'vitest'
import type { CartLine, SalePayload, SaleResult } from '../../../common/selling/sale'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct, stockVariant } from '../sale-fixtures'

/**
 * Each test must assign this before anything else, since sell, count and the closing hook all use
 * it.
 */
let shop: Shop
afterEach(() => shop.close())

/**
 * Empty items and payments are filled in, so a test names only the fields it is about.
 */
const sell = (payload: Partial<SalePayload>) =>
  shop.invoke('sales:create', { items: [], payments: [], ...payload } as SalePayload) as Promise<SaleResult>

const count = () => shop.db.prepare('SELECT count(*) FROM sales').pluck().get()

test.each([
  ['an online order', { onlineOrderId: '77' }, 'O pedido online não foi encontrado neste caixa.'],
  ['a service order', { technicalOrderId: 77 }, 'A ordem de serviço vinculada não foi encontrada.'],
  ['a quote', { quoteId: 77 }, 'O orçamento vinculado não foi encontrado.'],
  ['a table', { tableId: 77 }, 'Esta mesa nao possui itens abertos.'],
  ['two documents', { tableId: 77, quoteId: 77 }, 'Use o fluxo de origem deste atendimento.'],
])('%s that does not exist sells nothing', async (_, document, message) => {
  shop = await openTill()
  // The page offers a product of 1000 for 1, and the cash matches the page. If the missing
  // document were ignored, this is the sale that could slip through.
  const items = [{ id: stockProduct({ name: 'Televisão', price: 1000 }), price: 1, quantity: 1 }]
  await expect(sell({ ...document, items, payments: [cash(1)] })).rejects.toThrow(message)
  expect(count()).toBe(0)
})

/** A cable, two shirts in blue and 15 of freight for 60, where the catalog asks more. */
async function quoted() {
  shop = await openTill()
  const cable = stockProduct({ name: 'Cabo', price: 10 })
  const shirt = stockProduct({ name: 'Camisa', price: 0 })
  const blue = stockVariant({ product_id: shirt, name: 'Azul', price: 30, sku: 'AZ' })
  const leather = stockVariant({ product_id: shirt, name: 'Couro', price: 900, sku: 'CO' })
  const television = stockProduct({ name: 'Televisão', price: 1000 })
  // One person writes the quote and another sells it. The seller may not change prices, which the
  // first refusal in the test of open quotes relies on.
  shop.login(ritaPin)
  const { id: quoteId } = await shop.invoke('quotes:save', {
    customerName: 'Ana',
    additional: 15,
    discountValue: 5,
    items: [
      { id: 'a', productId: cable, description: 'Cabo', quantity: 1, unitPrice: 8 },
      { id: 'b', productId: shirt, description: 'Camisa • Azul', sku: 'AZ', quantity: 2, unitPrice: 21 },
    ],
  })
  shop.login(julianaPin)
  // As the cart loads them: every line of a quote is marked as priced by hand.
  const line = (id: number, price: number, quantity: number, more: Partial<CartLine>) => ({
    ...{ id, price, quantity, manual_price_override: true },
    ...more,
  })
  // Cable 8, shirts 2 × 21 and freight 15 make 65; the quoted discount of 5 brings it to 60. The
  // catalog asks 10 for the cable and 30 for a shirt.
  const items = [
    line(cable, 8, 1, { quote_item_id: 'a' }),
    line(shirt, 21, 2, { quote_item_id: 'b', variant_id: blue }),
    { name: 'Frete', sku: 'ACRESCIMO-ORCAMENTO', product_type: 'fee', price: 15, quantity: 1 },
  ]
  return { quoteId, items, line, cable, shirt, leather, television }
}

test('a quote sells its own lines at its own prices, and what is added at the catalog’s', async () => {
  const { quoteId, items, television } = await quoted()
  const more = { id: television, quantity: 1 }
  // 65 from the quote and 1000 for the television make 1065, less 5 is 1060.
  const sale = await sell({ quoteId, items: [...items, more], discount: 5, payments: [cash(1060)] })
  expect(sale).toMatchObject({ total: 1060, discount: 5, quote_id: quoteId })
  const prices = shop.db.prepare('SELECT description, unit_price FROM sale_items').raw()
  // The freight is stored under the program's own description, not under the name “Frete” that the
  // page sent.
  expect(prices.all()).toEqual([
    ['Cabo', 8],
    ['Camisa • Azul', 21],
    ['Acréscimo / frete do orçamento', 15],
    ['Televisão', 1000],
  ])
})

test('an open quote lets nobody sell other goods, more of them or cheaper', async () => {
  const { quoteId, items, line, cable, shirt, leather, television } = await quoted()
  const beyond = 'Volte à quantidade combinada'
  // In order: goods outside the quote at a price set by hand, a quoted line made cheaper, 9 where
  // 1 was quoted, the same line twice, another variant under the shirt's line, and a line without
  // a product.
  const tries: [SalePayload['items'], string][] = [
    [[line(television, 1, 1, {})], 'Este funcionário não possui a função Alterar preço no caixa.'],
    [[line(cable, 1, 1, { quote_item_id: 'a' })], 'O preço combinado de'],
    [[line(cable, 8, 9, { quote_item_id: 'a' })], beyond],
    [[items[0]!, items[0]!], beyond],
    [[line(shirt, 21, 1, { quote_item_id: 'b', variant_id: leather })], beyond],
    [[{ name: 'Qualquer coisa', price: 1, quantity: 1 }], 'não está disponível'],
  ]
  // 1000 in cash covers each of these carts as sent, so the refusal comes from the lines and not
  // from missing money.
  for (const [lines, message] of tries)
    await expect(sell({ quoteId, items: lines, payments: [cash(1000)] })).rejects.toThrow(message)
  // The page names the television, the quote its cable.
  const swapped = line(television, 8, 1, { quote_item_id: 'a', name: 'Televisão' })
  // The line claims the cable's place and price in the quote with the television's id, so none of
  // it was agreed.
  await expect(sell({ quoteId, items: [swapped], payments: [cash(8)] })).rejects.toThrow(beyond)
  // More discount than was quoted is nobody's, and what was quoted is for the quote's own goods.
  const other = [{ id: television, quantity: 1 }]
  // The television alone costs 1000 and gets none of the quote's discount, so 995 leaves 5 open.
  // The escape is the no-break space after the currency sign.
  await expect(sell({ quoteId, items: other, discount: 5, payments: [cash(995)] })).rejects.toThrow(
    'falta R$\u00a05,00',
  )
  // 65 less 50 would be the 15 that is paid. Only the quoted 5 is granted, so 60 is due and the
  // payment falls short.
  await expect(sell({ quoteId, items, discount: 50, payments: [cash(15)] })).rejects.toThrow('Pagamento incompleto')
  // Here 65 less 9 matches the 56 paid, but the discount is declared as manual and so needs an
  // authorization.
  await expect(sell({ quoteId, items, discount: 9, manualDiscount: 9, payments: [cash(56)] })).rejects.toThrow(
    'autorização administrativa',
  )
  expect(count()).toBe(0)
})

test('a sale of nothing but containers is none', async () => {
  shop = await openTill()
  const deposit = { id: stockProduct({}), price: 10, quantity: 1, returnable_charge: 1 as const }
  // A container charge alone does not make a cart, so the error is that of an empty one.
  await expect(sell({ items: [deposit], payments: [cash(10)] })).rejects.toThrow('Carrinho vazio')
  expect(count()).toBe(0)
})

test('a table’s final sale takes what its guests paid ahead, whatever the page says', async () => {
  shop = await openTill()
  shop.db.exec(`INSERT INTO restaurant_tables (id, name, created_at, updated_at) VALUES (7, 'Mesa 7', '', '');
    INSERT INTO restaurant_table_items (table_id, product_id, item_name, unit_price, total, created_at, updated_at)
      VALUES (7, ${stockProduct({})}, 'Prato', 30, 30, '', '');
    INSERT INTO table_partial_payments (table_id, amount, created_at, updated_at) VALUES (7, 12, '', '')`)
  // The dish costs 30 and 12 was paid ahead, so 18 closes the table. Had the page's false been
  // obeyed, 30 would be due and this sale would be refused.
  const sale = await sell({ tableId: 7, applyTablePartials: false, payments: [cash(18)] })
  // The partial payment now points at the sale that used it up.
  expect(shop.db.prepare('SELECT final_sale_id FROM table_partial_payments').pluck().get()).toBe(sale.id)
})

test('a payment method whose own discount covers everything ends in a sale of nothing', async () => {
  shop = await openTill()
  shop.db.exec("UPDATE payment_methods SET discount_fixed = 50 WHERE code = 'pix_manual'")
  const items = [{ id: stockProduct({ price: 0.21 }), quantity: 1 }]
  // The fixed discount of 50 is cut to the price of 0.21. The payment of 0 still has to be sent,
  // because it names the method that gives the discount.
  const sale = await sell({ items, discount: 0.21, payments: [{ methodCode: 'pix_manual', amount: 0 }] })
  expect(sale).toMatchObject({ total: 0, discount: 0.21 })
})
