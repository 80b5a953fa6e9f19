/*
 * Holds what each cleanup does to the tables. Sales, fiscal history and suppliers are deleted as
 * rows, while products and customers stay as inactive rows without their codes or personal data,
 * so that history can still point to them. These functions run many statements on the shared
 * connection and open no transaction themselves: the caller must provide one, with the link
 * indexes in place, or a failure halfway leaves the data half cleaned. The full wipe first uses
 * the special handling of sales, pets and photos, and then empties the operational tables.
 */
import { isDateOnly } from '../../common/dates'
import { emptyStock } from '../catalog/price-and-stock/stock'
import { forgetHostIds } from '../computer/host-ids'
import { deviceRoleState } from '../computer/role'
import { statement } from '../database/statements'
import { forgetDeliveryAnswers } from '../delivery/answers'
import { removeCarPhotos } from '../finance/purge/kept-files'
import { forgetPets } from '../finance/purge/pets'
import { now } from '../frame/clock'
import { setSettings } from '../frame/settings'
import { state } from '../frame/state'
import { forgetOrderCustomers, forgetOrdersSoFar } from '../online-orders/forget'
import { operational } from './operational'
import { cleanupCount, deleteTableRows } from './rows'

export type Period = { startDate?: string; endDate?: string }

/**
 * The business day if one is recorded, otherwise the first ten characters of the creation time: ''
 * with '2024-03-05T23:10:00' gives '2024-03-05'. The preview uses the same expression, so it
 * counts the very sales that a period would remove.
 */
export const saleDate = "COALESCE(NULLIF(business_date, ''), substr(created_at, 1, 10))"
/**
 * Comparing the dates as text is enough, because year, month and day stand in that order. The same
 * day twice is a valid period of one day.
 */
export function assertPeriod({ startDate, endDate }: Period): void {
  if (!isDateOnly(startDate) || !isDateOnly(endDate)) throw new Error('Informe o período inicial e final das vendas.')
  if (startDate > endDate) throw new Error('A data inicial não pode ser posterior à data final.')
}

/** Removes the sales of these days with all that hangs on them. Stock and cash stay as they were counted. */
export function cleanupSalesBetween(start: string, end: string): number {
  // BETWEEN takes in both the first and the last day.
  return removeSales(`${saleDate} BETWEEN ? AND ?`, [start, end])
}

/**
 * Removes the sales that meet the condition and returns how many went, not counting the rows that
 * went with them. The steps before the last deletions handle tables that need more than the
 * general rule of deleteTableRows, and they must run while the sales, their items and their debts
 * can still be looked up.
 */
function removeSales(condition: string, values: readonly unknown[] = []): number {
  const { db } = state
  // The ids are read once and travel as one JSON text, such as '[7,9]', which json_each unfolds.
  // Any number of sales thus needs a single parameter for each use.
  const sales = JSON.stringify(
    statement(db, `SELECT id FROM sales WHERE ${condition}`)
      .pluck()
      .all(...values),
  )
  if (sales === '[]') return 0
  const ofThem = (column: string) => `${column} IN (SELECT value FROM json_each(?))`
  // These accounts are reached only through installments and credit sales, so their ids are noted
  // while that path still leads to the sale. They are deleted last.
  const accounts = JSON.stringify(
    statement(
      db,
      `SELECT DISTINCT account_id FROM credit_installments WHERE account_id IS NOT NULL
         AND credit_sale_id IN (SELECT id FROM credit_sales WHERE ${ofThem('sale_id')})`,
    )
      .pluck()
      .all(sales),
  )
  // A quote outlives its sale and goes back to being unconverted.
  statement(db, `UPDATE service_quotes SET sale_id = NULL, converted_at = NULL WHERE ${ofThem('sale_id')}`).run(sales)
  // The condition has two placeholders, so the list is passed twice.
  deleteTableRows('table_partial_payments', `${ofThem('partial_sale_id')} OR ${ofThem('final_sale_id')}`, [
    sales,
    sales,
  ])
  deleteTableRows('tef_transactions', ofThem('sale_id'), [sales])
  const debts = `credit_sale_id IN (SELECT id FROM credit_sales WHERE ${ofThem('sale_id')})`
  deleteTableRows('credit_sale_cancellations', debts, [sales])
  // Nobody is to be asked for money that they no longer owe.
  deleteTableRows('reminders', debts, [sales])
  deleteTableRows('credit_status_reversals', `payment_id IN (SELECT id FROM credit_payments WHERE ${debts})`, [sales])
  // An UPDATE reads all old values before it sets any, so sale_id 7 moves to removed_sale_id
  // although the same statement clears it.
  const repaired = `technical_service_orders SET removed_sale_id = sale_id, sale_id = NULL WHERE ${ofThem('sale_id')}`
  statement(db, `UPDATE ${repaired}`).run(sales)
  const delivered = `order_id IN (SELECT id FROM gas_orders522 WHERE ${ofThem('sale_id')})`
  // These rows are found through gas_orders522, so they must go before the orders do.
  for (const table of ['gas_order_items522', 'gas_stock_reservations524', 'gas_events522'])
    deleteTableRows(table, delivered, [sales])
  deleteTableRows('gas_orders522', ofThem('sale_id'), [sales])
  // A return goes on without its sale, and so does the credit that the customer got for it.
  const soldLines = `sale_item_id IN (SELECT id FROM sale_items WHERE ${ofThem('sale_id')})`
  // Found through sale_items, hence before the sales are deleted.
  deleteTableRows('sale_return_lines447', soldLines, [sales])
  for (const table of ['customer_credit_redemptions447', 'fashion_exchanges'])
    deleteTableRows(table, ofThem('sale_id'), [sales])
  for (const table of ['customer_credit_authorizations447', 'customer_balance_authorizations530'])
    deleteTableRows(table, ofThem('used_sale_id'), [sales])
  const removed = deleteTableRows('sales', ofThem('id'), [sales])
  deleteTableRows('accounts', ofThem('id'), [accounts])
  return removed
}

/**
 * Adds up the same two tables that the preview counts as fiscalDocuments.
 */
export function cleanupFiscalHistory(): number {
  return deleteTableRows('fiscal_retry_queue') + deleteTableRows('fiscal_documents')
}

/** Another company's records find nothing here any more: copied again, they are made anew. */
const forgetBranchLinks = (...kinds: string[]) =>
  deleteTableRows('branch_maps514', 'kind IN (SELECT value FROM json_each(?))', [JSON.stringify(kinds)])

/** The catalog goes, the products stay: what was sold still has its name. */
export function cleanupProducts(): number {
  // Counted first, since the updates below leave no product active. Products that were inactive
  // already are changed too, but not counted.
  const count = cleanupCount('products', 'active <> 0')
  const emptied = "active = 0, barcode = NULL, sku = '', updated_at = @stamp"
  const stamp = now()
  statement(state.db, `UPDATE product_variants SET ${emptied}`).run({ stamp })
  statement(state.db, `UPDATE products SET ${emptied}, deleted_at = @stamp`).run({ stamp })
  emptyStock()
  deleteTableRows('stock_alerts')
  deleteTableRows('catalog_sync_conflicts')
  forgetBranchLinks('products', 'variants')
  return count
}

/**
 * Builds the SET list of an UPDATE: blank('plate', 'vin') gives plate = '', vin = ''. The names go
 * into the SQL as they are, so they must be fixed texts from the code.
 */
const blank = (...columns: string[]) => columns.map(column => `${column} = ''`).join(', ')

/**
 * Gives an SQL expression, not a value: the JSON in that column with only the buyer's name
 * replaced.
 */
const withoutBuyer = (receipt: string) => `json_set(${receipt}, '$.sale.customer', 'Cliente removido')`

/** What customers wrote about their orders, as the cloud last told it. */
const forgetMessages = () => deleteTableRows('settings', "key GLOB 'fast_remote_order_messages_*'")

/** Who the customers were is forgotten, here and wherever it was copied to. What was sold and owed stays. */
export function cleanupCustomers(): number {
  // Taken before the last statement makes every customer inactive.
  const count = cleanupCount('customers', 'active <> 0')
  const removed = "customer_id = NULL, customer_name = 'Cliente removido'"
  // Shared by two tables: sales carry these fields with the prefix customer_, and customers carry
  // them bare. A field added here must exist in both, and in host_sales544 as well.
  const person = ['document', 'email', 'phone', 'address', 'number', 'complement', 'neighborhood', 'city', 'city_code']
  const onSale = [...person, 'name', 'state', 'zip_code', 'reference', 'state_registration']
  // Runs while the vehicles still have their photo_path, which the statements below blank.
  removeCarPhotos()
  // Each copy of a customer's data needs its own statement here, and a new column with such data
  // needs one too. Unlike deleteTableRows, these do not skip a missing table: it would stop the
  // whole cleanup. The iif around a JSON field makes sure that details is read as JSON only on
  // rows of the named actions, since SQLite may test the parts of an AND in any order. An empty
  // checkout_json is passed over for a like reason: empty text is not valid JSON.
  for (const sql of [
    `UPDATE sales SET customer_id = NULL, ${blank(...onSale.map(field => `customer_${field}`))}
     WHERE customer_id IS NOT NULL OR COALESCE(customer_name, '') <> ''`,
    `UPDATE service_quotes SET ${removed}, ${blank('customer_document', 'customer_phone', 'customer_email')}
     WHERE customer_id IS NOT NULL`,
    `UPDATE service_appointments SET ${removed} WHERE customer_id IS NOT NULL`,
    'UPDATE service_work_orders SET customer_id = NULL WHERE customer_id IS NOT NULL',
    'UPDATE service_contracts SET customer_id = NULL WHERE customer_id IS NOT NULL',
    `UPDATE host_sales544 SET ${blank(...onSale.map(field => `customer_${field}`))} WHERE COALESCE(customer_name, '') <> ''`,
    "UPDATE host_sale_payments544 SET payer_name = '' WHERE COALESCE(payer_name, '') <> ''",
    `UPDATE host_history544 SET detail = json_remove(detail, '$.customer_name', '$.payload.customerName',
       '$.payload.originalSale447.customerName', '$.payload.receiptSnapshot')`,
    `UPDATE customer_returnables SET customer_name = 'Cliente removido', ${blank('customer_document', 'customer_phone')}`,
    `UPDATE product_returns SET customer_name = 'Cliente removido', ${blank('customer_document', 'customer_phone')}
     WHERE COALESCE(customer_name, '') <> ''`,
    // The money of those who were deleted for good is kept beside the ledger, with their names.
    ...['', 'finance_history_'].flatMap(kept => [
      `UPDATE ${kept}credit_sales SET ${blank('whatsapp')}`,
      `UPDATE ${kept}credit_payments SET allocation_json = '[]'`,
      `UPDATE ${kept}accounts SET person = 'Cliente removido'
       WHERE customer_id IS NOT NULL OR (category = 'Troca de mercadoria' AND description LIKE 'TROCA-%')`,
    ]),
    `UPDATE cash_movements SET counterparty_name = 'Cliente removido' WHERE counterparty_type = 'customer'
       OR purpose_code IN ('customer_refund', 'customer_refund_reversal', 'exchange')`,
    "UPDATE internal_consumptions SET subject_name = 'Cliente removido' WHERE subject_type = 'customer'",
    `UPDATE audit_logs SET details = json_set(details, '$.subjectName', 'Cliente removido')
     WHERE iif(action = 'consumption.created', details ->> 'subjectType', '') = 'customer'`,
    `UPDATE audit_logs SET details = json_set(details, '$.counterpartyName', 'Cliente removido')
     WHERE iif(action IN ('cash.withdrawal', 'cash.supply'), details ->> 'counterpartyType', '') = 'customer'`,
    `UPDATE fashion_exchanges SET receipt_json = ${withoutBuyer('receipt_json')}`,
    `UPDATE audit_logs SET details = ${withoutBuyer('details')} WHERE action = 'fashion.exchange'`,
    `UPDATE product_return_outbox SET payload_json = json_remove(json_set(payload_json, '$.customerName',
       'Cliente removido', '$.customerDocument', '', '$.customerPhone', ''), '$.customerMetadata')
     WHERE iif(json_valid(payload_json), payload_json ->> 'customerName', NULL) IS NOT NULL`,
    `UPDATE returns_waiting SET row_json = json_remove(row_json, ${['Name', 'Document', 'Phone', 'Metadata']
      .map(field => `'$.customer${field}', '$.customer_${field.toLowerCase()}'`)
      .join(', ')})`,
    `UPDATE sale_payments SET ${blank('payer_name')} WHERE COALESCE(payer_name, '') <> ''`,
    `UPDATE table_partial_payments SET ${blank('payer_name')}`,
    `UPDATE restaurant_tables SET ${blank('customer_name')}`,
    `UPDATE technical_service_orders SET ${removed}, ${blank('customer_phone', 'customer_document', 'device_password')}`,
    `UPDATE gas_orders522 SET customer_id = NULL, customer_json = '{"name":"Cliente removido"}',
       checkout_json = iif(checkout_json = '', '', json_remove(json_set(checkout_json, '$.customerName', 'Cliente removido',
         '$.customerDocument', ''), ${[
           'Phone',
           'Address',
           'Number',
           'Complement',
           'Neighborhood',
           'City',
           'CityCode',
           'State',
           'ZipCode',
         ]
           .map(field => `'$.customer${field}'`)
           .join(', ')}, '$.customerId'))`,
    `UPDATE preparation_tickets SET ${blank('customer_name')}`,
    `UPDATE autoparts_work_orders SET ${removed}, ${blank('customer_phone', 'plate')}`,
    'UPDATE autoparts_warranties SET customer_id = NULL WHERE customer_id IS NOT NULL',
    `UPDATE autoparts_customer_vehicles SET active = 0, ${blank('plate', 'renavam', 'vin', 'notes', 'photo_path')}`,
    `UPDATE autoparts_sale_context SET ${blank('plate', 'vin', 'notes')}`,
    `UPDATE autoparts_quote_context SET ${blank('plate', 'vin', 'notes')}`,
    // As the next look at the debt names them: what it would change is told once more.
    `UPDATE reminders SET title = 'Cobrar dívida • Cliente removido #' || customer_id
     WHERE source = 'credit_debt' AND customer_id IS NOT NULL`,
  ])
    statement(state.db, sql).run()
  forgetOrderCustomers()
  forgetMessages()
  forgetDeliveryAnswers()
  // Messages with another status stay.
  deleteTableRows('company_whatsapp_pending', "status = 'pending'")
  deleteTableRows('storefront_customer_links')
  forgetPets()
  forgetBranchLinks('customers')
  deleteTableRows('gas_customer_preferences526')
  deleteTableRows('customer_debt_receipts458')
  // Only batches of money received go; those with another type, or with none, are kept.
  deleteTableRows('finance_payment_batches', "json_extract(result_json, '$.type') = 'receivable'")
  // What the customers table holds beyond the shared list above.
  const contact = [
    'whatsapp',
    'phone_alt',
    'zip_code',
    'state',
    'reference',
    'state_registration',
    'tags',
    'birth_date',
    'notes',
  ]
  // The row and its id stay, so accounts and debts still find their customer. The id keeps the
  // names apart: customer 12 becomes 'Cliente removido #12', the same name that the debt reminders
  // were given above.
  statement(
    state.db,
    `UPDATE customers SET name = 'Cliente removido #' || id, ${blank(...person, ...contact)}, taxpayer_indicator = 9,
       credit_limit = 0, credit_balance = 0, last_purchase_at = NULL, total_spent = 0, purchase_count = 0, active = 0,
       updated_at = ?`,
  ).run(now())
  return count
}

/**
 * Deletes all suppliers and their purchases, active or not, but returns the number of active ones,
 * as the preview shows it: with 2 active and 1 inactive, 3 rows go and the answer is 2.
 */
export function cleanupSuppliers(): number {
  const count = cleanupCount('suppliers', 'active <> 0')
  // The products stay and lose only their supplier.
  statement(state.db, 'UPDATE products SET supplier_id = NULL WHERE supplier_id IS NOT NULL').run()
  for (const table of ['purchase_items', 'purchase_invoices', 'purchases', 'supplier_products', 'suppliers'])
    deleteTableRows(table)
  forgetBranchLinks('suppliers')
  return count
}

/** Back to an empty shop that keeps its company, its people and its settings. */
export function cleanupEverything(): void {
  // What the online store was told of the products stays: it has yet to hear that they are gone.
  forgetOrdersSoFar()
  // A full wipe deletes these as well, because settings as a table is kept and these keys would
  // stay in it.
  forgetMessages()
  forgetDeliveryAnswers()
  // Without a period, so that a sale goes whatever its day. It comes before the general loop
  // because it also removes the accounts of the debts and resets quotes and repairs.
  removeSales('TRUE')
  forgetPets()
  removeCarPhotos()
  // What is still to be answered stays: the cloud would have it done again, in the empty shop.
  deleteTableRows('remote_commands_done', 'answered_at IS NOT NULL')
  // With withLinked, rows that merely refer to a deleted row are deleted too, and so on down the
  // links, even in tables that are not on the list. Before adding a table to operational, look at
  // what refers to it.
  for (const table of operational) deleteTableRows(table, 'TRUE', [], { withLinked: true })
  // What the Host sent it sends again. A Host keeps its list of what it sent: by that the others hear what is gone.
  if (deviceRoleState().role !== 'terminal') return
  // Only a terminal gets this far. The known ids and the revision go back together, since either
  // one alone would still speak of records that are no longer here.
  forgetHostIds()
  setSettings({ host_master_revision: '0', catalog_force_reconcile: '1' })
}
