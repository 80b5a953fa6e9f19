import { textOf } from '../../../common/fields'
import { notTriedYet } from '../../../common/fiscal/not-tried-yet'
import { attachSaleContext as attachVehicle } from '../../../modules/autoparts/main/vehicle-context'
import { assertUnreservedStock, attachDelivery, gasCheckSaleContext522 } from '../../../modules/gas/main/sale-hooks'
import { attachSaleContext as attachPets } from '../../../modules/petshop/main/sale-context'
import { attachSale } from '../../../modules/repairs/main/order-sale'
import { durably } from '../../database/durable'
import { salePayments, type sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { enterFiscalQueue } from '../../fiscal/queue/queue'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { convertQuoteToSale } from '../../quotes/checkout'
import { redeem } from '../../returns/customer-credit'
import { settleTable } from '../../tables/checkout'
import { notePurchase, savedCustomer } from '../checkout/buyer'
import type { Checkout } from '../checkout/checkout'
import { consumeDiscountAuthorization } from '../checkout/discount-authorization'
import { besides } from './besides'
import { assertUnusedCharges, linkCardTerminal, paymentRows, storeCredit } from './payment-rows'
import { nextSaleNumber } from './sale-number'
import { insertSale } from './sale-row'
import { storeLine } from './store-line'

export type SaleRow = RowOf<typeof sales>
export type StoredSale = {
  sale: SaleRow
  creditSaleId: number | null
  petshopFiscal: Record<string, unknown> | null
  replay: boolean
}

/** The sale that a request id has already made; a cancelled one does not count. */
export const saleOfRequest = (requestId: string): SaleRow | undefined =>
  requestId
    ? statement<SaleRow>(
        state.db,
        "SELECT * FROM sales WHERE request_id = ? AND COALESCE(request_id, '') <> '' AND status <> 'cancelled'",
      ).get(requestId)
    : undefined

/** Stores a checked sale with everything that follows from it, or nothing at all. */
export const storeSale = (checkout: Checkout): StoredSale => durably(state.db, () => storeWithin(checkout, now()))

/** Fails with whatever would refuse the sale, and stores nothing: it is written whole and taken back. */
export function tryOutSale(checkout: Checkout): void {
  const { db } = state
  db.exec('BEGIN IMMEDIATE')
  try {
    storeWithin(checkout, now())
  } finally {
    // A failing disk may have taken it back already.
    if (db.inTransaction) db.exec('ROLLBACK')
  }
}

/** Writes to the database and touches nothing else: a sale is also tried out, and taken back. */
function storeWithin(checkout: Checkout, stamp: string): StoredSale {
  const { db } = state
  const { payload, operator, requestId, quoteId, table, lines, results, credit, fiscal, token } = checkout
  gasCheckSaleContext522(token)
  besides(checkout, 'Reserva de estoque', () => assertUnreservedStock(lines, token?.orderId ?? 0))
  const known = saleOfRequest(requestId)
  if (known) return { sale: known, creditSaleId: null, petshopFiscal: null, replay: true }
  assertUnusedCharges(checkout.payments, requestId)
  const { authorization } = checkout
  if (authorization)
    besides(checkout, 'Autorização do desconto', () => consumeDiscountAuthorization(authorization, stamp))

  const saved = checkout.saveCustomer && besides(checkout, 'Cadastro do cliente', () => savedCustomer(checkout))
  const customer = saved || checkout.customer
  if (credit && !customer) throw new Error('Para vender fiado, selecione ou cadastre o cliente.')
  const payments = paymentRows(checkout, customer, stamp)
  const number = nextSaleNumber()
  const saleId = insertSale(number, checkout, customer, payments, stamp)
  const sale = { id: saleId, number, business_date: businessDate(stamp) }

  for (const payment of checkout.payments)
    if (payment.method.code === 'customer_credit')
      redeem({
        token: payment.creditToken,
        amount: payment.amount,
        customerId: customer?.id ?? null,
        saleId,
        stamp,
      })
  const settled = { surchargeAmount: checkout.surcharge.amount, discount: checkout.discount, total: checkout.total }
  if (quoteId) convertQuoteToSale(quoteId, { saleId, number, onCredit: !!credit, lines, ...settled, stamp })
  if (checkout.technicalOrderId)
    attachSale(checkout.technicalOrderId, { id: saleId, number, stamp }, { subtotal: checkout.subtotal, ...settled })

  for (const [index, line] of lines.entries()) storeLine(checkout, sale, line, results[index]!, customer, stamp)
  const paymentIds = payments.map(payment => insertRow(db, salePayments, { ...payment, sale_id: saleId }))
  linkCardTerminal(checkout.payments, saleId, stamp)

  const creditSaleId = credit && customer ? storeCredit(checkout, sale, customer, payments, paymentIds, stamp) : null
  if (table) settleTable(table, saleId, operator, stamp)
  if (customer) notePurchase(customer.id, checkout.total, stamp)
  attachVehicle(saleId, payload.vehicleContext, stamp)
  const petshopFiscal = attachPets(saleId, payload.petshopContext, { stamp, operatorId: operator.id })
  attachDelivery(saleId, { token, delivery: payload.deliveryCheckout524 })
  if (fiscal.required)
    enterFiscalQueue({
      saleId,
      documentType: fiscal.documentType,
      error: notTriedYet.sold,
      forcePending: true,
    })
  if (authorization)
    audit(authorization.approver_id, 'sale.discount_consumed', {
      saleId,
      saleNumber: number,
      operatorId: operator.id,
      manualDiscount: checkout.manualDiscount,
      token: textOf(payload.discountAuthorizationToken).slice(-8),
    })
  audit(operator.id, 'sale.created', { saleId, number, total: checkout.total })
  const stored = statement<SaleRow>(db, 'SELECT * FROM sales WHERE id = ?').get(saleId)!
  return { sale: stored, creditSaleId, petshopFiscal, replay: false }
}
