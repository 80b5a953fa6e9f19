import type { TefTransaction } from '../../../main/payments/tef/transactions'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import { labelOf } from '../../shell/words/labels'

/** The terminal or the sale has not said its last word yet. */
export const isPending = ({ status, confirmationStatus }: TefTransaction): boolean =>
  status === 'pending_confirmation' || confirmationStatus === 'pending' || confirmationStatus === 'unknown'

export const paymentName = ({ paymentType }: TefTransaction): string =>
  paymentType === 'credit' ? 'Crédito' : paymentType === 'debit' ? 'Débito' : 'PIX'

/** "VISA • final 1111 • NSU 123456" */
export const cardLine = ({ cardBrand, networkName, cardLast4, nsu }: TefTransaction): string =>
  [cardBrand || networkName || 'TEF', cardLast4 && `final ${cardLast4}`, nsu && `NSU ${nsu}`]
    .filter(part => part)
    .join(' • ')

const ended: Record<string, string> = {
  declined: 'Recusada',
  cancelled: 'Cancelada',
  reversed: 'Desfeita',
  error: 'Não aprovada',
  pending: 'No Pin Pad',
}

export function stateOf(transaction: TefTransaction): { type?: NoticeType; text: string } {
  const { status } = transaction
  if (isPending(transaction)) return { type: 'warning', text: 'Pendente' }
  if (status === 'approved') return { type: 'success', text: 'Confirmada' }
  // A bridge may have words of its own.
  return { text: labelOf(ended, status) ?? status }
}

/** The last ones, and every older one that somebody must still decide on; both lists are newest first. */
export const withOlderPending = (last: readonly TefTransaction[], pending: readonly TefTransaction[]) => {
  const shown = new Set(last.map(({ id }) => id))
  return [...last, ...pending.filter(({ id }) => !shown.has(id))]
}
