/*
 * Registers an invented part, a laundry, and follows its sales through creation, correction,
 * cancellation, return and papers. The laundry writes what it is told into heard and fails at the
 * member named in refuses, so a test can steer it and then compare the calls. Both variables are
 * reset before each test, along with a fresh shop and a shirt with a stock of 10.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Fields, idOf } from '../../common/fields'
import type { SaleAgreement } from '../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import { ritaPin, type Shop } from '../../tests/shop'
import { buildFiscalIssueRequest } from '../fiscal/issue/request/request'
import { deviceFiscalConfiguration } from '../fiscal/mode/status'
import { receiptHtml } from '../printing/receipt/receipt'
import { cancelReturn, knownCustomer, takeBack } from '../returns/money/money-fixtures'
import { saleDetails } from '../sales-history/details'
import { type SalePart, saleParts } from './parts'
import { cash, openTill, stockProduct } from './sale-fixtures'
import { agreedPrice } from './sale-line'

let shop: Shop
let shirt: number
/** What the laundry heard, in order. */
let heard: unknown[]
/** What it does not want, by the name of the member that refuses. */
let refuses: string

/**
 * The refusal is thrown before the push, so a call that was refused leaves no trace in heard.
 */
const hear = (what: string, ...facts: unknown[]) => {
  if (refuses === what) throw new Error(`A lavanderia recusou: ${what}.`)
  heard.push([what, ...facts])
}
const decided = ({ by, reason }: { by: { name?: string } | null; reason: string }) => [by?.name, reason]

/** A part of the program that nobody else knows: it washes a shirt for 7 where the catalog asks 10. */
const laundry: SalePart<{ ticket: number }> = {
  name: 'Lavanderia',
  document: {
    // A payload belongs to the laundry when it carries a ticket number above zero; an ordinary
    // sale of the same shirt does not.
    isNamed: payload => idOf((payload as Fields).laundryTicket) > 0,
    read(payload) {
      const origin = { ticket: idOf((payload as Fields).laundryTicket) }
      // Two shirts at the agreed 7 make 14, and the discount of 4 leaves 10 to pay. At the
      // catalog's price it would be 16.
      const lines = [{ id: shirt, quantity: 2, [agreedPrice]: 7 }]
      // The columns end up on the stored sale: ticket 12 gives it the online_order_id L12, which
      // the tests look for.
      return { lines, discount: 4, origin, columns: { online_order_id: `L${origin.ticket}` } }
    },
    // Asked when the money has already come in. A null document lets the sale go on without the
    // laundry's order on it.
    whenPaid: document => ({ document: refuses === 'whenPaid' ? null : document }),
  },
  check: (_, { document }) => hear('check', document?.origin.ticket),
  stored({ id, number, answer }, { document }) {
    hear('stored', id, number, document?.origin.ticket)
    // createSale spreads this answer over its own defaults, so the 99 replaces the null
    // technicalOrderId there.
    answer.technicalOrderId = 99
  },
  // An empty string means that nothing stands in the way; any other text becomes the message of
  // the refusal.
  obstacle: (_, step) => (refuses === `obstacle ${step}` ? 'A roupa está na máquina.' : ''),
  corrected: (_, correction) => hear('corrected', correction.what, ...decided(correction)),
  takenBack: (_, cancellation) => hear('takenBack', ...decided(cancellation)),
  // Also supplies the technicalOrder in the answer to a return.
  orderOf: saleId => ({ id: 5, order_number: `OS-${saleId}` }),
  returned: (_, { cents, disposition, cancelled }) => hear('returned', cents, disposition, cancelled),
  fiscalText: () => 'lavada a seco',
  receipt: { section: () => '<p>Ticket 12</p>' },
}

beforeEach(async () => {
  heard = []
  refuses = ''
  shop = await openTill()
  shirt = stockProduct({ name: 'Camisa', price: 10, stock: 10, ncm: '61051000' })
  saleParts.push(laundry)
})
afterEach(() => shop.close())

/**
 * The cart stays empty because the goods come from the document. The discount and the cash match
 * the 10 that the laundry charges.
 */
const ticket = (payload: Partial<SalePayload> = {}) =>
  ({ requestId: 'r1', items: [], discount: 4, payments: [cash(10)], laundryTicket: 12, ...payload }) as SalePayload
const sell = (payload = ticket()) => shop.invoke('sales:create', payload) as Promise<SaleResult>
const stock = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(shirt)
const sales = () => shop.db.prepare('SELECT status, total FROM sales').raw().all()

test('a part charges its document, and refuses the whole sale or none of it', async () => {
  // One member refuses before the sale is stored and the other while it is being stored; both must
  // leave no sale and the stock at 10.
  for (const member of ['check', 'stored']) {
    refuses = member
    await expect(sell()).rejects.toThrow(`A lavanderia recusou: ${member}.`)
  }
  // A sale can't name a table and a ticket together: two origins in one payload are refused.
  await expect(sell(ticket({ tableId: 3 }))).rejects.toThrow('Use o fluxo de origem')
  expect([sales(), stock()]).toEqual([[], 10])

  heard = []
  refuses = ''
  const { id, number, ...sale } = await sell()
  expect(sale).toMatchObject({ total: 10, discount: 4, online_order_id: 'L12', technicalOrderId: 99 })
  // The check is heard before the storing, and only the latter knows the sale's id and number. The
  // stock goes from 10 to 8.
  expect([heard, stock()]).toEqual([
    [
      ['check', 12],
      ['stored', id, number, 12],
    ],
    8,
  ])
})

test.each([
  ['whenPaid', ''],
  ['check', 'L12'],
  ['stored', 'L12'],
])('a sale whose money came in stands, whatever the part says in %s', async (member, order) => {
  // An external id such as e2e marks a charge confirmed outside the till, unlike the cash in the
  // tests above.
  const paid = ticket({ payments: [{ methodCode: 'pix_manual', amount: 10, externalPaymentId: 'e2e' }] })
  const { seal } = (await shop.invoke('sales:agree', paid)) as SaleAgreement
  // The refusal is switched on only after the agreement was sealed, so it meets the sale and not
  // the agreement.
  refuses = member
  const sale = await sell({ ...paid, agreement: seal })
  expect(sale).toMatchObject({ total: 10, online_order_id: order })
})

test('what happens to a sale afterwards is asked and told, with who wanted it and why', async () => {
  const { id } = await sell()
  // The second sale has its own requestId, or it would be answered as a repeat of the first.
  const { id: plain } = await sell({ requestId: 'r2', items: [{ id: shirt, quantity: 1 }], payments: [cash(10)] })
  const why = { pin: ritaPin, reason: 'Ficou manchada' }
  const pix = shop.db.prepare("SELECT id FROM payment_methods WHERE code = 'pix_manual'").pluck().get() as number
  const correctGoods = () =>
    shop.invoke('sales:update-items', { ...why, saleId: plain, items: [{ productId: shirt, quantity: 2 }] })
  const correctPayment = () => shop.invoke('sales:change-payment-method', { ...why, saleId: id, methodId: pix })
  const cancel = () => shop.invoke('sales:cancel', { ...why, saleId: id })
  const before = [sales(), stock()]
  heard = []

  // An obstacle is asked about before the change, under the name of its step, and its text reaches
  // the caller.
  for (const [step, ask] of [
    ['obstacle correct goods', correctGoods],
    ['obstacle correct payment', correctPayment],
    ['obstacle cancel', cancel],
  ] as const) {
    refuses = step
    await expect(ask()).rejects.toThrow('A roupa está na máquina.')
  }
  // Here the part fails while being told of the change, and the change has to be undone with it.
  for (const [member, ask] of [
    ['corrected', correctGoods],
    ['corrected', correctPayment],
    ['takenBack', cancel],
  ] as const) {
    refuses = member
    await expect(ask()).rejects.toThrow(`A lavanderia recusou: ${member}.`)
  }
  // After six refusals sales and stock are as before, and heard is still empty.
  expect([sales(), stock(), heard]).toEqual([...before, []])

  refuses = ''
  // The cancellation comes last because the payment correction works on the same sale.
  for (const ask of [correctGoods, correctPayment, cancel]) await ask()
  expect(heard).toEqual([
    ['corrected', 'goods', 'Dona Rita', 'Ficou manchada'],
    ['corrected', 'payment', 'Dona Rita', 'Ficou manchada'],
    ['takenBack', 'Dona Rita', 'Ficou manchada'],
  ])
})

test('returns and papers name the order', async () => {
  const { id } = await sell(ticket({ customerId: knownCustomer('Ana') }))
  heard = []
  shop.login(ritaPin)
  const saleItemId = shop.db.prepare('SELECT id FROM sale_items').pluck().get() as number
  // One of the two shirts goes back. The sale came to 10 after the discount, so the part hears 500
  // cents, not the 700 of the agreed price.
  const settled = await takeBack(shop, id, { items: [{ saleItemId, productId: shirt, quantity: 1 }] } as never)
  expect(settled.technicalOrder).toEqual({ id: 5, order_number: `OS-${id}` })
  await cancelReturn(shop, settled.return_id)
  // Cancelling the return tells the part the same amount again, with only the last flag changed.
  expect(heard).toEqual([
    ['returned', 500, 'credit', false],
    ['returned', 500, 'credit', true],
  ])

  expect(buildFiscalIssueRequest(saleDetails(id), deviceFiscalConfiguration()).additionalInfo).toBe('lavada a seco')
  expect(receiptHtml(id, null)).toContain('<p>Ticket 12</p>')
  // A part can add a section to the receipt or replace the whole paper. The laundry is one object
  // for the entire file, so the replacement is set only after the section was checked.
  laundry.receipt!.instead = () => '<html>Via do cliente</html>'
  expect(receiptHtml(id, null)).toBe('<html>Via do cliente</html>')
})
