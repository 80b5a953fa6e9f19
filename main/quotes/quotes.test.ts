/*
 * Runs quotes through the shop's own operations, from saving to the sale, and checks both the
 * answers and the rows left in the database. Each test opens a till of its own into one shared
 * variable, which the helpers read and the hook closes afterwards. Saves run as whoever is logged
 * in, so what needs the owner's rights goes through ownerSaves, which hands the till back to
 * Juliana.
 */
import { afterEach, expect, test } from 'vitest'
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import { julianaPin, ritaPin, type Shop } from '../../tests/shop'
import { cash, openTill, stockProduct, stockVariant } from '../sale/sale-fixtures'

/**
 * Set this first in a test: the helpers and the closing hook use it.
 */
let shop: Shop
afterEach(() => shop.close())

/** By the owner, who may grant prices and discounts; then Juliana is at the till again. */
async function ownerSaves(quote: object) {
  // The second login comes after the save, so a refused save would leave the owner at the till.
  // Use this for quotes that are expected to be stored.
  shop.login(ritaPin)
  const saved = await shop.invoke('quotes:save', quote as { id?: number })
  shop.login(julianaPin)
  return saved
}

/**
 * Adds up to 2 × 40 + 20 = 100, less 5 and plus 15 makes 110. The line with a blank description is
 * there to be dropped, or its 9 × 99 would show in the total.
 */
const proposal = (id: number) => ({
  customerName: 'Ana',
  discountType: 'fixed',
  discountValue: 5,
  additional: 15,
  items: [
    { id: 'checkout-1', productId: id, description: 'Chapa', quantity: 2, unitPrice: 40, listPrice: 50 },
    { description: 'Corte sob medida', quantity: 1, unitPrice: 20 },
    { description: '  ', quantity: 9, unitPrice: 99 },
  ],
})

/**
 * Reads the raw row, past quoteRecord, so items_json is still text here.
 */
const stored = (id: number) =>
  shop.db.prepare('SELECT * FROM service_quotes WHERE id = ?').get(id) as Record<string, unknown>

test('a quote is saved, changed under its number, handed to the till and becomes one sale', async () => {
  shop = await openTill()
  const id = stockProduct({ name: 'Chapa', price: 50 })
  const saved = await ownerSaves(proposal(id))
  // The array must match in length too, which proves that the blank line is gone. No validity was
  // given, and the quote gets fifteen days from the date in its number.
  expect(saved).toMatchObject({
    created: true,
    quote_number: 'ORC-20260731-0001',
    status: 'draft',
    subtotal: 100,
    total: 110,
    valid_until: '2026-08-15',
    seller_name: 'Dona Rita',
    items: [
      { productId: id, lineTotal: 80 },
      { productId: null, unit: 'UN' },
    ],
  })
  // Juliana may save the owner's prices again because nothing about them changes; the id makes
  // this a change instead of a second quote.
  const again = await shop.invoke('quotes:save', { ...proposal(id), id: saved.id, status: 'awaiting_approval' })
  expect(again).toMatchObject({ id: saved.id, created: false, events: [{ type: 'created' }, { type: 'status' }] })

  const { quote, products } = await shop.invoke('quotes:checkout', { id: saved.id })
  expect([quote.status, products.map(product => product.name)]).toEqual(['pending_payment', ['Chapa']])

  // At the till the free line went and one sheet was left out; the freight is a line of its own there.
  const sale = {
    quoteId: saved.id,
    items: [
      { id, name: 'Chapa', price: 40, quantity: 1, quote_item_id: 'checkout-1' },
      {
        name: 'Acréscimo / frete do orçamento',
        sku: 'ACRESCIMO-ORCAMENTO',
        product_type: 'fee',
        price: 15,
        quantity: 1,
      },
    ],
    discount: 5,
    payments: [cash(53)],
  } as unknown as SalePayload
  // The cart asks for 5 off, but the quote's discount is shared out: 5 × 40 / 100 = 2, hence 40 +
  // 15 − 2 = 53.
  const sold = (await shop.invoke('sales:create', sale)) as SaleResult
  // Of the discount on 100 the 40 that were sold take their part.
  expect(sold).toMatchObject({ total: 53, quote_id: saved.id })
  // The quote now tells what was sold instead of what was offered: subtotal 40 and discount 2, no
  // longer 100 and 5.
  const row = stored(saved.id)
  expect(row).toMatchObject({ status: 'paid', sale_id: sold.id, additional: 15, discount: 2, total: 53, subtotal: 40 })
  expect(JSON.parse(String(row.items_json))).toMatchObject([{ id: 'checkout-1', productId: id, quantity: 1 }])

  // Selling the same quote twice is refused, while asking to check it out again answers with the
  // sale that exists. The count below proves that no second sale slipped in.
  await expect(shop.invoke('sales:create', sale)).rejects.toThrow('já foi registrado como venda')
  expect(await shop.invoke('quotes:checkout', { id: saved.id })).toMatchObject({
    alreadyConverted: true,
    saleId: sold.id,
  })
  expect(shop.db.prepare('SELECT COUNT(*) FROM sales').pluck().get()).toBe(1)
})

// The first column only completes the test's name. The change replaces whole fields of the
// proposal, so an items list given here takes the place of all three lines.
test.each([
  ['nobody', { customerName: ' ' }, 'Informe ou selecione o cliente.'],
  ['nothing', { items: [{ quantity: 1 }] }, 'Adicione ao menos um produto ou serviço.'],
  ['a payment that nobody made', { status: 'paid' }, 'Use Aprovar e cobrar'],
  ['a number that is none', { id: 99 }, 'Orçamento não encontrado.'],
  ['readers with much time', { notes: 'x'.repeat(1_000_000) }, 'Resuma o texto.'],
])('refuses a quote for %s', async (_, change, message) => {
  shop = await openTill()
  await expect(shop.invoke('quotes:save', { ...proposal(0), ...change })).rejects.toThrow(message)
  expect(shop.db.prepare('SELECT COUNT(*) FROM service_quotes').pluck().get()).toBe(0)
})

test('a quote that is over is not charged; the list finds quotes and sums them', async () => {
  shop = await openTill()
  const { id } = await ownerSaves({ ...proposal(0), customerName: 'João', status: 'expired' })
  await ownerSaves(proposal(0))
  await expect(shop.invoke('quotes:checkout', { id })).rejects.toThrow('cancelado, recusado ou expirou')
  // Both quotes are worth 110, yet the value is 110: the expired one counts in the total but
  // neither as open nor in the sum.
  expect(await shop.invoke('quotes:list', { page: 1 })).toMatchObject({ total: 2, summary: { open: 1, value: 110 } })
  // Without a page the answer is a bare list, with one it is an object holding rows and totals.
  // The search finds "João" without its accent.
  expect(await shop.invoke('quotes:list', { search: 'joao' } as never)).toMatchObject([{ id }])
  expect(await shop.invoke('quotes:list', { search: 'joao', page: 1 })).toMatchObject({ total: 1, rows: [{ id }] })
})

test('a quote grants no more than its writer may at the till, but keeps what was granted', async () => {
  shop = await openTill()
  const television = stockProduct({ name: 'Televisão', price: 1000, barcode: '789' })
  const shirt = stockProduct({ name: 'Camisa', price: 0 })
  stockVariant({ product_id: shirt, name: 'Azul', price: 30, sku: 'AZ' })
  const line = { id: 'a', productId: television, description: 'Televisão', quantity: 1, unitPrice: 1000 }
  const quote = (change: object, more: object = {}) => ({
    customerName: 'Ana',
    items: [{ ...line, ...change }],
    ...more,
  })
  const save = (asked: object) => shop.invoke('quotes:save', asked as { id?: number })

  const price = 'Para orçar por menos'
  const discount = 'autorização administrativa'
  // Ways to sell below the catalog: a low price, the same with only the barcode naming the
  // product, a discount on the line, and a variant at 29 instead of 30 although its product is
  // priced 0. The last two lower the whole quote and meet another message.
  const tries: [object, string][] = [
    [quote({ unitPrice: 1 }), price],
    [quote({ unitPrice: 1, productId: null, barcode: '789' }), price],
    [quote({ discountValue: 999 }), price],
    [quote({ unitPrice: 29, productId: shirt, sku: 'AZ' }), price],
    [quote({}, { discountValue: 999 }), discount],
    [quote({}, { discountValue: 99, discountType: 'percent' }), discount],
  ]
  for (const [asked, message] of tries) await expect(save(asked)).rejects.toThrow(message)
  expect(shop.db.prepare('SELECT COUNT(*) FROM service_quotes').pluck().get()).toBe(0)
  // The variant at its own price and a free line without a catalog product need no grant.
  await save(quote({ productId: shirt, sku: 'AZ', unitPrice: 30 }))
  await save(quote({ productId: null, description: 'Instalação', unitPrice: 50 }))

  const { id } = await ownerSaves(quote({ unitPrice: 800 }, { discountValue: 50 }))
  // The granted 800 − 50 = 750 survives an edit of the notes. Below, a second unit at 800 or a
  // discount of 60 goes beyond the grant and is refused.
  expect((await save(quote({ unitPrice: 800 }, { id, discountValue: 50, notes: 'Entregar' }))).total).toBe(750)
  await expect(save(quote({ unitPrice: 800, quantity: 2 }, { id }))).rejects.toThrow(price)
  await expect(save(quote({ unitPrice: 800 }, { id, discountValue: 60 }))).rejects.toThrow(discount)

  const { token } = await shop.invoke('sales:authorize-discount', { pin: ritaPin, amount: 40 })
  const allowed = quote({}, { discountValue: 40, manualDiscount: 40, discountAuthorizationToken: token })
  expect((await save(allowed)).total).toBe(960)
  // The token has been spent by the save before, so the very same request fails now.
  await expect(save(allowed)).rejects.toThrow(discount)
})
