/*
 * Enters a sale that happened on an earlier day. The request is checked and priced first, then the
 * sale, its payment, its goods and an audit entry are written in one durable step, and only after
 * that are the catalog, the screens and the sync told. Two times run through it: the moment of the
 * sale dates its rows and number, while the present one marks when they were changed. Stock moves
 * only if the request asks for it.
 */
import { randomUUID } from 'node:crypto'
import { businessLocalDateTimeToIso } from '../../../common/dates'
import { numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { calculatePaymentMethodFee } from '../../../common/pricing/method-fees'
import { afterCatalogChange } from '../../catalog/after-change'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { salePayments, sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, businessTime, businessTimezone, now } from '../../frame/clock'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import { activePaymentMethod, type PaymentMethod } from '../../payments/methods'
import { lineResults } from '../../sale/pricing/totals'
import type { SaleLine } from '../../sale/sale-line'
import { saleAllowsNegativeStock, validateSaleStockPolicy } from '../../sale/stock/stock-policy'
import { feeColumns } from '../../sale/store/payment-rows'
import { nextSaleNumber } from '../../sale/store/sale-number'
import { resultColumns } from '../../sale/store/sale-row'
import { saleDetails } from '../details'
import { backdatedLines } from './backdated-lines'
import { customerCreditRefusal } from './debt'
import { storeGoods } from './goods'
import { reasonOf } from './reason'

export type BackdatedSaleRequest = {
  /** "2026-07-25" and "14:30" on the shop's clock. */
  businessDate: string
  businessTime: string
  items: readonly { productId: number; quantity: number; unitPrice?: number; variantId?: number }[]
  discount?: number
  paymentMethodId: number
  installments?: number
  /** The goods have not been taken out of the stock yet. */
  adjustStock?: boolean
  customerName?: string
  reason: string
}

/** Writes a sale into the day on which it happened. No register has it, no drawer moves and no note is issued. */
export function createBackdatedSale(request: BackdatedSaleRequest) {
  const items = Array.isArray(request?.items) ? request.items : []
  if (!items.length) throw new Error('Adicione pelo menos um produto à venda retroativa.')
  const soldAt = momentOf(request)
  const reason = reasonOf(request.reason)
  // The reason needs five characters once reasonOf has dealt with it.
  if (reason.length < 5) throw new Error('Informe o motivo do lançamento retroativo.')
  const method = methodOf(request)
  const lines = backdatedLines(items)

  const subtotal = soundAmount(roundCurrency(lines.reduce((sum, line) => sum + line.total, 0)))
  // The discount is capped at the subtotal, so 25 off a sale of 20 gives a total of 0 and never a
  // negative one.
  const discount = Math.min(subtotal, roundCurrency(positive(request.discount)))
  const total = roundCurrency(subtotal - discount)
  const adjustStock = request.adjustStock === true
  const { id, number } = durably(state.db, () =>
    store({ request, lines, method, soldAt, subtotal, discount, total, adjustStock, reason }),
  )

  // Product ids are passed on only if stock has moved; lines without an id drop out. The
  // announcements from here on come after the write, so a sale that fails to store announces
  // nothing.
  const ids = adjustStock ? lines.flatMap(line => line.id ?? []) : []
  afterCatalogChange({ ids, reason: 'da venda retroativa', source: 'backdated-sale' })
  push('commerce:changed', { source: 'backdated-sale', saleId: id })
  syncLocalDataInBackground()
  const sale = saleDetails(id)
  return { ok: true as const, sale, saleId: id, number, total, adjustStock, fiscalAllowed: false as const }
}

/** Clocks of two computers differ by a little. */
const ahead = 5 * 60_000
/**
 * Compared as text with an ISO time in UTC: "1999-12-31T15:00:00.000Z" sorts before it, while
 * "2000-01-01T00:00:00.000Z" sorts after it, being the longer string.
 */
const oldest = '2000-01-01'

function momentOf(request: BackdatedSaleRequest): string {
  // Cut to "2026-07-25" and "23:30", so seconds or a time behind the date do not matter.
  const [date, time] = [textOf(request.businessDate).slice(0, 10), textOf(request.businessTime).slice(0, 5)]
  const soldAt = businessLocalDateTimeToIso(date, time, businessTimezone())
  if (Date.parse(soldAt) > Date.now() + ahead) throw new Error('Venda retroativa não pode ter data futura.')
  if (soldAt < oldest) throw new Error('Escolha uma data posterior a 01/01/2000.')
  return soldAt
}

/**
 * Store credit is refused because the request carries no terms for a debt, and the payment is
 * written as received in full. Customer credit is refused by its code, as its kind does not tell
 * it apart here.
 */
function methodOf({ paymentMethodId }: BackdatedSaleRequest): PaymentMethod {
  const method = activePaymentMethod(paymentMethodId, '')
  if (!method) throw new Error('Escolha uma forma de pagamento ativa.')
  if (method.kind === 'credit')
    throw new Error(
      'Para fiado/convênio, use o módulo Fiados. A venda retroativa aceita dinheiro, Pix, cartão ou método manual.',
    )
  if (method.code === 'customer_credit') throw new Error(customerCreditRefusal)
  return method
}

/**
 * What is settled before anything is written. The total is the subtotal less the discount, both
 * rounded, and soldAt is an ISO time in UTC.
 */
type Backdated = {
  request: BackdatedSaleRequest
  lines: readonly SaleLine[]
  method: PaymentMethod
  soldAt: string
  subtotal: number
  discount: number
  total: number
  adjustStock: boolean
  reason: string
}

/**
 * Runs inside durably. The sale's row goes first, because the payment, the goods and the audit
 * entry need its id.
 */
function store(sale: Backdated): { id: number; number: string } {
  const { db } = state
  const { request, lines, method, soldAt, total, adjustStock, reason } = sale
  const stamp = now()
  const operator = state.currentOperator
  const allowNegative = saleAllowsNegativeStock()
  // Checked before a number is drawn or a row written, and only if goods are to leave the stock.
  if (adjustStock) validateSaleStockPolicy(lines, { allowNegative })

  // The day is read back from the moment on the shop's clock: 02:30 UTC on the 26th is still
  // 2026-07-25 there, and the number then starts with VR20260725.
  const day = businessDate(soldAt)
  const number = nextSaleNumber('VR', day)
  // The fee is taken on the total after discount, with missing or zero installments counted as 1.
  // The same columns go into the sale's results and the payment's row, so the two agree.
  const fee = feeColumns(calculatePaymentMethodFee(method, total, numberOf(request.installments) || 1))
  const results = lineResults(lines, sale.subtotal, total)
  const customer = textOf(request.customerName).slice(0, 200) || 'Consumidor final'
  // No cash session is given, which keeps the sale out of every drawer's sum.
  const id = insertRow(db, sales, {
    number,
    sync_uuid: `retro-${randomUUID()}`,
    subtotal: sale.subtotal,
    gross_total: sale.subtotal,
    discount: sale.discount,
    total,
    ...resultColumns(total, lines, results, [fee]),
    payment_method: method.code,
    created_at: soldAt,
    updated_at: stamp,
    business_date: day,
    business_time: businessTime(soldAt),
    business_timezone: businessTimezone(),
    operator_id: operator?.id ?? null,
    operator_name: operator?.name ?? '',
    operator_username: operator?.username ?? '',
    operator_role: operator?.role || 'admin',
    customer_name: customer,
    sale_origin: 'retroactive_admin',
  })
  // A single payment covers the whole total, and the amount received equals it, so there is no
  // change to give.
  insertRow(db, salePayments, {
    sale_id: id,
    payment_method_id: method.id,
    method_code: method.code,
    method_name: method.name,
    amount: total,
    received_amount: total,
    ...fee,
    provider: method.provider || 'manual',
    created_at: soldAt,
    payer_name: customer,
  })
  // The word before the number ends up in the movements' reason, "Venda retroativa VR…", by which
  // backdateMovements finds them. Change one and the other must follow. False in the last place
  // leaves the stock alone.
  storeGoods({ id }, lines, results, adjustStock && { number: `retroativa ${number}`, stamp, allowNegative })
  // Has to follow storeGoods, which writes the movements that are given their earlier date here.
  if (adjustStock) backdateMovements(number, lines, soldAt)
  // The reason is kept here alone; neither the sale's row nor the payment's holds it.
  audit(operator?.id, 'sale.retroactive_created', {
    saleId: id,
    number,
    businessDate: day,
    businessTime: businessTime(soldAt),
    reason,
    adjustStock,
    total,
    products: lines.map(line => ({ id: line.id, quantity: line.quantity, unitPrice: line.unit_price })),
  })
  return { id, number }
}

/** The goods left on that day. Their products changed today, and that is what other computers go by. */
const backdateMovements = (number: string, lines: readonly SaleLine[], soldAt: string) =>
  statement(
    state.db,
    `UPDATE stock_adjustments SET created_at = @soldAt
     WHERE product_id IN (SELECT value FROM json_each(@ids)) AND reason = @reason`,
  ).run({ soldAt, ids: JSON.stringify(lines.map(line => line.id)), reason: `Venda retroativa ${number}` })
