/*
 * Checks, on a till opened anew for each test, what becomes of a document that two sales have
 * paid. Typically a test builds a document worth 30, has a PIX agreed for it, lets a cash sale pay
 * it first and then lets the PIX arrive. From there it cancels, returns or corrects one of the two
 * sales and reads the notices, the drawer, the stock and the sale that holds the document. The
 * order matters: the PIX has to be agreed before the cash sale, because a new sale of a paid
 * document is refused.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { upgrade } from '../../database/upgrade'
import { cacheOnlineOrders } from '../../online-orders/inbox'
import { books, cancelReturn, knownCustomer, takeBack } from '../../returns/money/money-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { serve } from '../../tables/fixtures'
import { checkoutOf } from '../agreement/as-agreed'
import { currentSession } from '../checkout/prepare'
import { cash, leaveAsOlder, openTill, stockProduct } from '../sale-fixtures'
import { storeSale } from './store-sale'

let shop: Shop
/**
 * The id of the product in the documents below. Its stock is counted from 100, so 99 means that
 * one sheet is out.
 */
let sheet: number
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  sheet = stockProduct({ name: 'Chapa', price: 30 })
})
afterEach(() => shop.close())

/** Each asks 30 for one sheet. */
const documents = {
  async quote(): Promise<Partial<SalePayload>> {
    const items = [{ id: 'a', productId: sheet, description: 'Chapa', quantity: 1, unitPrice: 30 }]
    const { id } = await shop.invoke('quotes:save', { customerName: 'Ana', items })
    // quote_item_id repeats the id 'a' under which the line was saved, which ties the sold line to
    // that of the quote.
    return { quoteId: id, items: [{ id: sheet, price: 30, quantity: 1, quote_item_id: 'a' }] }
  },
  table(): Partial<SalePayload> {
    shop.db.exec("INSERT INTO restaurant_tables (id, name, created_at, updated_at) VALUES (7, 'Mesa 7', '', '')")
    serve(shop, 7, { Prato: [1, 30] })
    // No items are sent: the 30 come from what the table was served, and sell and slowPix put in
    // an empty list.
    return { tableId: 7 }
  },
  order(): Partial<SalePayload> {
    cacheOnlineOrders([
      {
        id: 5,
        order_number: 'WEB-5',
        total: 30,
        items: [{ name: 'Chapa', product_local_id: sheet, price: 30, quantity: 1 }],
      },
    ])
    // The order is cached under the number 5 but asked for as the text '5'; its only line is
    // addressed as 1.
    return { onlineOrderId: '5', items: [{ id: sheet, price: 30, quantity: 1, online_order_item_id: 1 }] }
  },
  async repair(): Promise<Partial<SalePayload>> {
    const form = { customerName: 'Ana', brand: 'Lume', reportedDefect: 'Não liga', status: 'ready' }
    const items = [{ productId: sheet, description: 'Chapa', quantity: 1, unitPrice: 30 }]
    // Unlike the quote, the repair gets the id of its line when it is saved, so the answer has to
    // be read before the line can be sold.
    const { order } = (await shop.invoke('technical:orders:save', { ...form, items })) as unknown as {
      order: { id: number; items: { id: number }[] }
    }
    const technical_order_item_id = order.items[0]!.id
    return { technicalOrderId: order.id, items: [{ id: sheet, price: 30, quantity: 1, technical_order_item_id }] }
  },
}

/**
 * The payload is spread last, so items or payments that it names replace the empty list and the 30
 * in cash.
 */
const sell = (payload: Partial<SalePayload>) =>
  shop.invoke('sales:create', { items: [], payments: [cash(30)], ...payload } as SalePayload) as Promise<SaleResult>

/** The customer has the code for the PIX; called, the money arrives, or is handed over in another way. */
async function slowPix(payload: Partial<SalePayload>, amount = 30, provider = 'manual') {
  // The agreement is made at once and its seal kept; the sale comes only when the returned
  // function is called. The same request then goes out with the seal, by default with the same PIX
  // plus an external id as its confirmation. Other payments can be passed to try a different way
  // of paying under the same seal, and another store to replace the call of sales:create.
  const pix = { methodCode: 'pix_manual', amount, provider }
  const asked = { items: [], requestId: 'slow', ...payload, payments: [pix] } as SalePayload
  const { seal } = (await shop.invoke('sales:agree', asked)) as SaleAgreement
  return (payments: SalePayload['payments'] = [{ ...pix, externalPaymentId: 'e2e' }], store: typeof sell = sell) =>
    store({ ...asked, payments, agreement: seal })
}

/**
 * Texts pushed to the notification center that speak of something paid, in the order in which they
 * were sent; other notices are filtered out.
 */
const told = () =>
  shop.pushes
    .filter(({ channel }) => channel === 'notification:center')
    .map(({ payload }) => (payload as Fields).body)
    .filter(text => /pago|paga/.test(String(text)))

test.each([
  ['quote', /^O orçamento \S+ já estava pago/],
  ['table', /^A conta de Mesa 7 já estava paga/],
  ['order', /^O pedido WEB-5 já estava pago/],
] as const)(
  'a PIX for a %s that somebody else has paid meanwhile: both sales stand, and one is to be taken back',
  async (kind, says) => {
    const document = await documents[kind]()
    const arrives = await slowPix(document)
    // The document is paid here in cash, while the PIX agreed above is still on its way.
    const first = await sell(document)
    // Cash that is only being handed over is no payment yet.
    await expect(arrives([cash(30)])).rejects.toThrow(`pela venda ${first.number}. Não receba outra vez.`)

    // With its external id the PIX is money that has already come in, so this sale is stored
    // although the document is paid.
    const late = await arrives()
    expect(told()).toEqual([expect.stringMatching(says)])
    expect(told()[0]).toContain(
      `pela venda ${first.number}. A venda ${late.number} também recebeu: cancele-a e devolva o dinheiro.`,
    )
    // Looks for the id with the number of the late sale: the notice hangs on the second payment,
    // not on the first.
    const waiting = async () =>
      (await shop.invoke('notifications:important')).rows.filter(({ id }) => id === `paid-twice-${late.id}`).length
    expect(await waiting()).toBe(1)
    // The till gets a shorter text than the notification center, without the number of the first
    // sale.
    expect(late.paidTwice).toBe(`Já estava pago. Cancele a venda ${late.number} e devolva o dinheiro.`)
    // The second sale keeps its total but names no document, since the first one still holds it.
    expect(late).toMatchObject({ total: 30, quote_id: null, table_id: null, online_order_id: '' })
    await cancel(shop, late.id)
    expect(await waiting()).toBe(0)
  },
)

/**
 * Counts the notices of whichever sale they hang on, for tests in which that sale can change.
 */
const waiting = async () =>
  (await shop.invoke('notifications:important')).rows.filter(({ id }) => id.startsWith('paid-twice')).length
/**
 * The first column of the first row, or undefined where no row matches.
 */
const value = (sql: string) => shop.db.prepare(sql).pluck().get()

test('a second payment is known as soon as its sale is, also where the program ends at that moment', async () => {
  const document = await documents.quote()
  const arrives = await slowPix(document)
  await sell(document)
  // Stores the sale directly and leaves out the steps that follow a stored sale. The notice
  // counted below can therefore only come from what was written together with the sale.
  await arrives(undefined, async payload => {
    const { sale } = storeSale(checkoutOf(payload as SalePayload, currentSession()))
    return sale as unknown as SaleResult
  })
  expect(await waiting()).toBe(1)
})

/** The sale that holds each document, and what says that it is paid. */
const holders = {
  quote: ["SELECT sale_id FROM service_quotes WHERE status = 'paid'", 'já foi registrado como venda'],
  table: ['SELECT final_sale_id FROM table_partial_payments', 'nao possui itens abertos'],
  order: ["SELECT id FROM sales WHERE online_order_id = '5' AND status = 'completed'", 'já foi lançado'],
  repair: ['SELECT sale_id FROM technical_service_orders WHERE paid_at IS NOT NULL', 'já foi cobrada'],
} as const

test.each(['quote', 'table', 'order', 'repair'] as const)(
  'the first of two payments for a %s is given back: the second one holds it, and nobody is to give that back, too',
  async kind => {
    const document = await documents[kind]()
    // Guests of the table pay 10 ahead, so both later payments ask for 30 - 10 = 20; for the other
    // documents both ask for the full 30.
    const ahead = kind === 'table' ? 10 : 0
    if (ahead) await shop.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount: ahead })
    const arrives = await slowPix(document, 30 - ahead)
    const first = await sell({ ...document, payments: [cash(30 - ahead)] })
    const late = await arrives()
    expect(await waiting()).toBe(1)

    // Only what the first sale took itself goes back, 20 for the table. The 10 paid ahead stay
    // with the bill, which passes to the second sale.
    const toHand = { cash: { amount: 30 - ahead, inDrawer: true }, received: [] }
    expect(await shop.invoke('sales:cancel-preview', { saleId: first.id })).toMatchObject(toHand)
    expect(await cancel(shop, first.id)).toMatchObject(toHand)
    const [holder, refusal] = holders[kind]
    // Cancelling the first sale hands the document to the late one, and with a single payment left
    // there is no notice any more.
    expect([value(holder), await waiting()]).toEqual([late.id, 0])
    await expect(sell(document)).rejects.toThrow(refusal)
    // Two sheets went out and one came back: 100 - 2 + 1 = 99. The table is left out because it
    // was served Prato, not the sheet.
    if (kind !== 'table') expect(value(`SELECT stock FROM products WHERE id = ${sheet}`)).toBe(99)

    // All that the customer has paid goes back with it.
    const paid = [{ name: 'PIX', amount: 30 - ahead }]
    // The late sale now has the bill, so for the table the 10 paid ahead come back in cash beside
    // its own 20 by PIX.
    expect(await cancel(shop, late.id)).toMatchObject({ cash: { amount: ahead }, received: paid })
    expect(value(`SELECT stock FROM products WHERE id = ${sheet}`)).toBe(100)
    // With both payments gone, an order or a repair can be sold anew for its full price.
    if (kind === 'order' || kind === 'repair') expect((await sell({ ...document, requestId: 'new' })).total).toBe(30)
  },
)

describe.each(['quote', 'table', 'order', 'repair'] as const)('a %s was paid twice', kind => {
  test.each(['first', 'second'])(
    'the %s payment goes back as a return: nobody is to give back the other, too',
    async which => {
      const document = await documents[kind]()
      const arrives = await slowPix(document)
      // The properties are evaluated in order, so the cash sale is stored before the PIX arrives.
      const sales = { first: await sell(document), second: await arrives() }
      const { id } = sales[which as 'first']
      // Each sale has one line of one piece, so returning quantity 1 takes back the whole sale.
      const saleItemId = Number(value(`SELECT id FROM sale_items WHERE sale_id = ${id}`))
      const asked = { customerId: knownCustomer('Ana'), creditDisposition: 'cash' } as const
      const back = await takeBack(shop, id, { ...asked, items: [{ saleItemId, quantity: 1 }] })
      expect(await waiting()).toBe(0)
      // Undoing the return makes both payments stand again, and the notice comes back with them:
      // it is worked out at each reading, not struck off once.
      await cancelReturn(shop, back.return_id)
      expect(await waiting()).toBe(1)
    },
  )
})

/**
 * What is left to pay of 30: the table has 10 paid ahead in refusedByTerminal.
 */
const dueOf = (kind: string) => (kind === 'table' ? 20 : 30)

/** Both payments of a document stand, and the terminal doesn't give the first one back. */
async function refusedByTerminal(kind: keyof typeof documents) {
  const document = await documents[kind]()
  if (kind === 'table') await shop.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount: 10 })
  const arrives = await slowPix(document, dueOf(kind))
  const first = await sell({ ...document, payments: [cash(dueOf(kind))] })
  const late = await arrives()
  // An approved terminal transaction tied to the first sale is enough to have its cancellation
  // refused, although that sale was paid in cash. Calling answers marks it as cancelled, after
  // which the sale can be cancelled.
  shop.db.exec(`INSERT INTO tef_transactions (request_uuid, payment_type, amount_cents, status, sale_id, created_at, updated_at)
    VALUES ('a', 'credit', 2000, 'approved', ${first.id}, '', '')`)
  await expect(cancel(shop, first.id)).rejects.toThrow('o TEF precisa ser estornado primeiro')
  return { document, first, late, answers: () => shop.db.exec("UPDATE tef_transactions SET status = 'cancelled'") }
}

/**
 * The sale numbers inside the notice ids, as texts; notices of another kind yield an empty list
 * and drop out.
 */
const toGiveBack = async () =>
  (await shop.invoke('notifications:important')).rows.flatMap(({ id }) => /^paid-twice-(\d+)/.exec(id)?.[1] ?? [])

describe.each(['quote', 'table', 'order', 'repair'] as const)('the terminal keeps the first payment of a %s', kind => {
  const [holder, refusal] = holders[kind]

  test('it is the one to be given back, until it was', async () => {
    const { document, first, late, answers } = await refusedByTerminal(kind)
    // The refused cancellation has still turned the matter round: the notice now names the first
    // sale instead of the late one.
    expect(await toGiveBack()).toEqual([String(first.id)])
    answers()
    expect(await cancel(shop, first.id)).toMatchObject({ cash: { amount: dueOf(kind) } })
    expect([value(holder), await toGiveBack()]).toEqual([late.id, []])
    await expect(sell(document)).rejects.toThrow(refusal)
  })

  test('a file of an older version still knows which sale has it', async () => {
    const { first, late, answers } = await refusedByTerminal(kind)
    leaveAsOlder(shop.db)
    // Upgrading twice shows that a second opening of the same file leaves the result as it was.
    for (let opening = 0; opening < 2; opening++) upgrade(shop.db)
    expect(await toGiveBack()).toEqual([String(first.id)])
    answers()
    expect(await cancel(shop, first.id)).toMatchObject({ cash: { amount: dueOf(kind) } })
    expect([value(holder), await toGiveBack()]).toEqual([late.id, []])
  })

  test('it holds the document where the other one is given back after all, and all goes back with it', async () => {
    const { document, first, late, answers } = await refusedByTerminal(kind)
    const paid = [{ name: 'PIX', amount: dueOf(kind) }]
    // The late sale returns only its own PIX, 20 for the table; the 10 paid ahead stay with the
    // first sale, so no cash goes back.
    expect(await cancel(shop, late.id)).toMatchObject({ cash: { amount: 0 }, received: paid })
    expect(await toGiveBack()).toEqual([])
    await expect(sell(document)).rejects.toThrow(refusal)
    if (kind !== 'order') expect(value(holder)).toBe(first.id)
    answers()
    // The first sale holds the bill again and returns 30 in every case, for the table its own 20
    // and the 10 paid ahead.
    expect(await cancel(shop, first.id)).toMatchObject({ cash: { amount: 30 }, received: [] })
    expect(value(`SELECT stock FROM products WHERE id = ${sheet}`)).toBe(100)
  })
})

test.each(['quote', 'table', 'order'] as const)(
  'where the first payment of a %s was taken back, nobody has paid twice',
  async kind => {
    const document = await documents[kind]()
    const arrives = await slowPix(document)
    // Cancelled before the PIX arrives, the first sale leaves the document free, so the late one
    // is an ordinary sale and nothing is told.
    await cancel(shop, (await sell(document)).id)
    expect((await arrives()).total).toBe(30)
    expect(told()).toEqual([])
  },
)

test('what guests paid ahead goes back with the sale that has it, and not once more with goods of the second payment', async () => {
  const document = documents.table()
  await shop.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount: 10 })
  const arrives = await slowPix(document, 20)
  const first = await sell({ ...document, payments: [cash(20)] })
  const { id } = await arrives()
  // The drawer holds 10 paid ahead and 20 from the first sale; the second payment came by PIX and
  // adds nothing.
  expect(books(shop).drawer).toBe(30)
  const items = [{ saleItemId: Number(value(`SELECT id FROM sale_items WHERE sale_id = ${id}`)), quantity: 1 }]
  await takeBack(shop, id, { customerId: knownCustomer('Ana'), creditDisposition: 'cash', items })
  // The goods are worth 30, but the second sale took in only 20, so 30 - 20 = 10 stay in the
  // drawer. The 10 paid ahead go back with the first sale below.
  expect(books(shop).drawer).toBe(10)
  expect(await cancel(shop, first.id)).toMatchObject({ cash: { amount: 30 }, received: [] })
})

test('other goods in the second payment of a bill ask for no more than they cost', async () => {
  const document = documents.table()
  await shop.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount: 10 })
  const arrives = await slowPix(document, 20)
  await sell({ ...document, payments: [cash(20)] })
  const { id: saleId } = await arrives()
  const correct = (price: number) =>
    shop.invoke('sales:update-items', {
      ...{ saleId, pin: ritaPin, reason: 'Produto errado' },
      items: [{ productId: stockProduct({ price }), quantity: 1, unitPrice: 0 }],
    })
  // The goods fall from 30 to 25, so 5 of the 20 paid by PIX go back; the cancellation below then
  // returns the remaining 15.
  expect(await correct(25)).toMatchObject({ received: [{ name: 'PIX', amount: 5 }], cash: { amount: 0 } })
  expect(await cancel(shop, saleId)).toMatchObject({ received: [{ name: 'PIX', amount: 15 }] })
})

test('what a guest paid while the whole bill was being paid is to be given back', async () => {
  const arrives = await slowPix(documents.table())
  // Writes the payment straight into the table's records, after the PIX for the whole 30 was
  // agreed, so the 20 are paid beyond the bill.
  const payAhead = (amount: number) =>
    shop.db
      .prepare("INSERT INTO table_partial_payments (table_id, amount, created_at, updated_at) VALUES (7, ?, '', '')")
      .run(amount)
  payAhead(20)
  await arrives()
  // Here the sale itself stands and only the 20 from the other guests are to be returned. The
  // escape is the no-break space between the currency sign and the amount.
  expect(told()).toEqual([expect.stringContaining('Devolva R$\u00a020,00: outros clientes de Mesa 7 pagaram')])
})

test.each([
  ['as it was written down', 'manual'],
  ['unless its provider has confirmed it', 'mercado_pago'],
])('another way of paying names what the second payment brought in, %s', async (_, provider) => {
  const document = documents.table()
  await shop.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount: 10 })
  const arrives = await slowPix(document, 20, provider)
  await sell({ ...document, payments: [cash(20)] })
  const { id: saleId } = await arrives()
  const asked = { saleId, methodId: 1, pin: ritaPin, reason: 'Foi em dinheiro' }
  const change = () => shop.invoke('sales:change-payment-method', asked)
  // A payment noted by hand can be renamed to cash, and the cancellation then returns 20 in cash.
  // One confirmed by its provider refuses the change and still goes back as PIX.
  if (provider === 'manual') {
    await change()
    expect(await cancel(shop, saleId)).toMatchObject({ cash: { amount: 20 }, received: [] })
  } else {
    await expect(change()).rejects.toThrow('confirmados fora do caixa')
    expect(await cancel(shop, saleId)).toMatchObject({ received: [{ name: 'PIX', amount: 20 }] })
  }
})
