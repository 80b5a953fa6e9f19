/*
 * Changes installments when goods sold on credit come back, and undoes that when the return is
 * cancelled. Both directions work from the same plan, which keeps for each installment its earlier
 * figures and the cents taken off. After the installments are written, sumUp recalculates the
 * credit sales they belong to.
 */
import { storedList } from '../../../common/json'
import { roundCurrency, toCents } from '../../../common/money'
import { resizeInstallment } from '../../credit/installment'
import { hasLiveCharge } from '../../credit/live-charge'
import { recalculateCreditSaleState } from '../../credit/recalculate'
import type { CreditInstallmentRow } from '../../credit/rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ReturnFinancialPlan } from './types'

type Debt = ReturnFinancialPlan['debt']

/** Takes returned goods off what the customer owes for them. */
export function reduceDebt(debt: Debt, customerId: number, stamp: string): void {
  for (const { id, before, amountCents } of debt) {
    const reduced = amountCents / 100
    const amount = roundCurrency(before.amount - reduced)
    // This may go below zero, as with 10 of interest and 45 taken off; debt.test.ts expects 0 to
    // be stored.
    const interest_amount = roundCurrency(before.interest_amount - reduced)
    resizeInstallment(id, { amount, interest_amount }, stamp)
  }
  sumUp(debt, customerId, stamp)
}

/** The customer owes it again, as long as nobody has touched the installments since. */
export function restoreDebt(debtJson: string, customerId: number, stamp: string): void {
  const debt = storedList<Debt[number]>(debtJson)
  for (const { id, before, amountCents } of debt) {
    const current = statement<CreditInstallmentRow>(state.db, 'SELECT * FROM credit_installments WHERE id = ?').get(id)
    // Compared in cents, to keep clear of floating point: an installment of 40 that gave 10 must
    // now stand at exactly 3000 cents, with the same sum paid as before.
    const untouched =
      current &&
      current.status !== 'cancelled' &&
      toCents(current.amount) === toCents(before.amount) - amountCents &&
      toCents(current.paid_amount) === toCents(before.paid_amount)
    // Earlier rounds of the loop have already written their installments when this throws; undoing
    // them is left to the caller.
    if (!untouched)
      throw new Error('A parcela foi alterada depois da devolução. Confira o financeiro antes de cancelar.')
    // What the bank collects is booked only where it is exactly what is owed.
    if (hasLiveCharge(current))
      throw new Error('Cancele a cobrança Pix/boleto ativa dessa parcela antes de cancelar a devolução.')
    const { amount, interest_amount, late_interest_amount } = before
    resizeInstallment(id, { amount, interest_amount, late_interest_amount }, stamp)
  }
  sumUp(debt, customerId, stamp)
}

function sumUp(debt: Debt, customerId: number, stamp: string): void {
  // Several installments often share one credit sale, and the Set has it recalculated once.
  for (const id of new Set(debt.map(({ creditSaleId }) => creditSaleId)))
    recalculateCreditSaleState(id, customerId, stamp)
}
