/*
 * Takes a debt typed in by hand, with its customer, amount, installments and first due date, and
 * turns it into a stored credit. The PIN and the input are checked first, so a refusal there
 * leaves nothing written. The debt and its audit entry are then written inside one durable
 * callback, where storeDebt does the inserts. Sync is scheduled after that, and the answer is read
 * back from the stored rows.
 */
import { randomBytes } from 'node:crypto'
import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { digitsOf } from '../../../common/text'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { isOwed } from '../open-balance'
import { askedAmount, askedDay } from '../receive/asked'
import { installmentsOf } from '../status/credit-sale'
import { creditSummaryData } from '../summary/summary'
import { randomCode, storeDebt } from './store'

export type ManualDebtRequest = {
  pin: string
  customerId: number
  amount: number | string
  /** 1 to 240. */
  installments?: number | string
  firstDueDate: string
  note?: string
}

/** Writes down what a customer owes from another day, without inventing a sale for it. */
export function createManualCustomerDebt(request: ManualDebtRequest) {
  // The approver found by the PIN goes onto the debt and heads the audit entry; the operator who
  // is signed in is recorded separately and may be null.
  const approver = authorizeAdminPin(request.pin, 'finance')
  const customer = statement<Fields & { id: number; name: string }>(
    state.db,
    "SELECT * FROM customers WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''",
  ).get(idOf(request.customerId))
  if (!customer) throw new Error('Selecione um cliente ativo para lançar o fiado.')
  const noAmount = 'Informe um valor de fiado maior que zero.'
  const amount = askedAmount(request.amount, noAmount)
  // A falsy result ends here as well, so storeDebt is not reached with an amount of zero.
  if (!amount) throw new Error(noAmount)
  // Cut to a whole number first, then held in range: 2.9 gives 2, 0 gives 1 and 500 gives 240.
  const installments = Math.min(240, Math.max(1, Math.trunc(numberOf(request.installments))))
  const noDate = 'Informe uma data válida para o primeiro vencimento.'
  const firstDueDate = askedDay(request.firstDueDate, noDate)
  if (!firstDueDate) throw new Error(noDate)
  const note = textOf(request.note).slice(0, 1500)

  const told = { customerId: customer.id, customerName: customer.name, amount, installments, firstDueDate }
  // One stamp serves the key, the reference and the stored rows. If storeDebt throws, the audit
  // call is not reached.
  const debt = durably(state.db, () => {
    const stamp = now()
    // The random bytes give equal debts of one customer different import keys. For 100 in 3
    // installments the agreed amount is 33.33, while the schedule splits the balance itself. The
    // default note goes only on the credit; the agreement keeps what was typed, even if that is
    // empty.
    const stored = storeDebt(
      {
        source: 'manual_debt',
        customerId: customer.id,
        amount,
        importKey: sha256(`manual-debt:${customer.id}:${stamp}:${randomBytes(12).toString('hex')}`),
        reference: `MANUAL-${stamp.replace(/\D/g, '').slice(0, 14)}-${randomCode()}`,
        note: note || 'Fiado lançado manualmente.',
        agreement: {
          nextDueDate: firstDueDate,
          totalInstallments: installments,
          paidInstallments: 0,
          installmentAmount: roundCurrency(amount / installments),
          note,
        },
        approver,
      },
      stamp,
    )
    const named = { ...stored, ...told }
    audit(approver.id, 'credit.manual_debt_created', {
      ...named,
      note,
      operatorId: state.currentOperator?.id ?? null,
    })
    return named
  })
  scheduleOperationalSync('do fiado lançado manualmente')
  // Read after the debt is stored, so that the installment and the summary already include it.
  return {
    ok: true as const,
    ...debt,
    /** 0 for none. */
    firstInstallmentId: installmentsOf(debt.creditSaleId).find(isOwed)?.id ?? 0,
    whatsappAvailable: Boolean(digitsOf(customer.whatsapp) || digitsOf(customer.phone)),
    summary: creditSummaryData({ customerId: customer.id }),
  }
}
