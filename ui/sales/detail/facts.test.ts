/*
 * Pins down the figures and wording that the sale views take from `facts`: prices without the
 * surcharge, what is still owed, who may change or cancel a sale, and the hints of a card payment.
 * The functions are called on small plain records, with no rendering and no database.
 */
import { expect, test } from 'vitest'
import { goodsAsShown } from '../../../common/selling/goods-as-shown'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { cardsOf, debtFacts, itemFacts, kindOf, paymentLines } from './facts'

/**
 * Fills in an empty sale around the given parts, which win over the defaults. The cast lets a test
 * name only the fields it is about.
 */
const detail = (parts: object) =>
  ({ sale: {}, items: [], payments: [], credit: null, returnables: [], ...parts }) as never as SaleDetailAnswer

test('a surcharge stands beside the prices of the shelf, not in them', () => {
  // The subtotal of 110 already holds the surcharge of 10, so the base is 100, and 100 + 10 - 5
  // gives the total of 105.
  const sale = { total: 105, subtotal: 110, surcharge_percent: 10, surcharge_amount: 10, discount: 5 }
  const [item] = goodsAsShown(sale, [{ quantity: 2.5, unit_price: 11, total: 27.5 }])
  // 11 without its 10 percent is 10, and 2.5 times 10 is 25, not the stored 27.5.
  expect(itemFacts(item!)).toMatchObject({
    quantity: '2,5',
    price: 10,
    total: 25,
  })
  expect(cardsOf(detail({ sale })).total).toEqual({
    value: '105,00',
    hint: 'Base 100,00 • Acréscimo + 10,00 • Desconto - 5,00',
  })
})

test('what is owed counts the installments, not what was paid when the goods were taken', () => {
  // `receivedTotal` is 20 but the installment has no money yet, so all 80 stay open. Subtracting
  // the 20 would wrongly give 60.
  const credit = { id: 1, total_due: 80, receivedTotal: 20, receiptMethods: [], installmentsList: [{ paid_amount: 0 }] }
  expect(debtFacts(detail({ credit }))).toMatchObject({ open: 80, status: 'A receber' })
  // Now the installment itself holds 80, and 80 - 80 leaves 0. With no booklet enabled, the title
  // takes the `Fiado` wording.
  const paid = { ...credit, status: 'paid', receiptMethods: ['pix'], installmentsList: [{ paid_amount: 80 }] }
  expect(debtFacts(detail({ credit: paid }))).toMatchObject({ open: 0, title: 'Fiado pago' })
  expect(debtFacts(detail({ credit: paid }))?.text).toMatch(/^Recebido por PIX\. 1 parcela/)
})

/**
 * A sale of another register: its id starts with `remote:` and `access` says that this device is
 * not its origin.
 */
const elsewhere = { sale: { id: 'remote:a1', status: 'completed' }, access: { isOriginDevice: false, saleUuid: 'a1' } }
// Each row gives the sale, whether the Host's administrator looks at it, and whether payment and
// cancelling are open to him. Being the Host opens both for a sale of another register, but
// neither for an online order.
test.each([
  ['here', { sale: { id: 4, status: 'completed' } }, false, [true, true]],
  ['cancelled', { sale: { id: 4, status: 'cancelled' } }, false, [false, false]],
  ['at another register', elsewhere, false, [false, false]],
  ['at another register, seen by the Host', elsewhere, true, [true, true]],
  ['an online order', { sale: { id: 'online:4', status: 'completed' } }, true, [false, false]],
])('a sale %s: who may change its payment and cancel it', (_, sale, host, [payment, cancel]) =>
  expect(
    [kindOf(sale, host).obstacle('correct payment'), kindOf(sale, host).obstacle('cancel')].map(why => !why),
  ).toEqual([payment, cancel]),
)

// The record has no card brand, authorization code or received amount. Those parts must drop out
// without leaving a stray separator or an empty hint.
test('a card payment carries what the terminal said', () => {
  const card = {
    method_name: 'Crédito',
    installments: 3,
    fee_amount: 1.5,
    amount: 90,
    tef_nsu: '77',
    tef_card_last4: '1234',
  }
  expect(paymentLines(card, {}).hints).toEqual(['3 parcelas • taxa 1,50', 'final 1234 • NSU 77'])
})
