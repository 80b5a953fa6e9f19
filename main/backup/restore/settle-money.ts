import { recalculateCreditSaleState } from '../../credit/recalculate'
import type { BringBack } from './bring-back'
import { type Copy, type Row, source } from './copy'
import { chargedBySales, parts } from './records'
import { settleTables } from './settle-tables'

/*
 * Whoever went back to yesterday and then fetches today's sales has customers, vouchers and debts as they were yesterday.
 * What today's records did to them is done here, where nothing else has happened to them since.
 */

export function settleMoney(copy: Copy, bringing: BringBack): void {
  spendVouchers(copy, bringing)
  moveStoreCredit(copy, bringing)
  continueDebts(copy, bringing)
  closeOrders(copy, bringing)
  settleTables(copy, bringing)
  forgetPurges(copy, bringing)
}

/** A voucher is spent whole, by one sale. */
function spendVouchers(copy: Copy, bringing: BringBack): void {
  const redemptions = bringing.numbersOf('customer_credit_redemptions447')
  if (redemptions.length)
    copy
      .run(
        `UPDATE main.customer_credit_vouchers447 SET balance_cents = 0, status = 'redeemed'
         WHERE status = 'active' AND id IN (
           SELECT voucher_id FROM main.customer_credit_redemptions447
           WHERE reversed_at IS NULL AND id IN (SELECT value FROM json_each(?)))`,
      )
      .run(JSON.stringify(redemptions))
}

type Movement = Row & { id: number; customer_id: number; movement_type: string; amount: number; balance_after: number }

/** Only where the customer still has what they had before the first movement that is missing. */
function moveStoreCredit(copy: Copy, bringing: BringBack): void {
  const table = 'customer_store_credit_movements'
  if (!copy.tables.has(table)) return
  const missing = new Map<number, Movement[]>()
  for (const id of copy.notHere(table, 'TRUE')) {
    const movement = copy.theirs(table, id) as Movement
    missing.set(movement.customer_id, [...(missing.get(movement.customer_id) ?? []), movement])
  }
  for (const [customer, movements] of missing) {
    if (movements.some(({ id }) => copy.ours(table, id))) continue
    const ours = copy.ours('customers', customer)
    if (!bringing.brought.get('customers')?.has(customer)) {
      const first = movements[0]!
      const before = first.balance_after - (first.movement_type === 'credit' ? first.amount : -first.amount)
      const isSame = ours && ours.created_at === copy.theirs('customers', customer)?.created_at
      if (!isSame || Math.abs(Number(ours.store_credit_balance) - before) > 0.004) continue
      copy.update('customers', customer, { store_credit_balance: movements.at(-1)!.balance_after })
    }
    for (const movement of movements) copy.insert(table, bringing.linked(table, movement.id, movement), true)
  }
}

/** Of a debt that both have, the copy knows more where something came in after the last change here. */
function continueDebts(copy: Copy, bringing: BringBack): void {
  if (!copy.tables.has('credit_payments')) return
  const later = copy
    .run<number>(
      `SELECT s.id FROM ${source}.credit_sales s JOIN main.credit_sales h ON h.id = s.id AND h.sale_id = s.sale_id
       WHERE h.created_at = s.created_at AND s.updated_at > h.updated_at AND NOT EXISTS (
         SELECT 1 FROM main.credit_payments p WHERE p.credit_sale_id = h.id
           AND NOT EXISTS (SELECT 1 FROM ${source}.credit_payments c WHERE c.receipt_number = p.receipt_number))`,
    )
    .pluck()
    .all() as number[]
  for (const debt of later) {
    bringing.renew('credit_sales', debt)
    for (const id of copy.among('credit_installments', 'credit_sale_id', debt)) {
      const account = Number(copy.theirs('credit_installments', id)?.account_id)
      if (account) {
        bringing.renew('accounts', account)
        for (const payment of copy.among('account_payments', 'account_id', account))
          bringing.renew('account_payments', payment)
      }
      bringing.renew('credit_installments', id)
    }
    for (const id of copy.among('credit_payments', 'credit_sale_id', debt)) {
      bringing.renew('credit_payments', id)
      for (const reversal of copy.among('credit_status_reversals', 'payment_id', id))
        bringing.renew('credit_status_reversals', reversal)
    }
    recalculateCreditSaleState(debt, Number(copy.ours('credit_sales', debt)!.customer_id))
  }
}

/** An order that was open yesterday is as its sale left it, or the driver and the workshop would ask for the money again. */
function closeOrders(copy: Copy, bringing: BringBack): void {
  const sales = JSON.stringify(bringing.numbersOf('sales'))
  for (const table of chargedBySales) {
    if (!copy.columns(table).includes('paid_at')) continue
    const open = copy
      .run<number>(
        `SELECT s.id FROM ${source}.${table} s JOIN main.${table} h ON h.id = s.id AND h.created_at = s.created_at
         WHERE h.paid_at IS NULL AND s.paid_at IS NOT NULL AND s.sale_id IN (SELECT value FROM json_each(?))`,
      )
      .pluck()
      .all(sales) as number[]
    for (const id of open) {
      bringing.renew(table, id)
      for (const { part, column } of parts.filter(({ record }) => record === table)) {
        copy.run(`DELETE FROM main.${part} WHERE ${column} = ?`).run(id)
        for (const one of copy.among(part, column, id)) bringing.bring(part, one)
      }
    }
  }
}

/** What people paid who were deleted for good lies beside the ledger, and counts in the months that are over. */
export function bringPurgedMoney(copy: Copy): void {
  for (const table of copy.tables) {
    if (!table.startsWith('finance_history_')) continue
    const columns = copy.columns(table).join(', ')
    copy.run(`INSERT OR IGNORE INTO main.${table} (${columns}) SELECT ${columns} FROM ${source}.${table}`).run()
  }
}

/** The Host tells the other computers who was deleted for good. These are back. */
function forgetPurges(copy: Copy, bringing: BringBack): void {
  for (const entity of ['customers', 'accounts'])
    copy
      .run(
        'DELETE FROM main.entity_purge_tombstones WHERE entity = ? AND source_id IN (SELECT value FROM json_each(?))',
      )
      .run(entity, JSON.stringify(bringing.numbersOf(entity)))
}
