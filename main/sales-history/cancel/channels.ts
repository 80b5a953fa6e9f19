import { idOf, textOf } from '../../../common/fields'
import { hasPermission } from '../../../common/people/roles'
import { nothingToGiveBack, type ToGiveBack } from '../../../common/selling/money-back'
import { byOperator } from '../../access/guards'
import { activeUsersByPin, storedPermissions } from '../../access/operators/pin-hash'
import { wrongPin } from '../../access/pin-refusal'
import { cashToGiveBack } from '../../cash/sale-cash'
import { creditCancellationPlan } from '../../credit/cancellation/cancellation'
import { preview } from '../../fiscal/cancel/sale-documents'
import { authorizedFiscalDocumentsForSale } from '../../fiscal/issue/documents'
import { isNoteInDoubt } from '../../fiscal/issue/doubt'
import { receivedOutside } from '../../payments/received-outside'
import { asIfHandedOver } from '../../sale/store/second-payment'
import { assertSaleLocalManage } from '../access'
import { type CancelApprover, cancelSaleAuthoritatively } from './cancel'
import { assertCancellable } from './checks'

type Asked = { saleId?: unknown; reason?: unknown; pin?: unknown }

/** What a cancellation will touch, for whoever decides on it. */
export type CancelPreview = ReturnType<typeof cancelPreview>

function cancelPreview({ saleId }: Asked = {}) {
  const { sale } = assertSaleLocalManage(saleId, 'conferir o cancelamento')
  const plan = creditCancellationPlan(sale.id)
  const { root, credits } = plan
  if (root) assertSaleLocalManage(root.id, 'conferir a venda de origem')
  // Before anybody types a reason and a PIN. What stands open at a bank is told with the rest.
  if (!plan.blocked) assertCancellable(sale.id)
  return {
    rootSaleId: root?.id ?? null,
    rootNumber: root?.number ?? '',
    receipt: plan.receipt,
    credit: credits.length > 0,
    refundAmount: plan.refundAmount,
    alreadyCancelled: plan.alreadyCancelled,
    installments: credits.reduce((count, { installments }) => count + installments.length, 0),
    blocked: plan.blocked,
    fiscalDocuments: preview(authorizedFiscalDocumentsForSale(root?.id ?? sale.id)),
    // What was paid for a sale on credit becomes a bill.
    ...(plan.onCredit ? nothingToGiveBack : toGiveBackFor(root?.id ?? sale.id)),
    /** One was sent, and the answer got lost. */
    ...(isNoteInDoubt(root?.id ?? sale.id) && { noteUnanswered: true as const }),
  }
}

const toGiveBackFor = (saleId: number): ToGiveBack =>
  asIfHandedOver(saleId, () => ({ received: receivedOutside(saleId), cash: cashToGiveBack(saleId) }))

/** The PIN counts as it was typed, and alone: whoever is logged in answers for nothing here. */
function approverByPin(pin: unknown): CancelApprover {
  const typed = String(pin ?? '').trim() !== ''
  const approvers = typed ? activeUsersByPin(pin) : []
  if (typed && !approvers.length) throw wrongPin()
  const approver = approvers
    .map(({ id, name, role, permissions_json }) => ({
      id,
      name,
      role,
      permissions: storedPermissions(permissions_json),
    }))
    .find(person => hasPermission(person, 'cancel_sale'))
  if (!approver) throw new Error('Informe um PIN válido com autorização para cancelar a venda.')
  return approver
}

const cancelSale = ({ saleId, reason, pin }: Asked = {}) =>
  cancelSaleAuthoritatively({
    saleId: idOf(saleId),
    reason: textOf(reason),
    approver: approverByPin(pin),
    source: 'sale_cancel',
  })

export const cancelChannels = byOperator({
  'sales:cancel-preview': cancelPreview,
  'sales:cancel': cancelSale,
})
