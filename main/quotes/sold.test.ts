/*
 * Runs the quote of a sale through the shop's channels against a real database and checks that
 * quote, sale, stock and debt stay in step. Before each test a quote is saved and sold for cash,
 * so the tests start from a paid quote of 90 whose sale holds the same goods. The helpers read the
 * stored rows anew at each call, while the shared quote keeps the state from just after the sale.
 * The test on credit makes a second quote and sale of its own.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import { ritaPin, type Shop } from '../../tests/shop'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'

let shop: Shop
let sheet: number
let quote: Record<string, unknown> & { id: number }
let sale: number

/** Two sheets with freight, proposed by the owner and paid in cash. */
beforeEach(async () => {
  // The till comes first: stockProduct is handed no shop, yet its product has to land in this
  // one's database.
  shop = await openTill({ login: ritaPin })
  sheet = stockProduct({ name: 'Chapa', price: 50 })
  const items = [{ id: 'a', productId: sheet, description: 'Chapa', quantity: 2, unitPrice: 40 }]
  const asked = { customerName: 'Ana', discountValue: 5, additional: 15, items }
  // The reply is laid over what was asked, so the names that quotes:save takes, such as
  // discountValue, stay at hand for later saves.
  quote = { ...asked, ...(await shop.invoke('quotes:save', asked)) }
  const freight = { name: 'Acréscimo / frete do orçamento', sku: 'ACRESCIMO-ORCAMENTO', product_type: 'fee' }
  // Two sheets at 40 make 80, freight adds 15 and the discount takes 5: 90, just what is paid in
  // cash. The quote_item_id ties the sold line to line 'a' of the quote.
  const sold = await shop.invoke('sales:create', {
    quoteId: quote.id,
    items: [
      { id: sheet, price: 40, quantity: 2, quote_item_id: 'a' },
      { ...freight, price: 15, quantity: 1 },
    ],
    discount: 5,
    payments: [cash(90)],
  } as unknown as SalePayload)
  sale = (sold as SaleResult).id
  // Read again because the sale has written to the quote; later tests compare with its total and
  // paid_at.
  quote = { ...quote, ...(await stored()) }
})
afterEach(() => shop.close())

/**
 * Takes the first row of the list, so it suits tests in which this quote is the only one.
 */
const stored = async () => (await shop.invoke('quotes:list', { page: 1 })).rows[0]!
const stockLeft = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(sheet)
const saleRow = () => shop.db.prepare('SELECT * FROM sales WHERE id = ?').get(sale)
/**
 * Sends the whole quote with the change on top. Figures that a test doesn't name therefore stay
 * equal, and only a real change of goods reaches the sale.
 */
const save = (change: object) => shop.invoke('quotes:save', { ...quote, ...change } as { id: number })
const words = { description: 'Chapa cortada', notes: 'Corte reto' }
/**
 * A function, since the quote is only there once the setup has run. The line keeps its id and
 * product.
 */
const three = () => ({ items: [{ ...(quote.items as object[])[0], ...words, quantity: 3 }] })

test('other goods in the quote of a sale change the sale, with a PIN and as one', async () => {
  await expect(save({ ...three(), pin: '9999' })).rejects.toThrow('PIN')
  // The refused PIN has moved nothing: two of 100 sheets are gone and the total is still 90.
  expect([stockLeft(), (await stored()).total]).toEqual([98, 90])

  const edited = await save({ ...three(), title: 'Reforma', pin: ritaPin })
  expect(edited).toMatchObject({ title: 'Reforma', status: 'paid', subtotal: 120, additional: 15, discount: 5 })
  // Nobody has asked the customer for it yet.
  expect(edited).toMatchObject({ received: [], cash: { amount: -40, inDrawer: true } })
  // Three sheets at 40 are 120, with 15 added and 5 taken off. Against the 90 already paid, 40 are
  // still to come, hence the negative cash above.
  expect(edited.total).toBe(130)
  expect(edited.items).toMatchObject([{ id: 'a', ...words, quantity: 3 }])
  expect(saleRow()).toMatchObject({ total: 130, surcharge_amount: 15, discount: 5 })
  expect(stockLeft()).toBe(97)
})

test('its words change without a PIN, and the sale stays as it is', async () => {
  const before = saleRow()
  // With the figures equal, editSoldGoods returns before it touches the sale, so no PIN is asked
  // for.
  expect(await save({ notes: 'Entregar à tarde' })).toMatchObject({ notes: 'Entregar à tarde', total: 90 })
  expect(saleRow()).toEqual(before)
})

test('a customer whom the sale registered stands in the quote with the next change of its words', async () => {
  // The customer is set behind the quote's back: the quote in hand still names nobody, and the
  // save has to take 7 from the sale.
  shop.db.exec(`INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '');
    UPDATE sales SET customer_id = 7`)
  expect(await save({ notes: 'Entregar à tarde' })).toMatchObject({ notes: 'Entregar à tarde', customer_id: 7 })
  // 8 is neither the sale's buyer nor the quote's own customer.
  await expect(save({ customerId: 8 })).rejects.toThrow('Altere o cliente pelo cadastro da venda vinculada.')
})

// Both come with a valid PIN, so it is the change itself that is refused. The free line has no
// productId and is stopped before the sale is edited.
test.each([
  ['another customer', { customerId: 7 }, 'Altere o cliente pelo cadastro da venda vinculada.'],
  ['a free line', { items: [{ description: 'Corte', unitPrice: 9 }] }, 'Este orçamento tem item livre.'],
])('%s is refused in the quote of a sale', async (_, change, message) => {
  shop.db.exec("INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Bia', '', '')")
  await expect(save({ ...change, pin: ritaPin })).rejects.toThrow(message)
})

test('the quote of a sale on credit says what its debt says, and changes it with a PIN', async () => {
  const items = [{ productId: sheet, description: 'Chapa', quantity: 2, unitPrice: 50 }]
  shop.db.exec("INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Bia', '', '')")
  const { id } = await shop.invoke('quotes:save', { customerId: 7, customerName: 'Bia', items })
  await shop.invoke('sales:create', {
    quoteId: id,
    items: [{ id: sheet, quantity: 2 }],
    payments: [{ methodCode: 'credit_store', amount: 100 }],
    customerId: 7,
    creditTerms: { adminPin: ritaPin, installments: 2, interestPercent: 0 },
  })
  const owed = () => shop.db.prepare('SELECT credit_balance FROM customers WHERE id = 7').pluck().get()
  // What a test passes in more comes last and can replace the PIN.
  const change = (status: string, more: object = {}) =>
    shop.invoke('quotes:status', { id, status, pin: ritaPin, note: 'Combinado', ...more })
  const paid = { paymentMethod: 'Pix', requestId: 'orcamento-001' }
  await expect(change('paid', { ...paid, pin: '9999' })).rejects.toThrow('PIN inválido')
  expect(owed()).toBe(100)
  const settled = await change('paid', paid)
  expect([settled.status, settled.events.at(-1)!.note, owed()]).toEqual(['paid', 'Combinado', 0])
  // The entries are evaluated from left to right, so the debt is read after the status has
  // changed: reopening brings back the 100.
  expect([(await change('pending_payment')).status, owed()]).toEqual(['pending_payment', 100])

  // The copy in hand was read while the quote was paid, but after a change of goods the status
  // follows the sale, which is open again. Three sheets at 50 make a debt of 150.
  const more = { ...settled, customerId: 7, items: [{ ...items[0]!, quantity: 3 }], pin: ritaPin }
  expect(await shop.invoke('quotes:save', more)).toMatchObject({ total: 150, status: 'pending_payment' })
  expect([owed(), (await change('cancelled')).status, owed()]).toEqual([150, 'cancelled', 0])
})

test('a sale decides whether its quote is paid; a word can be added all the same', async () => {
  const change = (status: string) => shop.invoke('quotes:status', { id: quote.id, status })
  // A cash sale has no debt whose status could be changed, so settleBySale refuses.
  await expect(change('pending_payment')).rejects.toThrow('Abra a venda')
  // A day passes so that a payment date written anew would differ from the old one.
  shop.clock.advance(86_400_000)
  const noted = await shop.invoke('quotes:timeline:add', { id: quote.id, note: 'Retirou na loja' })
  expect(noted).toMatchObject({ status: 'paid', paid_at: quote.paid_at })
  expect(noted.events.at(-1)).toMatchObject({ note: 'Retirou na loja', statusLabel: 'Pago' })
  // Work in progress says nothing about payment, so the sale has no say in it.
  expect(await change('in_progress')).toMatchObject({ status_label: 'Em andamento' })
})

test('a quote whose sale is cancelled was paid all the same, and says what became of the sale', async () => {
  const worth = async () => (await shop.invoke('quotes:list', { page: 1 })).summary.value
  expect(await worth()).toBe(quote.total)
  await shop.invoke('sales:cancel', { saleId: sale, pin: ritaPin, reason: 'Desistiu da reforma' })
  const { status, sale_id, sale_cancelled, events } = await stored()
  expect([status, sale_id, sale_cancelled]).toEqual(['paid', sale, true])
  expect(events.at(-1)).toMatchObject({ actor: 'Dona Rita', note: expect.stringContaining('Desistiu da reforma') })
  // The quote still counts as paid, but its 90 no longer count in the summary's value.
  expect(await worth()).toBe(0)
})
