import { roundCurrency } from '../../common/money'
import { creditInstallments } from '../database/schema/credit'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { lateInterestRule, unitsOfDelay } from './late-interest/rule'
import { openBalance, owed, owedStatus, settledButOpen } from './open-balance'
import type { CreditInstallmentRow } from './rows'

/*
 * Installments are written here alone; what a provider collects for them, in `booklet/store-charge`. Others say what
 * happened, and sum the debt up afterwards (`recalculateCreditSaleState`), all in one transaction.
 */

type Row = CreditInstallmentRow & { id: number }
type Delay = Pick<
  CreditInstallmentRow,
  'late_interest_rate' | 'late_interest_mode' | 'late_interest_started_on' | 'late_interest_units_applied'
>

/** A payment that is known by its day alone counts from noon: in UTC as in the shop it is that day. */
export const momentOf = (day: string): string => (day.endsWith('Z') ? day : `${day.slice(0, 10)}T12:00:00.000Z`)

function rowOf(id: number): Row {
  const row = statement<Row>(state.db, 'SELECT * FROM credit_installments WHERE id = ?').get(id)
  if (!row) throw new Error('Parcela não encontrada.')
  return row
}

/** Whether it is settled follows from its figures; since when is noted once. */
function write(row: Row, changes: Partial<CreditInstallmentRow>, stamp: string, settledAt = stamp): void {
  const { status, due_date, ...figures } = { ...row, ...changes }
  const standing =
    status === 'cancelled'
      ? {}
      : openBalance(figures) > 0
        ? { status: owedStatus(due_date), paid_at: null }
        : { status: 'paid', paid_at: row.status === 'paid' ? row.paid_at : settledAt }
  updateRow(state.db, creditInstallments, row.id, { ...changes, ...standing, updated_at: stamp })
}

type New = Pick<
  CreditInstallmentRow,
  'credit_sale_id' | 'installment_number' | 'due_date' | 'amount' | 'account_id'
> & {
  interest_amount?: number
}

export function addInstallment(installment: New, stamp: string): number {
  const { amount, interest_amount = 0, due_date } = installment
  return insertRow(state.db, creditInstallments, {
    ...installment,
    principal_amount: roundCurrency(amount - interest_amount),
    status: owedStatus(due_date),
    created_at: stamp,
    updated_at: stamp,
  })
}

/** Money came in for it, on a day or at a moment. */
export function payInstallment(id: number, amount: number, paidAt: string, stamp: string): void {
  const row = rowOf(id)
  const paid_amount = roundCurrency(row.paid_amount + amount)
  const isSettled = openBalance({ ...row, paid_amount }) === 0
  write(row, { paid_amount: isSettled ? row.amount : paid_amount }, stamp, momentOf(paidAt))
}

type Size = { amount: number } & Partial<
  Pick<CreditInstallmentRow, 'interest_amount' | 'late_interest_amount' | 'discount_amount'>
>

/** It costs more or less. Unless the interest in it is given, that keeps its share. */
export function resizeInstallment(id: number, size: Size, stamp: string): void {
  const row = rowOf(id)
  const { amount } = size
  const share = row.amount > 0 ? Math.min(1, row.interest_amount / row.amount) : 0
  const interest_amount = Math.max(0, Math.min(amount, size.interest_amount ?? roundCurrency(amount * share)))
  const changes = {
    ...size,
    interest_amount,
    principal_amount: roundCurrency(amount - interest_amount),
    // It is a part of the interest.
    late_interest_amount: Math.min(size.late_interest_amount ?? row.late_interest_amount, interest_amount),
  }
  write(row, changes, stamp)
}

/** It is to be paid on another day, and late from that day on. */
export function moveInstallment(id: number, due_date: string, stamp: string): void {
  const row = rowOf(id)
  if (due_date === row.due_date) return
  write(row, { due_date, ...delayFrom(due_date, row) }, stamp)
}

/** Where delay has cost interest already, no day until today costs it again. */
function delayFrom(dueDate: string, { late_interest_amount }: Row): Partial<Delay> {
  const today = businessDate()
  if (!(late_interest_amount > 0 && dueDate < today))
    return { late_interest_started_on: '', late_interest_units_applied: 0 }
  const rule = lateInterestRule()
  return {
    late_interest_mode: rule.mode,
    late_interest_started_on: dueDate,
    late_interest_units_applied: unitsOfDelay(dueDate, today, rule),
  }
}

/** What was paid of it stays written. */
export function cancelInstallment(id: number, stamp: string): void {
  updateRow(state.db, creditInstallments, id, { status: 'cancelled', updated_at: stamp })
}

export function cancelInstallmentsOf(creditSaleId: number, stamp: string): void {
  statement(
    state.db,
    "UPDATE credit_installments SET status = 'cancelled', updated_at = ? WHERE credit_sale_id = ?",
  ).run(stamp, creditSaleId)
}

/** It counts again, with what was paid of it; nothing, where that was taken back. */
export function reopenInstallment(id: number, paid_amount: number, stamp: string): void {
  const row = rowOf(id)
  write(row, { paid_amount, status: 'open' }, stamp, row.paid_at || stamp)
}

/** For whoever deletes what nobody has paid, or has copied it into the history. */
export function removeInstallments(ids: readonly number[]): void {
  statement(state.db, 'DELETE FROM credit_installments WHERE id IN (SELECT value FROM json_each(?))').run(
    JSON.stringify(ids),
  )
}

/** From when on its delay counts, where that was not noted yet. */
export function countDelay(id: number, delay: Partial<Delay>): void {
  updateRow(state.db, creditInstallments, id, delay)
}

/** Interest for days of delay. */
export function chargeDelay(id: number, interest: number, delay: Delay, stamp: string): void {
  const { amount, interest_amount, late_interest_amount } = rowOf(id)
  updateRow(state.db, creditInstallments, id, {
    ...delay,
    amount: roundCurrency(amount + interest),
    interest_amount: roundCurrency(interest_amount + interest),
    late_interest_amount: roundCurrency(late_interest_amount + interest),
    late_interest_last_applied_at: stamp,
    updated_at: stamp,
  })
}

type DelayRule = { rate: number; mode: string; applyExisting: boolean; today: string }

/** Under a new rule the delay of whatever is owed begins anew: today, or on the day when it fell due. */
export function restartDelays({ rate, mode, applyExisting, today }: DelayRule, stamp: string): void {
  statement(
    state.db,
    `UPDATE credit_installments SET late_interest_units_applied = 0, late_interest_rate = @rate,
       late_interest_mode = @mode, updated_at = @stamp,
       late_interest_started_on = CASE WHEN late_interest_amount > 0 OR NOT @fromDueDate THEN @today ELSE due_date END
     WHERE status IN ('open', 'overdue')`,
  ).run({ rate, mode, stamp, fromDueDate: applyExisting ? 1 : 0, today })
}

const isFallenDue = `status = 'open' AND due_date < @today AND ${owed()}`
export const fellDue = `credit_installments WHERE ${isFallenDue}`
export const paidUp = `credit_installments WHERE ${settledButOpen}`

export function markOverdue(today: string, stamp: string): void {
  statement(
    state.db,
    `UPDATE credit_installments SET status = 'overdue', updated_at = @stamp WHERE ${isFallenDue}`,
  ).run({ today, stamp })
}

/** Older versions and other computers left some open that were paid. */
export function markPaidUp(stamp: string): void {
  statement(
    state.db,
    `UPDATE credit_installments SET status = 'paid', paid_at = COALESCE(NULLIF(paid_at, ''), @stamp),
       updated_at = @stamp WHERE ${settledButOpen}`,
  ).run({ stamp })
}
