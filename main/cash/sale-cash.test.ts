/*
 * Checks which drawer a sale's cash belongs to when the sale is cancelled, its quantity corrected
 * or its way of paying changed. The tests act through the shop's calls and then compare the
 * expected cash of each session, in the order of opening, and the movements written. A drawer
 * follows its sale while it is open and keeps its count once closed; later money goes through the
 * register open then. A corrected way of paying is different: it also changes closed sessions.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../tests/shop'
import { upgrade } from '../database/upgrade'
import { cash, leaveAsOlder, openTill, stockProduct } from '../sale/sale-fixtures'
import { sellOnCredit } from '../sales-history/cancel/cancel-fixtures'
import { cashSessionSummary } from './summary'

let shop: Shop
let goods: number
// Each test gets a new shop with an open till and one product at 10, so every unit more or less
// moves 10.
beforeEach(async () => {
  shop = await openTill()
  goods = stockProduct({ name: 'Café', price: 10, stock: 50 })
})
afterEach(() => shop.close())

/**
 * Sells one unit, paid with 10 in cash unless a test passes other payments.
 */
const sell = async (payments: object[] = [cash(10)]) =>
  (await shop.invoke('sales:create', { items: [{ id: goods, quantity: 1 }], payments } as never)) as { id: number }
const cancel = (saleId: number) => shop.invoke('sales:cancel', { saleId, reason: 'O cliente desistiu', pin: ritaPin })
/** As the office has it done by this register. */
const cancelFromOffice = async (saleId: number) => {
  const { saleCommands } = await import('../sales-history/commands')
  // The office names a sale by its sync_uuid instead of the local id, and no PIN is given.
  const saleUuid = shop.db.prepare('SELECT sync_uuid FROM sales WHERE id = ?').pluck().get(saleId) as string
  return saleCommands['sale.cancel']!.outside!({ saleUuid, reason: 'O cliente desistiu' })
}
/**
 * The quantity is the new total of the sale, not an addition: going from 1 to 2 brings in 10 more.
 */
const correct = (saleId: number, quantity: number) =>
  shop.invoke('sales:update-items', {
    ...{ saleId, pin: ritaPin, reason: 'Quantidade errada' },
    items: [{ productId: goods, quantity, unitPrice: 10 }],
  })
const close = async (closingAmount: number) => {
  await shop.invoke('cash:close', { closingAmount, authorizationPin: ritaPin })
}
/**
 * Registers opened later start with 5, from which the expected figures of the second and third
 * sessions are reckoned.
 */
const open = () => shop.invoke('cash:open', { openingAmount: 5 })
/**
 * Ordered by id, so the first figure belongs to the till that beforeEach opened.
 */
const sessions = () => shop.db.prepare<[], number>('SELECT id FROM cash_sessions ORDER BY id').pluck().all()
const figures = () => sessions().map(id => cashSessionSummary(id)!)
const expected = () => figures().map(summary => summary.expected)
const movements = () => shop.db.prepare('SELECT type, amount, purpose_code FROM cash_movements ORDER BY id').raw().all()

test('a sale of a closed register is given back by the one that is open, whatever lies there', async () => {
  const { id } = await sell()
  // Read from the summary so that the test does not depend on the opening amount of the first
  // till. Closing with this same figure leaves a difference of 0.
  const counted = expected()[0]!
  await close(counted)
  await open()
  const preview = await shop.invoke('sales:cancel-preview', { saleId: id })
  expect(preview).toMatchObject({ received: [], cash: { amount: 10, inDrawer: true } })
  expect(await cancel(id)).toMatchObject({ cash: { amount: 10, inDrawer: true } })
  // The second drawer had 5 and gives back 10. It goes below zero because a refund is not refused
  // for lack of cash.
  expect(expected()).toEqual([counted, -5])
  expect(movements()).toEqual([['withdrawal', 10, 'customer_refund']])
  // Its drawer was right and stays so; its sales follow.
  expect(figures()[0]).toMatchObject({ difference: 0, salesTotal: 0, cashSales: 0, cashReceived: 10 })

  shop.login(ritaPin)
  const { ledgerSummary } = await shop.invoke('reports:studio-overview', { datePreset: 'today' } as never)
  expect(ledgerSummary).toMatchObject({ totalIn: 10, totalOut: 10 })
})

test('goods that are corrected later are paid where the register is open, and a cancellation gives all of it back', async () => {
  const { id } = await sell()
  const counted = expected()[0]!
  await correct(id, 2)
  // The first register is still open, so its drawer simply follows the sale and no movement is
  // written.
  expect(expected()).toEqual([counted + 10])
  await close(counted + 10)
  await open()
  await correct(id, 5)
  // From 2 to 5 units bring in 30, on top of the opening 5.
  expect(expected()).toEqual([counted + 10, 35])
  await correct(id, 4)
  expect(expected()).toEqual([counted + 10, 25])
  await cancel(id)
  // The cancellation returns all four units, 40, through the open register: 25 - 40 = -15. The
  // closed one keeps what it counted, although 20 of the sale had come in there.
  expect(expected()).toEqual([counted + 10, -15])
  expect(movements()).toEqual([
    ['supply', 30, 'exchange'],
    ['withdrawal', 10, 'exchange'],
    ['withdrawal', 40, 'customer_refund'],
  ])
})

test('what the office cancels leaves the drawer of no other register', async () => {
  const [first, second] = [
    await sell(),
    await sell([{ methodCode: 'pix_manual', amount: 10, externalPaymentId: 'M1' }]),
  ]
  const counted = expected()[0]!
  await close(counted)
  await open()
  expect(await cancelFromOffice(first.id)).toMatchObject({
    message: 'Devolva R$\u00a010,00 e registre a sangria.',
  })
  // Nobody stands at this till to hand the money over, so the open drawer keeps its 5 and the
  // message asks for the withdrawal to be entered by hand.
  expect(expected()).toEqual([counted, 5])
  expect(await cancelFromOffice(second.id)).toMatchObject({
    received: [{ name: 'PIX', amount: 10 }],
    message: 'Devolva R$\u00a010,00 por PIX: o programa não devolve.',
  })
  // An open register's own drawer follows its sale.
  const third = await sell()
  expect(await cancelFromOffice(third.id)).toMatchObject({ message: 'Entregue R$\u00a010,00 do caixa aberto.' })
  // The third sale had raised the open drawer to 15, and cancelling it brings that back to 5.
  expect(expected()).toEqual([counted, 5])
})

test('what was paid down for a debt is given back as a bill alone, also where its cancellation had stopped half way', async () => {
  const { id } = await sellOnCredit(shop)
  const [drawer] = expected()
  // Sets the state of an interrupted cancellation directly; the drawer must show the same figure
  // in it.
  shop.db.exec(`UPDATE sales SET status = 'refund_pending', updated_at = 'x' WHERE id = ${id}`)
  expect(expected()).toEqual([drawer])
  // The 20 already paid is told under credit while the cash part is 0, so the same money is not
  // named twice.
  expect(await cancel(id)).toMatchObject({ credit: { refundAmount: 20 }, cash: { amount: 0 } })
  expect(expected()).toEqual([drawer])
})

test('without an open register no drawer moves, and a corrected way of paying corrects the old one', async () => {
  const [first, second] = [await sell(), await sell()]
  const counted = expected()[0]!
  await close(counted)
  // With no register open there is no drawer to take the 10 from, and the closed one keeps its
  // count.
  expect(await cancel(first.id)).toMatchObject({ cash: { amount: 10, inDrawer: false } })
  expect(expected()).toEqual([counted])
  const methodId = shop.db.prepare("SELECT id FROM payment_methods WHERE code = 'pix_manual'").pluck().get() as number
  await shop.invoke('sales:change-payment-method', { saleId: second.id, methodId, reason: 'Foi PIX', pin: ritaPin })
  // No money moved here: the sale had never been cash, so the expected cash of the closed session
  // falls by 10 and no movement is written.
  expect(expected()).toEqual([counted - 10])
  expect(movements()).toEqual([])

  // Its difference is told alike by the history, the reports and the notices.
  shop.login(ritaPin)
  const { rows } = await shop.invoke('cash:history')
  // Counted cash stays as it was while 10 less is expected, which makes a surplus of 10.
  expect(rows).toMatchObject([{ difference: 10, session: { expected_amount: counted - 10, difference: 10 } }])
})

// The second case runs the same steps after the database was put back to an older form and
// upgraded, just before the way of paying is changed.
test.each([
  ['', () => {}],
  [', in a file of an older version', () => [leaveAsOlder(shop.db), upgrade(shop.db)]],
])(
  'a corrected way of paying takes back what a later register was to receive, also once that is closed%s',
  async (_, reopen) => {
    const { id } = await sell()
    const counted = expected()[0]!
    await close(counted)
    await open()
    await correct(id, 5)
    // The 40 for four more units is expected in the second register: 5 + 40 = 45.
    expect(expected()).toEqual([counted, 45])
    // The customer paid by card.
    await close(5)
    await open()
    const methodId = shop.db
      .prepare("SELECT id FROM payment_methods WHERE code = 'debit_manual'")
      .pluck()
      .get() as number
    const change = { saleId: id, methodId, reason: 'Foi débito', pin: ritaPin }
    reopen()
    // All of the sale stops being cash, so the 40 that was to come in is taken back whole, hence
    // the minus sign.
    expect(await shop.invoke('sales:change-payment-method', change)).toMatchObject({
      received: [],
      cash: { amount: -40, uncounted: true },
    })
    // The first register loses the 10 it had taken for the sale, the second falls from 45 to 5,
    // and the third, open now, is not touched.
    expect(expected()).toEqual([counted - 10, 5, 5])
    shop.login(ritaPin)
    const { rows } = await shop.invoke('cash:history')
    // The last two rows are the second and the first session: 5 counted against 5 expected, and 10
    // more counted than is now expected.
    expect(rows.slice(-2)).toMatchObject([{ session: { difference: 0 } }, { session: { difference: 10 } }])
  },
)

test('an undone receipt was never in its drawer, also where that is closed', async () => {
  await sellOnCredit(shop)
  shop.login(ritaPin)
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Dinheiro' })
  await shop.invoke('cash:close', { sessionId: 1, closingAmount: 60, authorizationPin: ritaPin })
  const undo = { creditSaleId: 1, installmentId: 1, status: 'open', pin: ritaPin, reason: 'Dívida errada' } as const
  await shop.invoke('credit:set-status', undo)
  const { rows, counts } = await shop.invoke('cash:history')
  // Closed with 60; once the receipt of 40 is undone only 20 is expected, so the difference is a
  // surplus of 40 and no shortage is counted.
  expect(rows).toMatchObject([{ difference: 40, session: { expected_amount: 20, difference: 40 } }])
  expect(counts.shortages).toBe(0)
})
