/*
 * Replaces the open schedule of an imported or manually entered debt with newly agreed dates and
 * installments. The request passes the PIN, ownership, source and balance checks before its values
 * are brought into range by agreementOf. The reminder setting, the rebuilt schedule and the audit
 * entry are then written in one transaction, and the sync is scheduled after it.
 */
import { numberOf, positive, textOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { creditSales } from '../../database/schema/credit'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { creditSaleOpenBalance } from '../open-balance'
import { assertOwnDebts } from '../owner/owner'
import { askedDay } from '../receive/asked'
import { creditSale } from '../status/credit-sale'
import { creditStatusRefresh } from '../status-refresh'
import { creditSummaryData } from '../summary/summary'
import { type Agreement, rebuildImportedDebtSchedule } from './schedule'

export type CreditAgreementRequest = {
  pin: string
  creditSaleId: number
  /** "2026-08-31"; the others follow by calendar months. */
  nextDueDate: string
  installmentAmount?: number | string
  /** 1 to 240, with those that are paid already. */
  totalInstallments?: number | string
  /**
   * Moves the numbering on: 7 in total with 4 paid leaves three installments, labelled 5/7 to 7/7.
   */
  paidInstallments?: number | string
  note?: string
  reminderEnabled?: boolean
}

/** Customer and shop agreed anew on how the rest of an old debt is paid. */
export function updateCreditAgreement(request: CreditAgreementRequest) {
  const approver = authorizeAdminPin(request.pin, 'finance')
  creditStatusRefresh()
  const credit = creditSale(request.creditSaleId)
  if (!credit) throw new Error('Dívida não encontrada.')
  assertOwnDebts(credit.id)
  if (!['imported', 'manual_debt'].includes(credit.source))
    throw new Error('O acordo manual está disponível para dívidas importadas ou lançadas manualmente.')
  // The new schedule spreads what is open now, not the original amount, so payments already made
  // stay counted.
  const balance = creditSaleOpenBalance(credit.id)
  if (!balance) throw new Error('Esta dívida não tem saldo em aberto para um novo acordo.')
  const agreement = agreementOf(request)
  // Left out means on; just an explicit false turns the reminder off.
  const reminderEnabled = request.reminderEnabled !== false

  // If the rebuild throws, for example because an installment has a charge at the provider, the
  // reminder setting is rolled back with it.
  state.db.transaction(() => {
    updateRow(state.db, creditSales, credit.id, { reminder_enabled: Number(reminderEnabled) })
    rebuildImportedDebtSchedule(credit, balance, agreement, now())
    audit(approver.id, 'credit.imported_agreement_updated', {
      creditSaleId: credit.id,
      customerId: credit.customer_id,
      balance,
      ...agreement,
      reminderEnabled,
    })
  })()
  scheduleOperationalSync('do acordo da dívida importada')
  // The debt is read again, since the one loaded above still shows the state before the agreement.
  return { ok: true as const, credit: creditSale(credit.id)!, summary: creditSummaryData() }
}

/**
 * Cuts off decimals and forces the number into the range instead of refusing it: between 1 and
 * 240, 7.9 becomes 7, 300 becomes 240 and 0 becomes 1.
 */
const whole = (value: unknown, least: number, most: number) =>
  Math.min(most, Math.max(least, Math.trunc(numberOf(value))))

/**
 * An empty due date falls back to today's business date, while an invalid one such as 2026-13-01
 * is refused. The note is cut at 1500 characters.
 */
const agreementOf = (request: CreditAgreementRequest): Agreement => ({
  nextDueDate: askedDay(request.nextDueDate, 'Informe uma data de vencimento válida.') || businessDate(),
  totalInstallments: whole(request.totalInstallments, 1, 240),
  paidInstallments: whole(request.paidInstallments, 0, 239),
  installmentAmount: positive(request.installmentAmount),
  note: textOf(request.note).slice(0, 1500),
})
