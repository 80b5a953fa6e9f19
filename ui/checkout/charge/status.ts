import { textOf } from '../../../common/fields'

const paid = new Set(['approved', 'paid', 'accredited'])
const ended = new Set(['cancelled', 'canceled', 'expired', 'rejected', 'failed'])

/** What a provider's word for a charge means at the till. */
export function chargeStatus({ status }: { status?: unknown }): 'paid' | 'ended' | 'waiting' {
  const name = textOf(status).toLowerCase()
  return paid.has(name) ? 'paid' : ended.has(name) ? 'ended' : 'waiting'
}
