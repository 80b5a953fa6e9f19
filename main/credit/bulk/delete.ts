/*
 * Cancels chosen installments after an administrator's PIN, and ends a debt when nothing of it is
 * left open. The checks come first and throw before anything is cancelled. The cancelling, the
 * notes, the new totals and the audit entry then share one transaction. The statuses are refreshed
 * before the selection is read and again after the commit, so the returned summary follows the
 * second refresh.
 */
import { textOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { cancelInstallment } from '../installment'
import { chargeStandsRefusal, hasLiveCharge } from '../live-charge'
import { addAccountNote } from '../receive/carry'
import { creditSale, recalculateOrEnd } from '../status/credit-sale'
import { creditStatusRefresh } from '../status-refresh'
import { creditSummaryData } from '../summary/summary'
import { debtsOf, isUnpaid, type Selected, selectedInstallments } from './selected'

export type CreditBulkDelete = Selected & { reason?: string }

/** Takes installments that nobody has paid anything of out of their debts. They stay in the history as cancelled. */
export function creditBulkDelete(request: CreditBulkDelete) {
  const approver = authorizeAdminPin(request.pin, 'finance')
  creditStatusRefresh()
  const installments = selectedInstallments(request, {
    none: 'Selecione ao menos uma parcela para excluir.',
    gone: 'Uma ou mais parcelas não foram encontradas. Atualize a tela e tente novamente.',
  })
  // A payment row counts even where the paid amount is zero. This stands before the general check
  // so that a paid installment gets the message about its receipt.
  if (installments.some(({ paid_amount, payments, status }) => paid_amount > 0 || payments || status === 'paid'))
    throw new Error(
      'Parcelas que já possuem recebimento não podem ser excluídas. O recibo e o histórico contábil precisam permanecer intactos.',
    )
  if (!installments.every(isUnpaid)) throw new Error('Somente parcelas em aberto podem ser excluídas.')
  if (installments.some(hasLiveCharge)) throw new Error(chargeStandsRefusal)

  // An empty reason stays empty in the audit entry; the account note gets a standard sentence
  // instead.
  const reason = textOf(request.reason).slice(0, 1000)
  const installmentIds = installments.map(({ id }) => id)
  state.db.transaction(() => {
    const stamp = now()
    for (const { id, account_id } of installments) {
      cancelInstallment(id, stamp)
      const note = `[CANCELADO POR ${approver.name}] ${reason || 'Parcela excluída com PIN administrativo.'}`
      if (account_id) addAccountNote(account_id, note)
    }
    // Runs once for each debt and after the loop, because the totals depend on which installments
    // are cancelled by then. Choosing 1, 2 and 3 recalculates two debts, not three.
    for (const id of debtsOf(installments)) recalculateOrEnd(creditSale(id)!, stamp)
    audit(approver.id, 'credit.bulk_delete', {
      installmentIds,
      reason,
      preservedPayments: true,
      rows: installments.map(({ id, credit_sale_id, amount, paid_amount, due_date }) => ({
        id,
        creditSaleId: credit_sale_id,
        amount,
        paidAmount: paid_amount,
        dueDate: due_date,
      })),
      operatorId: state.currentOperator?.id ?? null,
    })
  })()
  quietly('Fiados após a exclusão', creditStatusRefresh)
  scheduleOperationalSync('da exclusão em massa do fiado')
  return {
    ok: true as const,
    count: installmentIds.length,
    installmentIds,
    preservedHistory: true as const,
    summary: creditSummaryData(),
  }
}
