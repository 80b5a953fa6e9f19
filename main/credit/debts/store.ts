/*
 * Stores a debt from a sheet or typed in by hand as three layers: a sale with a total of zero, a
 * credit that points to it, and the installments. The order matters, because each layer needs the
 * id of the one before. The schedule module fills in the agreement columns and adds the
 * installments. No transaction is opened here, so the caller must hold one, or a failure halfway
 * would leave a sale without its schedule.
 */
import { randomBytes, randomUUID } from 'node:crypto'
import { type Fields, textOf } from '../../../common/fields'
import { creditSales } from '../../database/schema/credit'
import { sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { businessDate, businessTime, businessTimezone } from '../../frame/clock'
import { state } from '../../frame/state'
import { creditSale } from '../status/credit-sale'
import { type Agreement, rebuildImportedDebtSchedule } from './schedule'

type Debt = {
  source: 'imported' | 'manual_debt'
  customerId: number
  amount: number
  /** Names the debt from one import to the next. */
  importKey: string
  reference: string
  /** What the sheet said of installments and days; none for a note typed in by hand. */
  importedTerms?: string
  note: string
  agreement: Agreement
  approver: { id: number | null; name: string }
}

export type StoredDebt = { creditSaleId: number; saleId: number; saleNumber: string }

/**
 * Indexed by the source of the debt, so a new source needs an entry here as well as in the type.
 */
const kinds = {
  imported: { number: 'DIV-IMP', method: 'Fiado importado', type: 'imported_debt', channel: 'import' },
  manual_debt: { number: 'DIV-MAN', method: 'Fiado lançado manualmente', type: 'manual_debt', channel: 'manual' },
}

/**
 * Two bytes make four hex digits, such as 0A3F.
 */
export const randomCode = (): string => randomBytes(2).toString('hex').toUpperCase()

/**
 * A debt that no sale here made. It hangs on a sale of nothing, so that it is received, listed and reminded like any other;
 * neither stock nor revenue moves. Part of the caller's transaction.
 */
export function storeDebt(debt: Debt, stamp: string): StoredDebt {
  const { db } = state
  const { source, customerId, approver } = debt
  // The customer must exist: the result is used without a check.
  const customer = statement<Fields>(db, 'SELECT * FROM customers WHERE id = ?').get(customerId)!
  const phone = textOf(customer.whatsapp) || textOf(customer.phone)
  const kind = kinds[source]
  // A key that begins abcdef0123456789 gives DIV-MAN-ABCDEF01234567 for a manual debt.
  const wanted = `${kind.number}-${debt.importKey.slice(0, 14).toUpperCase()}`
  // Different keys can share their first 14 characters, so a number already in use gets a random
  // ending.
  const taken = statement(db, 'SELECT 1 FROM sales WHERE number = ?').get(wanted)
  const saleNumber = taken ? `${wanted}-${randomCode()}` : wanted
  const times = { created_at: stamp, updated_at: stamp }
  const saleId = insertRow(db, sales, {
    number: saleNumber,
    customer_id: customerId,
    customer_name: textOf(customer.name),
    customer_document: textOf(customer.document),
    subtotal: 0,
    total: 0,
    payment_method: kind.method,
    payment_status: 'pending',
    status: 'imported_debt',
    sale_type: kind.type,
    sale_channel: kind.channel,
    sale_origin: 'customer_debt',
    sync_uuid: randomUUID(),
    business_date: businessDate(stamp),
    business_time: businessTime(stamp),
    business_timezone: businessTimezone(),
    ...times,
  })
  // The balance and terms stored here are what the next import compares its row with. If both are
  // the same, upsertImportedCustomerDebt leaves the debt alone, even if payments were received
  // meanwhile.
  const creditSaleId = insertRow(db, creditSales, {
    sale_id: saleId,
    customer_id: customerId,
    first_due_date: debt.agreement.nextDueDate,
    whatsapp: phone,
    note: debt.note,
    authorized_by: approver.id,
    authorized_by_name: approver.name,
    source,
    external_reference: debt.reference,
    import_key: debt.importKey,
    last_imported_balance: debt.amount,
    last_imported_terms: debt.importedTerms ?? '',
    ...times,
  })
  // The credit is read back because the schedule needs the whole row with its id, not just the
  // values inserted above.
  rebuildImportedDebtSchedule(creditSale(creditSaleId)!, debt.amount, debt.agreement, stamp)
  return { creditSaleId, saleId, saleNumber }
}
