import { calendarDay } from '../../../common/dates'
import { positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { digitsOf } from '../../../common/text'
import { scheduleOperationalSync } from '../../changes/schedule'
import { accounts } from '../../database/schema/finance'
import { purchaseInvoices, purchases } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { financeChanged } from '../../finance/ledger/changed'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { purchaseById, storedInvoice } from '../archive/find'
import { moveInvoiceTotals } from './totals'

/** What the operator changed. A field that is missing keeps what is stored. */
type InvoiceHeaderChange = {
  id?: unknown
  number?: unknown
  series?: unknown
  model?: unknown
  issueDate?: unknown
  entryDate?: unknown
  issuerName?: unknown
  discount?: unknown
  freight?: unknown
  taxes?: unknown
  paymentTerms?: unknown
  notes?: unknown
}

/** Corrects what an invoice says about itself. Its bills take the new number and keep their amounts, paid or not. */
export function updatePurchaseInvoice({ id, ...changed }: InvoiceHeaderChange) {
  const invoice = storedInvoice(id)
  if (!invoice.purchase_id) throw new Error('Nota de entrada não encontrada.')
  const purchase = purchaseById(invoice.purchase_id)
  if (!purchase) throw new Error('Compra vinculada à nota não encontrada.')

  const given = <Value>(value: unknown, read: (value: unknown) => Value, stored: Value): Value =>
    value === undefined || value === null ? stored : read(value)
  const atMost = (length: number) => (value: unknown) => textOf(value).slice(0, length)
  const amount = (value: unknown) => soundAmount(roundCurrency(positive(value)))
  const number = given(changed.number, atMost(30), invoice.number)
  const series = given(changed.series, atMost(10), invoice.series)
  const issue_date = given(changed.issueDate, calendarDay, invoice.issue_date)
  const figures = {
    discount: given(changed.discount, amount, purchase.discount),
    freight: given(changed.freight, amount, purchase.freight),
    taxes: given(changed.taxes, amount, purchase.taxes),
  }
  const by = {
    discount: figures.discount - purchase.discount,
    freight: figures.freight - purchase.freight,
    taxes: figures.taxes - purchase.taxes,
  }
  if (by.discount > 0 && roundCurrency(purchase.total + by.freight + by.taxes - by.discount) < 0)
    throw new Error('O desconto é maior que o valor da nota. Confira os valores.')

  const { db } = state
  const { bills, ...totals } = db
    .transaction(() => {
      const updated_at = now()
      updateRow(db, purchases, purchase.id, {
        ...figures,
        invoice_number: number,
        invoice_series: series,
        issue_date,
        entry_date: given(changed.entryDate, calendarDay, purchase.entry_date) || businessDate(),
        payment_terms: given(changed.paymentTerms, atMost(1000), purchase.payment_terms),
        notes: given(changed.notes, atMost(4000), purchase.notes),
      })
      updateRow(db, purchaseInvoices, invoice.id, {
        model: given(changed.model, value => digitsOf(value).slice(0, 2) || '55', invoice.model),
        number,
        series,
        issue_date,
        issuer_name: given(changed.issuerName, atMost(180), invoice.issuer_name),
        updated_at,
      })
      const totals = moveInvoiceTotals(purchase.id, by, updated_at)
      const bills = number === invoice.number ? 0 : renumberBills(purchase.id, invoice.number, number, updated_at)
      audit(state.currentOperator?.id, 'purchase.invoice_updated', {
        invoiceId: invoice.id,
        purchaseId: purchase.id,
        number,
        series,
        total: totals.total,
      })
      return { ...totals, bills }
    })
    .immediate()
  if (bills) financeChanged('purchase-invoice')
  scheduleOperationalSync('dos dados da nota recebida')
  return { ok: true as const, id: invoice.id, purchaseId: purchase.id, ...totals }
}

/** Answers how many there are. */
function renumberBills(purchaseId: number, before: string | null, number: string | null, stamp: string): number {
  const { db } = state
  const bills = statement<RowOf<typeof accounts>>(db, 'SELECT * FROM accounts WHERE purchase_id = ?').all(purchaseId)
  for (const { id, type, description, document_number } of bills) {
    const named = document_number || before || String(purchaseId)
    updateRow(db, accounts, id, {
      document_number: number,
      description: type === 'payable' ? renumbered(description, named, number || String(purchaseId)) : description,
      updated_at: stamp,
    })
  }
  return bills.length
}

/** "NF-e 1 • parcela 1/2": the first number that is the invoice's whole, and no other. */
export function renumbered(description: string, before: string, number: string): string {
  const literal = before.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
  return description.replace(new RegExp(`(?<![\\p{L}\\p{N}])${literal}(?![\\p{L}\\p{N}])`, 'u'), () => number)
}
