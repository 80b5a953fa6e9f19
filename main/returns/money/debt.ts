import { storedList } from '../../../common/json'
import { roundCurrency, toCents } from '../../../common/money'
import { hasLiveCharge } from '../../credit/live-charge'
import { recalculateCreditSaleState } from '../../credit/recalculate'
import type { CreditInstallmentRow } from '../../credit/rows'
import { creditInstallments } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { ReturnFinancialPlan } from './types'

type Debt = ReturnFinancialPlan['debt']

/** Takes returned goods off what the customer owes for them. */
export function reduceDebt(debt: Debt, customerId: number, stamp: string): void {
  for (const { id, before, amountCents } of debt) {
    const left = toCents(before.amount) - amountCents
    const amount = left / 100
    const principal = Math.min(before.principal_amount, amount)
    const interest = roundCurrency(Math.max(0, amount - principal))
    updateRow(state.db, creditInstallments, id, {
      amount,
      principal_amount: principal,
      interest_amount: interest,
      // It is a part of the interest.
      late_interest_amount: Math.min(before.late_interest_amount, interest),
      status: left <= toCents(before.paid_amount) ? 'paid' : before.status,
      updated_at: stamp,
    })
  }
  sumUp(debt, customerId, stamp)
}

/** The customer owes it again, as long as nobody has touched the installments since. */
export function restoreDebt(debtJson: string, customerId: number, stamp: string): void {
  const debt = storedList<Debt[number]>(debtJson)
  for (const { id, before, amountCents } of debt) {
    const current = statement<CreditInstallmentRow>(state.db, 'SELECT * FROM credit_installments WHERE id = ?').get(id)
    const untouched =
      current &&
      current.status !== 'cancelled' &&
      toCents(current.amount) === toCents(before.amount) - amountCents &&
      toCents(current.paid_amount) === toCents(before.paid_amount)
    if (!untouched)
      throw new Error('A parcela foi alterada depois da devolução. Confira o financeiro antes de cancelar.')
    // What the bank collects is booked only where it is exactly what is owed.
    if (hasLiveCharge(current))
      throw new Error('Cancele a cobrança Pix/boleto ativa dessa parcela antes de cancelar a devolução.')
    const { amount, principal_amount, interest_amount, late_interest_amount, status } = before
    updateRow(state.db, creditInstallments, id, {
      amount,
      principal_amount,
      interest_amount,
      late_interest_amount,
      status,
      updated_at: stamp,
    })
  }
  sumUp(debt, customerId, stamp)
}

function sumUp(debt: Debt, customerId: number, stamp: string): void {
  for (const id of new Set(debt.map(({ creditSaleId }) => creditSaleId)))
    recalculateCreditSaleState(id, customerId, stamp)
}
