import { randomBytes, randomUUID } from 'node:crypto'
import { type Fields, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { normalizedImportHeader } from '../../common/text'
import { getCurrentOpenCashSession, openCashSessionById } from '../cash/sessions'
import { saleItems, salePayments, sales } from '../database/schema/sales'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { businessTime, businessTimezone, now } from '../frame/clock'
import { state } from '../frame/state'
import type { PaymentMethod } from '../payments/methods'
import { reportDb } from '../returns/report-db'
import { isCreditPayment } from './credit-payments'
import { creditSaleOpenBalance } from './open-balance'

type SaleRow = RowOf<typeof sales>
type SaleItemRow = RowOf<typeof saleItems>

type Receipt = {
  customerId: number | null
  /** The sale that made the debt; none for money that pays no sale. */
  sourceSaleId: number | null
  creditSaleId: number | null
  amount: number
  paymentMethod: string
  paymentDate: string
  receiptNumber: string
  /** Without an id where a provider confirmed the payment. */
  approver: { id: number | null; name: string; role: string }
  stamp?: string
  /** It was paid ahead at a restaurant's table, and lies in the drawer that received it there. */
  tablePartialId?: number
}
export type ReceiptSale = { saleId: number; saleNumber: string; reused?: true }

/** The receipt of money that was paid down with the goods themselves. */
export const downPaymentReceipt = (saleUuid: string | null, paymentId: number) => `REC-IMED-${saleUuid}-${paymentId}`

/**
 * Books money received on store credit as a sale of its own, so that cash register and reports count it on that day. The
 * same receipt is booked once, however often it is asked for. Part of the transaction that stores the payment.
 */
export function createCreditReceiptSale(receipt: Receipt): ReceiptSale | undefined {
  const { db } = state
  const { receiptNumber, creditSaleId, stamp = now() } = receipt
  const amount = roundCurrency(receipt.amount)
  if (amount <= 0 || wasReversed(receiptNumber)) return undefined
  const known = statement<ReceiptSale>(
    db,
    `SELECT id AS saleId, number AS saleNumber FROM sales
     WHERE external_payment_id = ? AND sale_type IN ('credit_receipt', 'debt_payment')`,
  ).get(receiptNumber)
  if (known) return { ...known, reused: true }

  const customer = statement<Fields>(db, 'SELECT * FROM customers WHERE id = ?').get(receipt.customerId)
  // What came back of the goods since is not paid for any more.
  const source = receipt.sourceSaleId
    ? statement<SaleRow>(reportDb(), 'SELECT * FROM sales WHERE id = ?').get(receipt.sourceSaleId)
    : undefined
  const share = source ? Math.min(1, amount / saleBase(source, creditSaleId, amount)) : 0
  const kind = methodClass(receipt.paymentMethod)
  const method = matchingMethod(kind, receipt.paymentMethod)
  const operator = state.currentOperator
  const saleNumber = receiptSaleNumber(receipt)

  const saleId = insertRow(db, sales, {
    number: saleNumber,
    customer_id: receipt.customerId,
    cash_session_id: cashSessionOf(receiptNumber, stamp, source),
    subtotal: amount,
    total: amount,
    gross_total: amount,
    ...resultOf(amount, share, source),
    payment_method: method?.code ?? kind,
    created_at: stamp,
    updated_at: stamp,
    business_date: receipt.paymentDate,
    business_time: businessTime(stamp),
    business_timezone: businessTimezone(),
    operator_id: receipt.approver.id ?? operator?.id ?? null,
    operator_name: receipt.approver.name || operator?.name || '',
    operator_username: operator?.username ?? '',
    operator_role: operator?.role || receipt.approver.role,
    customer_name: textOf(customer?.name),
    customer_document: textOf(customer?.document),
    customer_email: textOf(customer?.email),
    customer_phone: textOf(customer?.whatsapp) || textOf(customer?.phone),
    sale_channel: 'receivable',
    sale_origin: 'credit_receipt',
    sale_type: 'credit_receipt',
    parent_sale_id: source?.id ?? null,
    external_payment_id: receiptNumber,
    sync_uuid: randomUUID(),
  })
  insertRow(db, salePayments, {
    sale_id: saleId,
    payment_method_id: method?.id ?? null,
    method_code: method?.code ?? kind,
    method_name: method?.name ?? receipt.paymentMethod,
    amount,
    received_amount: amount,
    net_amount: amount,
    external_payment_id: receiptNumber,
    created_at: stamp,
    payer_name: textOf(customer?.name) || 'Cliente',
    table_partial_id: receipt.tablePartialId ?? null,
  })
  if (source) copyItems(source.id, saleId, share)
  return { saleId, saleNumber }
}

/** Of what the goods have cost, a receipt has its part. */
function resultOf(amount: number, share: number, source?: SaleRow) {
  const cost = roundCurrency((source?.product_cost_total ?? 0) * share)
  const tax = roundCurrency((source?.tax_total ?? 0) * share)
  return {
    product_cost_total: cost,
    tax_total: tax,
    net_revenue: roundCurrency(amount - tax),
    net_profit: roundCurrency(amount - cost - tax),
  }
}

/** A sale on credit has other goods than were typed: what came in for it has paid for these. Part of the caller's transaction. */
export function receiptsFollowGoods(sourceSaleId: number, creditSaleId: number, stamp: string): void {
  const { db } = state
  const source = statement<SaleRow>(db, 'SELECT * FROM sales WHERE id = ?').get(sourceSaleId)!
  const receipts = statement<{ id: number; total: number }>(
    db,
    `SELECT id, total FROM sales WHERE parent_sale_id = ? AND sale_type IN ('credit_receipt', 'debt_payment')
       AND status = 'completed'`,
  ).all(sourceSaleId)
  for (const { id, total } of receipts) {
    const share = Math.min(1, total / saleBase(source, creditSaleId, total))
    updateRow(db, sales, id, { ...resultOf(total, share, source), synced_at: null, updated_at: stamp })
    statement(db, 'DELETE FROM sale_items WHERE sale_id = ?').run(id)
    copyItems(sourceSaleId, id, share)
  }
}

/**
 * The drawer that the money came into: of the cashier at hand, else of the one who sold the goods and still counts. A
 * payment that was confirmed later, or is booked after the fact, must not be missing in somebody's drawer.
 */
function cashSessionOf(receiptNumber: string, stamp: string, source?: SaleRow): number | null {
  const sold = source?.cash_session_id ?? null
  if (sold && receiptNumber.startsWith('REC-IMED-')) return sold
  const own = getCurrentOpenCashSession()
  if (own && own.opened_at <= stamp) return own.id
  return sold && openCashSessionById(sold) ? sold : null
}

/** "REC-CAR-20260731-1234567-0AF3": what kind of debt was paid, when, and something that no other register makes. */
function receiptSaleNumber({ paymentMethod, paymentDate, creditSaleId }: Receipt): string {
  const booklet = statement<{ booklet_enabled: number }>(
    state.db,
    'SELECT booklet_enabled FROM credit_sales WHERE id = ?',
  ).get(creditSaleId)
  const kind = methodClass(paymentMethod) === 'boleto' ? 'BOL' : booklet?.booklet_enabled ? 'CAR' : 'FIA'
  const taken = statement(state.db, 'SELECT 1 FROM sales WHERE number = ?')
  // Many installments are paid at once, several in one millisecond: two that drew alike would refuse them all.
  for (;;) {
    const time = String(Date.now()).slice(-7)
    const drawn = randomBytes(2).toString('hex').toUpperCase()
    const number = `REC-${kind}-${paymentDate.replaceAll('-', '')}-${time}-${drawn}`
    if (!taken.get(number)) return number
  }
}

const wasReversed = (receiptNumber: string): boolean =>
  !!statement(
    state.db,
    `SELECT 1 FROM credit_status_reversals r JOIN credit_payments p ON p.id = r.payment_id WHERE p.receipt_number = ?`,
  ).get(receiptNumber)

/** Everything that is paid for a sale in the end; a receipt counts for its part of the sale's cost. */
function saleBase(source: SaleRow, creditSaleId: number | null, amount: number): number {
  const sum = (sql: string, id: number | null) => statement<{ sum: number }>(state.db, sql).get(id)?.sum ?? 0
  const base =
    sum(
      `SELECT SUM(p.amount) AS sum FROM sale_payments p WHERE p.sale_id = ? AND NOT ${isCreditPayment('p')}`,
      source.id,
    ) +
    sum('SELECT SUM(amount) AS sum FROM credit_payments WHERE credit_sale_id = ?', creditSaleId) +
    (creditSaleId ? creditSaleOpenBalance(creditSaleId) : 0)
  const due = () => sum('SELECT total_due AS sum FROM credit_sales WHERE id = ?', creditSaleId)
  return Math.max(0.01, base || due() || source.total || amount)
}

const classes: [word: string, kind: string][] = [
  ['boleto', 'boleto'],
  ['pix', 'pix'],
  ['debito', 'debit'],
  ['credito', 'credit_card'],
  ['dinheiro', 'cash'],
  ['transfer', 'transfer'],
]

export function methodClass(name: string): string {
  const plain = normalizedImportHeader(name)
  if (plain === 'credito de devolucao') return 'customer_credit'
  return classes.find(([word]) => plain.includes(word))?.[1] ?? 'other'
}

const matchingMethod = (kind: string, name: string): PaymentMethod | undefined =>
  statement<PaymentMethod>(
    state.db,
    `SELECT * FROM payment_methods
     WHERE active = 1 AND (kind = @kind OR code = @code OR lower(name) = lower(@name))
     ORDER BY quick_access DESC, id LIMIT 1`,
  ).get({ kind: kind === 'debit' ? 'debit_card' : kind, code: kind, name })

/** The receipt shows which goods it paid for; their stock moved with the first sale. */
function copyItems(sourceId: number, saleId: number, share: number): void {
  const { db } = state
  const lines = statement<SaleItemRow>(
    reportDb(),
    'SELECT * FROM sale_items WHERE sale_id = ? AND product_id IS NOT NULL ORDER BY id',
  ).all(sourceId)
  for (const line of lines)
    if (line.quantity * share > 0.000001)
      insertRow(db, saleItems, {
        sale_id: saleId,
        product_id: line.product_id,
        description: line.description,
        quantity: line.quantity * share,
        unit_price: line.unit_price,
        cost: line.cost,
        total: roundCurrency(line.total * share),
        keyed_by_sale: 1,
      })
}
