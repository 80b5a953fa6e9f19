import { type Fields, textOf } from '../../common/fields'

const ended = [
  'cancelled',
  'canceled',
  'rejected',
  'declined',
  'expired',
  'failed',
  'refunded',
  'reversed',
  'charged_back',
]
const paid = ['approved', 'paid', 'accredited']
const over = new Set([...ended, ...paid])

/**
 * Whether the provider would still collect an installment's bank slip or Pix. A code on the shop's own Pix key is known to
 * no provider.
 */
export function hasLiveCharge(installment: Fields): boolean {
  const id = textOf(installment.booklet_payment_id)
  const status = textOf(installment.booklet_payment_status).toLowerCase()
  return id !== '' && !id.startsWith('MANUAL-') && !over.has(status)
}
