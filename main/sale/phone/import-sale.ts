import { isDateOnly, normalizeBusinessTimezone } from '../../../common/dates'
import { type Fields, isSet, listOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { roundCurrency, soundAmount } from '../../../common/money'
import { cents, decimals } from '../../../common/pricing/rounding'
import { anyOpenCashSession } from '../../cash/sessions'
import { stockRebase } from '../../changes/stock-rebase'
import { customers } from '../../database/schema/customers'
import { salePayments, sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, businessTime, businessTimezone, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { storeGoods } from '../../sales-history/corrections/goods'
import type { CommandResult } from '../../sync/commands/command'
import { paidAhead } from '../../tables/open-bill'
import { type ChargedTable, chargedBefore, chargedTable, closeTable } from '../../tables/phone/charged'
import { tableSalePart, tooMuch } from '../../tables/sale-part'
import { notePurchase } from '../checkout/buyer'
import { withSurcharge } from '../pricing/totals'
import { notePaidTwice } from '../store/paid-twice'
import { type PaymentRow, partialRow, storeCredit } from '../store/payment-rows'
import { netColumns, resultColumns } from '../store/sale-row'
import { agree, chargeOf } from './charge'
import { debtorOf, markAsPhoneCredit, phoneCreditPlan } from './debt'
import { phoneResults, soldLines } from './lines'
import { paidLater, paymentRow, phonePayments, wholePayment } from './payments'

/**
 * Enters a sale that a phone has made. It is paid and its goods are gone, so neither stock nor a credit limit refuses it
 * any more. The cloud has it already: it does not travel back.
 */
export function importSale(payload: Fields): CommandResult {
  const uuid = textOf(payload.syncUuid) || textOf(payload.id)
  const asked = textOf(payload.number)
  if (!uuid || !asked) throw new Error('Venda móvel sem identificação.')
  const known = statement<{ id: number; number: string }>(
    state.db,
    'SELECT id, number FROM sales WHERE sync_uuid = ?',
  ).get(uuid)
  if (known) return { duplicate: true, saleId: known.id, number: known.number }
  const items = listOf(payload.items)
  if (!items.length) throw new Error('Venda móvel sem produtos.')

  const soldAt = momentOf(payload)
  const table = isSet(payload.tableCheckout) ? chargedTable(payload, soldAt) : null
  const number = freeNumber(asked)
  const operator = operatorOf(payload)
  const { id, before, tableClosed, beyond } = store({ payload, uuid, number, items, soldAt, table, operator })
  leaveStockToLedger(id)
  audit(null, 'mobile.sale_imported', {
    ...{ saleId: id, number, operator: operator.name, source: 'android_native' },
    ...{ tableId: table?.bill.id ?? 0, tableCode: table?.code ?? '' },
  })
  const imported = { saleId: id, number, imported: true, source: 'mobile', tableClosed }
  const paidTwice = before?.says ?? (table && tooMuch(table.bill, beyond.ahead, beyond.dishes))
  if (!paidTwice) return imported
  // A phone names no more of the bill than its table.
  const document = { part: tableSalePart.name, origin: null }
  notePaidTwice({ id, number }, paidTwice, before ? { documentLost: true, document, heldBy: before.saleId } : {})
  return { ...imported, paidTwice, ...(before && { paidBySaleId: before.saleId }) }
}

function momentOf({ createdAt, soldAt, paidAt }: Fields): string {
  const moment = Date.parse([createdAt, soldAt, paidAt].map(textOf).find(Boolean) ?? '')
  return Number.isNaN(moment) ? now() : new Date(moment).toISOString()
}

/** Another sale may have the number: phones and registers count on their own. */
function freeNumber(asked: string): string {
  const taken = statement(state.db, 'SELECT 1 FROM sales WHERE number = ?')
  let number = asked
  for (let ending = 2; taken.get(number); ending++) number = `${asked}-${ending}`
  return number
}

function operatorOf(payload: Fields) {
  const sent = recordOf(payload.operator)
  const field = (name: string, loose: string) => textOf(sent[name]) || textOf(payload[loose])
  return {
    name: field('name', 'operatorName') || 'Caixa móvel',
    username: field('username', 'operatorUsername'),
    role: field('role', 'operatorRole') || 'cashier',
  }
}

function businessMoment(payload: Fields, soldAt: string) {
  const zone = textOf(payload.businessTimezone)
  const timezone = zone ? normalizeBusinessTimezone(zone) : businessTimezone()
  return {
    business_date: isDateOnly(payload.businessDate) ? payload.businessDate : businessDate(soldAt, timezone),
    business_time: textOf(payload.businessTime) || businessTime(soldAt, timezone),
    business_timezone: timezone,
  }
}

type PhoneSale = {
  payload: Fields
  uuid: string
  number: string
  items: readonly Fields[]
  soldAt: string
  table: ChargedTable | null
  operator: ReturnType<typeof operatorOf>
}

function store({ payload, uuid, number, items, soldAt, table, operator }: PhoneSale) {
  const { db } = state
  const stamp = now()
  const priced = soldLines(items)
  const goods = soundAmount(roundCurrency(priced.reduce((sum, line) => sum + line.total, 0)))
  const asked = phonePayments(payload)
  const { total: charged, paidBefore } = chargeOf(payload, asked, goods, table)
  const before = table && chargedBefore(table, soldAt, charged)
  // The phone has charged the rest of a bill: what was paid ahead lies with the other sale, and comes here if that one goes.
  const total = before && charged < goods ? before.total : charged
  soundAmount(total)
  // What was charged beyond the goods, a service for example, is part of each line, as in every sale.
  const surcharge = Math.max(0, roundCurrency(total - goods))
  const lines = withSurcharge(priced, { amount: surcharge })
  const gross = roundCurrency(goods + surcharge)

  const payments = asked.length ? asked : [wholePayment(payload, roundCurrency(charged - paidBefore))]
  const principal = roundCurrency(payments.filter(paidLater).reduce((sum, { amount }) => sum + amount, 0))
  const debtor = principal > 0 ? debtorOf(payload, stamp) : null
  const buyer = recordOf(payload.customer)
  const name = textOf(debtor?.name) || textOf(buyer.name) || textOf(payload.customerName)
  const ahead = table?.bill.partials ?? []
  const rows: PaymentRow[] = [
    // Of what guests had paid the phone may have heard nothing: then it lies with this sale until they have it back.
    ...ahead.map(partial => partialRow(partial, soldAt)),
    ...payments.map(payment => paymentRow(payment, payload, name, soldAt)),
  ]
  const results = phoneResults(lines, gross, total)
  const figures = resultColumns(total, lines, results, rows)
  const costs = { ...figures, product_cost_total: cents(payload.productCost) || figures.product_cost_total }
  const moment = businessMoment(payload, soldAt)
  const id = insertRow(db, sales, {
    number,
    sync_uuid: uuid,
    // To the cloud a kit is a plain product: it hears from here which parts have left the shelf in its place.
    synced_at: total !== charged || lines.some(line => line.autopartsKitComponents.length) ? null : soldAt,
    cash_session_id: anyOpenCashSession()?.id ?? null,
    subtotal: gross,
    gross_total: gross,
    discount: roundCurrency(gross - total),
    surcharge_amount: surcharge,
    surcharge_percent: decimals((surcharge / goods) * 100, 6),
    surcharge_mode: surcharge ? 'fixed' : 'percent',
    surcharge_value: surcharge,
    total,
    ...costs,
    ...netColumns(total, costs),
    payment_method: rows.length > 1 ? 'mixed' : rows[0]!.method_code,
    external_payment_id: textOf(payload.paymentId),
    ...(debtor
      ? {
          ...{ status: 'credit_receivable', payment_status: 'pending' },
          ...{ sale_type: 'credit_origin', sale_origin: 'credit_sale' },
        }
      : { sale_origin: 'mobile' }),
    created_at: soldAt,
    updated_at: stamp,
    ...moment,
    operator_name: operator.name,
    operator_username: operator.username,
    operator_role: operator.role,
    customer_id: debtor?.id ?? null,
    customer_name: name,
    customer_document: textOf(debtor?.document) || textOf(buyer.document),
    customer_email: textOf(buyer.email) || textOf(debtor?.email),
    customer_phone: textOf(debtor?.whatsapp) || textOf(debtor?.phone),
    table_id: table?.bill.id ?? null,
    table_partial_paid_total: paidAhead(ahead),
  })
  storeGoods({ id }, lines, results, { number, stamp, allowNegative: true })
  const paymentIds = rows.map(row => insertRow(db, salePayments, { ...row, sale_id: id }))
  if (debtor) {
    const credit = phoneCreditPlan(payload, principal, debtor)
    const seller = { id: null, name: operator.name, role: operator.role }
    const sale = { id, number, business_date: moment.business_date }
    const creditSaleId = storeCredit({ credit, agreed: true, operator: seller }, sale, debtor, rows, paymentIds, soldAt)
    markAsPhoneCredit(creditSaleId, uuid, payload, operator)
    notePurchase(debtor.id, total, soldAt)
    updateRow(db, customers, debtor.id, { updated_at: stamp })
  }
  const tableClosed = table ? closeTable(table, { id, soldAt }, operator, stamp) : false
  // What the phone has charged beyond the bill that was closed for it; below 0 what it hadn't heard of.
  const dishes =
    table?.bill.itemIds.length && !agree(goods, table.due, items.length) ? roundCurrency(goods - table.due) : 0
  return { id, before, tableClosed, beyond: { dishes, ahead: roundCurrency(paidAhead(ahead) - paidBefore) } }
}

/** The cloud's stock may have reached this computer without the goods that were just taken from it: it is read again. */
function leaveStockToLedger(saleId: number): void {
  const from = statement<number | null>(
    state.db,
    `SELECT min(COALESCE(NULLIF(cloud_stock_revision, 0), cloud_revision)) FROM products WHERE cloud_revision > 0 AND id IN (
       SELECT product_id FROM sale_items WHERE sale_id = @saleId
       UNION SELECT u.component_product_id FROM sale_items i JOIN sale_item_recipe_usage u ON u.sale_item_id = i.id
       WHERE i.sale_id = @saleId)`,
  )
    .pluck()
    .get({ saleId })
  if (typeof from === 'number') stockRebase.mark(from - 1)
}
