import type { Fields } from '../../../common/fields'
import { removeInstallments } from '../../credit/installment'
import { hasLiveCharge } from '../../credit/live-charge'
import { recalculateOrEnd } from '../../credit/status/credit-sale'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { forgetCustomersOfReturns } from '../../returns/forget-customers'
import { keepInHistory } from './history'
import { removeCarPhotos } from './kept-files'
import { assertNoPetCredits, forgetPets } from './pets'
import { leaveTombstones } from './tombstones'

export type FinancePurgeImpact = {
  customers: number
  accounts: number
  installments: number
  booklets: number
  /** Bank slips and Pix charges that the provider would still collect. */
  activeCharges: number
  paidSalesPreserved: true
}

/** Ids as the text of a list: one value to bind, however many there are. */
type Ids = string

const among = (column: string) => `${column} IN (SELECT value FROM json_each(?))`

function idsOf(table: string, condition: string, ...values: Ids[]): Ids {
  const ids = statement<{ id: number }, Ids[]>(state.db, `SELECT id FROM ${table} WHERE ${condition}`).all(...values)
  return JSON.stringify(ids.map(({ id }) => id))
}

const countOf = (ids: Ids): number => (JSON.parse(ids) as number[]).length

type Selected = { customerIds?: readonly number[]; accountIds?: readonly number[] }

/**
 * Everything that customers owe or paid, and entries of the ledger with the installments behind them. Records of customers
 * are found by their ids, also when they themselves are gone already.
 */
function recordsOf({ customerIds = [], accountIds = [] }: Selected) {
  const given = JSON.stringify(customerIds)
  const entries = JSON.stringify(accountIds)
  const creditSales = idsOf('credit_sales', among('customer_id'), given)
  const installments = idsOf(
    'credit_installments',
    `${among('credit_sale_id')} OR ${among('account_id')}`,
    creditSales,
    entries,
  )
  const mirrored = `id IN (SELECT account_id FROM credit_installments WHERE ${among('id')})`
  return {
    customers: idsOf('customers', among('id'), given),
    creditSales,
    installments,
    accounts: idsOf(
      'accounts',
      `${among('id')} OR ${among('customer_id')} OR ${mirrored}`,
      entries,
      given,
      installments,
    ),
  }
}

type Records = ReturnType<typeof recordsOf>

const impactOf = ({ customers, creditSales, installments, accounts }: Records): FinancePurgeImpact => ({
  customers: countOf(customers),
  accounts: countOf(accounts),
  installments: countOf(installments),
  booklets: countOf(creditSales),
  activeCharges: statement<Fields>(
    state.db,
    `SELECT booklet_payment_id, booklet_payment_status, booklet_admin_note FROM credit_installments
     WHERE ${among('id')}`,
  )
    .all(installments)
    .filter(hasLiveCharge).length,
  paidSalesPreserved: true,
})

/** What would go with these customers for good. Writes nothing. */
export const financePurgeImpact = (selected: Selected): FinancePurgeImpact => impactOf(recordsOf(selected))

/**
 * Deletes customers with everything that they owe; part of the caller's transaction. Money that was paid stays in the
 * history, and their sales stay as they are, without a name.
 */
export const purgeCustomers = (customerIds: readonly number[]) => purge({ customerIds })

/** The same for entries of the ledger alone, with the installments that they mirror. A debt goes with its last one. */
export const purgeLedgerEntries = (accountIds: readonly number[]) => purge({ accountIds })

type Purging = {
  /** The Host did it already and asked its provider then: nothing is asked here. */
  replica?: boolean
}

/** Both at once, or what the Host has purged. */
export function purge(selected: Selected, { replica = false }: Purging = {}) {
  const records = recordsOf(selected)
  const impact = impactOf(records)
  if (impact.activeCharges && !replica)
    throw new Error(
      'Há boleto ou Pix ainda ativo no provedor. Confirme o cancelamento bancário e atualize a cobrança antes de excluir.',
    )
  const customers = JSON.stringify(selected.customerIds ?? [])
  deleteRecords(records, customers)
  if (impact.customers) detachCustomers(records.customers)
  run(`DELETE FROM customers WHERE ${among('id')}`, records.customers)
  leaveTombstones('customers', records.customers)
  leaveTombstones('accounts', records.accounts)
  return {
    ok: true as const,
    count: impact.customers || impact.accounts,
    impact,
    definitive: true as const,
    paidSalesPreserved: true as const,
  }
}

const run = (sql: string, ...values: string[]) => statement(state.db, sql).run(...values)

type Debt = { id: number; customer_id: number; sale_id: number }

function deleteRecords({ creditSales: named, installments, accounts }: Records, customers: Ids): void {
  const { db } = state
  const creditSales = idsOf(
    'credit_sales',
    `${among('id')} OR id IN (SELECT credit_sale_id FROM credit_installments WHERE ${among('id')})`,
    named,
    installments,
  )
  const debts = statement<Debt>(db, `SELECT id, customer_id, sale_id FROM credit_sales WHERE ${among('id')}`).all(
    creditSales,
  )
  const receipts = idsOf(
    'credit_payments',
    `${among('installment_id')} OR ${among('customer_id')}`,
    installments,
    customers,
  )
  const payments = idsOf('account_payments', among('account_id'), accounts)
  const paid = idsOf(
    'accounts',
    `${among('id')} AND (paid_amount <> 0 OR id IN (SELECT account_id FROM account_payments))`,
    accounts,
  )
  const paidInstallments = idsOf(
    'credit_installments',
    `${among('id')} AND (${among('account_id')} OR id IN (SELECT installment_id FROM credit_payments))`,
    installments,
    paid,
  )
  const paidSales = idsOf(
    'credit_sales',
    `id IN (SELECT credit_sale_id FROM credit_installments WHERE ${among('id')})`,
    paidInstallments,
  )
  keepInHistory(db, 'accounts', paid)
  keepInHistory(db, 'account_payments', payments)
  keepInHistory(db, 'credit_sales', paidSales)
  keepInHistory(db, 'credit_installments', paidInstallments)
  keepInHistory(db, 'credit_payments', receipts)

  run(`DELETE FROM customer_store_credit_movements WHERE ${among('customer_id')}`, customers)
  run(
    `UPDATE customer_store_credit_movements SET credit_payment_id = NULL WHERE ${among('credit_payment_id')}`,
    receipts,
  )
  run(`DELETE FROM credit_payments WHERE ${among('id')}`, receipts)
  removeInstallments(JSON.parse(installments))
  run(`DELETE FROM account_payments WHERE ${among('id')}`, payments)
  run(`DELETE FROM accounts WHERE ${among('id')}`, accounts)
  run(
    `DELETE FROM credit_sales WHERE ${among('id')} AND id NOT IN (SELECT credit_sale_id FROM credit_installments)`,
    creditSales,
  )
  for (const debt of debts) recalculateOrEnd(debt)
}

type Link = { name: string; required: number; goesAlong: number }

/** What keeps a customer, by the name that people find it under. */
const shownAs: Record<string, string> = { customer_returnables: 'Devoluções, “Vasilhames”' }

/** Every other record forgets these customers, those of the verticals included. What cannot do without them stops it. */
function detachCustomers(customers: Ids): void {
  const waiting = statement<{ name: string }>(
    state.db,
    `SELECT name FROM customers WHERE ${among('id')} AND id IN
       (SELECT customer_id FROM gas_orders522 WHERE status IN ('waiting', 'in_transit'))`,
  ).get(customers)
  if (waiting)
    throw new Error(`${waiting.name} tem uma entrega em andamento. Conclua ou cancele a entrega antes da exclusão.`)
  statement(state.db, `DELETE FROM gas_customer_preferences526 WHERE ${among('customer_id')}`).run(customers)
  assertNoPetCredits(customers)
  forgetPets(among('customer_id'), customers)
  forgetCustomersOfReturns(customers)
  // Whoever registered at the online store is still known there: without this the store would bring them back.
  run(`UPDATE storefront_customer_links SET customer_id = 0 WHERE ${among('customer_id')}`, customers)
  // Their cars go with them. What the workshop did stays, without the car.
  removeCarPhotos(among('customer_id'), customers)
  for (const table of ['autoparts_work_orders', 'autoparts_warranties'])
    run(
      `UPDATE ${table} SET customer_vehicle_id = NULL WHERE customer_vehicle_id IN
         (SELECT id FROM autoparts_customer_vehicles WHERE ${among('customer_id')})`,
      customers,
    )
  const links = statement<Link>(
    state.db,
    `SELECT t.name, c."notnull" AS required, EXISTS (SELECT 1 FROM pragma_foreign_key_list(t.name) f
         WHERE f."from" = 'customer_id' AND f."table" = 'customers' AND f.on_delete = 'CASCADE') AS goesAlong
     FROM sqlite_master t, pragma_table_info(t.name) c
     WHERE t.type = 'table' AND c.name = 'customer_id' AND t.name NOT LIKE 'finance_history_%'
       AND t.name NOT IN ('credit_sales', 'credit_payments', 'accounts')`,
  ).all()
  for (const { name, required, goesAlong } of links) {
    if (required && goesAlong) continue
    if (!required) run(`UPDATE "${name}" SET customer_id = NULL WHERE ${among('customer_id')}`, customers)
    else if (state.db.prepare(`SELECT 1 FROM "${name}" WHERE ${among('customer_id')}`).get(customers))
      throw new Error(
        `Este cliente possui vínculos em ${shownAs[name] ?? name}. Encerre esses registros antes da exclusão definitiva.`,
      )
  }
}
