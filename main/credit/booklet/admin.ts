/*
 * Sends an administrator's request for one installment to the handler for marking it paid,
 * cancelling it or discounting it. The PIN goes along to whichever handler is chosen, and blank
 * texts for the payment method, note or cancellation reason are filled with defaults on the way.
 */
import { textOf } from '../../../common/fields'
import { creditBulkDelete } from '../bulk/delete'
import { receiveCreditPayment } from '../receive/receive'
import { discountInstallment } from './discount'
import { pageOf } from './page-of'
import type { BookletAdminRequest } from './types'

type Answers = {
  mark_paid: ReturnType<typeof receiveCreditPayment>
  cancel: ReturnType<typeof creditBulkDelete>
  discount: ReturnType<typeof discountInstallment>
}
/**
 * Derived from the handlers' own return types, so a new action needs an entry in Answers before
 * its result fits here.
 */
export type BookletAdminAnswer = Awaited<Answers[keyof Answers]>

/** What an administrator does with one installment by hand. */
export async function creditBookletAdmin(request: BookletAdminRequest): Promise<BookletAdminAnswer> {
  const { installmentId, action, pin, paymentDate, printReceipt } = request
  pageOf(installmentId)
  const reason = textOf(request.reason)
  if (action === 'mark_paid')
    return receiveCreditPayment({
      installmentId,
      pin,
      paymentDate,
      paymentMethod: textOf(request.paymentMethod) || 'Dinheiro',
      note: reason || 'Baixa administrativa do carnê.',
      printReceipt,
    })
  if (action === 'cancel')
    return creditBulkDelete({
      installmentIds: [installmentId],
      pin,
      reason: reason || 'Parcela de carnê cancelada pelo administrador.',
    })
  if (action === 'discount') return discountInstallment(request)
  // Without this throw an unknown action would resolve to undefined and look like an answer.
  throw new Error('Ação administrativa do carnê inválida.')
}
