import { idOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { type Approver, authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { payLedgerEntries, staleBatch } from '../../finance/ledger/pay'
import { purgeLedgerEntries } from '../../finance/purge/purge'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import { assertNotForgiven } from '../../returns/of-sale'
import { assertSaleLocalManage } from '../../sales-history/access'
import { scheduleCodeRenewal } from '../booklet/renew'
import { refreshCustomerCreditBalance } from '../customer-balance'
import { cancelInstallment, reopenInstallment } from '../installment'
import { chargeStandsRefusal, hasStandingCharge } from '../live-charge'
import { isOwed, openBalance } from '../open-balance'
import { assertOwnDebts } from '../owner/owner'
import { creditStatusRefresh } from '../status-refresh'
import { hearOfCharges } from '../tracking/by-hand'
import { creditSale, installmentsOf, recalculateOrEnd, type StoredCredit, type StoredInstallment } from './credit-sale'
import { takeBackPayments } from './take-back'

const statuses = ['paid', 'open', 'cancelled', 'delete'] as const

export type CreditStatusChange = {
  creditSaleId: number
  /** One of its installments; left out, all of them. */
  installmentId?: number | null
  status: (typeof statuses)[number]
  /** For "paid". */
  paymentMethod?: string
  reason: string
  pin: string
  /** For "paid": made when the dialog opens, so that a repeated request pays nothing twice. */
  requestId?: string
}

export type CreditStatusAnswer =
  { ok: true; saleId: number; status: CreditStatusChange['status'] } | { ok: true; unchanged: true }

/** Who changed it, why and when. */
export type StatusReason = { approver: Approver; reason: string; stamp: string }

/** From the screen: a sale's debt is changed where the sale may be changed. */
export async function changeCreditStatus(change: CreditStatusChange): Promise<CreditStatusAnswer> {
  const credit = creditSale(change.creditSaleId)
  if (credit) {
    assertSaleLocalManage(credit.sale_id, 'alterar o carnê')
    // Money that went back at the bank, or a code that was paid meanwhile, is known to the provider first.
    await hearOfCharges(selectedOf(credit, change).map(({ id }) => id))
  }
  return setCreditStatus(change)
}

/**
 * Says by hand that a debt, or one installment of it, is paid, open again, cancelled or gone. Ledger, drawer, sale and quote
 * follow. No money moves at the bank.
 */
export function setCreditStatus(change: CreditStatusChange): CreditStatusAnswer {
  const { status } = change
  if (!statuses.includes(status)) throw new Error('Status inválido.')
  const approver = authorizeAdminPin(change.pin, status === 'paid' ? 'finance_settle' : 'finance_cancel')
  if (!creditSale(change.creditSaleId)) throw new Error('Carnê ou fiado não encontrado. Atualize a tela.')
  assertOwnDebts(change.creditSaleId)
  const reason = textOf(change.reason).slice(0, 1000)
  if (reason.length < 3) throw new Error('Informe o motivo da alteração.')
  const paymentMethod = textOf(change.paymentMethod)
  if (status === 'paid' && !paymentMethod) throw new Error('Escolha a forma de recebimento.')
  creditStatusRefresh()
  const credit = creditSale(change.creditSaleId)!
  const selected = selectedOf(credit, change)
  if (!selected.length) throw new Error('Parcela não encontrada.')
  if (status !== 'paid' && selected.some(hasStandingCharge)) throw new Error(chargeStandsRefusal)
  if (status === 'open' && wasPaidAtOnce(credit))
    throw new Error('Esta venda foi corrigida para pagamento à vista. O cliente não deve mais nada por ela.')
  if (status === 'open') assertNotForgiven(credit.sale_id)

  const changed = durably(state.db, () => {
    const how = { approver, reason, stamp: now() }
    if (status === 'paid') {
      if (!pay(selected, { ...change, paymentMethod }, how)) return false
    } else if (status === 'delete') purgeLedgerEntries(accountsOf(selected))
    else for (const installment of selected) turn(credit, installment, status, how)

    recalculateOrEnd(credit, how.stamp)
    audit(approver.id, 'credit.status_changed', {
      creditSaleId: credit.id,
      installmentIds: selected.map(({ id }) => id),
      status,
      method: paymentMethod,
      reason,
      previous: selected.map(({ id, status, paid_amount }) => ({ id, status, paid: paid_amount })),
    })
    refreshCustomerCreditBalance(credit.customer_id, how.stamp)
    return true
  })

  bumpDataRevision('commerce-status')
  push('commerce:changed')
  scheduleOperationalSync('da alteração do carnê e da venda')
  if (status === 'paid') scheduleCodeRenewal([credit.id])
  return changed ? { ok: true, saleId: credit.sale_id, status } : { ok: true, unchanged: true }
}

function selectedOf(credit: StoredCredit, { installmentId = null }: CreditStatusChange): StoredInstallment[] {
  return installmentsOf(credit.id).filter(({ id }) => installmentId === null || id === idOf(installmentId))
}

/** The way in which a sale was paid was corrected, and its debt dropped. */
const wasPaidAtOnce = ({ sale_id }: StoredCredit): boolean =>
  statement(state.db, "SELECT 1 FROM sales WHERE id = ? AND status = 'completed'").get(sale_id) !== undefined

/** False when there is nothing left to pay. */
function pay(selected: readonly StoredInstallment[], change: CreditStatusChange, how: StatusReason): boolean {
  const due = selected.filter(isOwed)
  if (!due.length) {
    if (selected.every(({ status }) => status === 'paid')) return false
    throw new Error('Reative as parcelas canceladas antes de receber.')
  }
  const { createdAt } = payLedgerEntries(
    {
      ids: accountsOf(due),
      requestId: textOf(change.requestId),
      amount: roundCurrency(due.reduce((sum, installment) => sum + openBalance(installment), 0)),
      paymentMethod: change.paymentMethod!,
      note: how.reason,
    },
    how.approver,
  )
  // The answer to an older request says nothing about a debt that was opened again since.
  if (createdAt < how.stamp) throw new Error(staleBatch)
  return true
}

function accountsOf(installments: readonly StoredInstallment[]): number[] {
  return installments.map(({ account_id }) => {
    if (!account_id) throw new Error('Parcela sem conta vinculada. Atualize o financeiro.')
    return account_id
  })
}

/** Cancelled, it keeps what was paid; open again, it is owed in full. */
function turn(credit: StoredCredit, installment: StoredInstallment, status: 'open' | 'cancelled', how: StatusReason) {
  if (status === 'cancelled') return cancelInstallment(installment.id, how.stamp)
  takeBackPayments(credit, installment, how)
  reopenInstallment(installment.id, 0, how.stamp)
}
