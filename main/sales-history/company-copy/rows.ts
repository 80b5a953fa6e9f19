import { wholeDate } from '../../../common/dates'
import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { roundCurrency } from '../../../common/money'
import { workShiftCode } from '../../../common/people/work-shifts'
import { businessDate, businessTime } from '../../frame/clock'
import { sellersHere } from './sellers'
import { asSold, first, inColumns, toldItem, toldPayment } from './told'

/** How many payments, and how many lines, a copied sale has numbers for. */
const mostParts = 10_000

type Numbers = { id: number; session: number }

const reais = (cents: unknown): number => roundCurrency(numberOf(cents) / 100)

/** Open is what the cloud knows to have begun and not to have ended: a sale may arrive before its session, or have none. */
const isOpen = (row: Fields): boolean =>
  textOf(row.cash_session_local_id) !== '' && textOf(row.cash_opened_at) !== '' && !textOf(row.cash_closed_at)

export const copiedSession = (row: Fields, id: number): Fields => ({
  id,
  device_fingerprint: textOf(row.device_id),
  device_name: textOf(row.device_name),
  register_code: textOf(row.register_code),
  // The cloud tells its name; whoever looks for the shift has its code.
  work_shift: workShiftCode(row.shift_label),
  operator_name: textOf(row.operator_name),
  opened_at: textOf(row.cash_opened_at) || textOf(row.sold_at),
  closed_at: textOf(row.cash_closed_at) || null,
  status: isOpen(row) ? 'open' : 'closed',
})

/** What is left of a sale after its returns, by the names of its columns. */
function countedFigures({ status, total, grossTotal, ...sent }: Fields): string {
  const figures = {
    ...{ total, subtotal: grossTotal, gross_total: grossTotal, discount: sent.discount },
    surcharge_amount: sent.surchargeAmount,
    product_cost_total: sent.productCost,
    payment_fee_total: sent.paymentFees,
    tax_total: sent.taxTotal,
    net_revenue: sent.netRevenue,
    net_profit: sent.profit,
  }
  const amounts = Object.entries(figures).map(([name, amount]) => [name, roundCurrency(numberOf(amount))])
  return JSON.stringify({ status: textOf(status), ...Object.fromEntries(amounts) })
}

const hadReturns = (row: Fields) => isRecord(recordOf(row.payload).returnAdjustment447)

/** What the register has done with the sale. To the company's reports one of which all came back is a cancelled one. */
export const soldStatus = (row: Fields): string =>
  textOf(hadReturns(row) ? asSold(recordOf(row.payload)).status : row.sale_status) || 'completed'

export function copiedSale(row: Fields, { id, session }: Numbers): Fields {
  const sent = asSold(recordOf(row.payload))
  const soldAt = textOf(row.sold_at) || textOf(sent.createdAt)
  const hasReturns = hadReturns(row)
  const status = soldStatus(row)
  // The cloud's cents may be those of its reports.
  const amount = (cents: string, name: string) => (hasReturns ? roundCurrency(sent[name]) : reais(row[cents]))
  const gross = amount('gross_cents', 'grossTotal')
  return {
    ...inColumns(sent),
    id,
    counted: hasReturns ? countedFigures(recordOf(row.payload)) : null,
    sync_uuid: textOf(row.local_uuid),
    number: textOf(row.sale_number),
    status,
    total: amount('total_cents', 'total'),
    ...{ subtotal: gross, gross_total: gross, discount: amount('discount_cents', 'discount') },
    net_revenue: amount('net_revenue_cents', 'netRevenue'),
    net_profit: amount('profit_cents', 'profit'),
    product_cost_total: amount('product_cost_cents', 'productCost'),
    payment_fee_total: amount('payment_fee_cents', 'paymentFees'),
    tax_total: amount('tax_cents', 'taxTotal'),
    surcharge_amount: numberOf(sent.surchargeAmount),
    customer_name: textOf(row.customer_name),
    operator_name: textOf(row.operator_name),
    payment_method: textOf(row.payment_method),
    payment_status:
      textOf(first(sent, 'paymentStatus', 'payment_status')) ||
      (status === 'credit_receivable' ? 'pending' : 'approved'),
    created_at: soldAt,
    // A phone's sale comes without them. After nine in the evening the instant's own text has tomorrow's date.
    business_date: wholeDate(sent.businessDate) || businessDate(soldAt),
    business_time: textOf(sent.businessTime) || businessTime(soldAt),
    cash_session_id: session,
    // People and customers have other numbers at each register.
    ...{ operator_id: null, customer_id: null, parent_sale_id: null },
    ...sellersHere(sent),
    sale_type: textOf(sent.saleType) || 'sale',
    sale_channel: textOf(sent.saleChannel) || 'pos',
    origin_device_id: textOf(row.device_id),
    origin_device_name: textOf(row.device_name),
    origin_register_code: textOf(row.register_code),
  }
}

export const copiedPayments = (row: Fields, sale: number): Fields[] =>
  partsOf(row, 'payments', sale).map(({ id, sent }) => ({ ...toldPayment(sent), id, sale_id: sale }))

export const copiedItems = (row: Fields, sale: number): Fields[] =>
  partsOf(row, 'items', sale).map(({ id, sent }) => ({ ...toldItem(sent), id, sale_id: sale }))

const partsOf = (row: Fields, list: 'payments' | 'items', sale: number) =>
  listOf(asSold(recordOf(row.payload))[list])
    .slice(0, mostParts)
    .map((sent, at) => ({ id: sale * mostParts - at, sent }))

export function copiedNote(row: Fields, sale: number): Fields | null {
  const { fiscalStatus, fiscalNumber, fiscalAccessKey, fiscalProtocol } = recordOf(row.payload)
  if (!textOf(fiscalStatus)) return null
  return {
    ...{ id: sale, sale_id: sale, status: textOf(fiscalStatus), document_type: 'nfce' },
    ...{ number: textOf(fiscalNumber), access_key: textOf(fiscalAccessKey), protocol: textOf(fiscalProtocol) },
  }
}
