import { textOf } from '../../../common/fields'
import type { PendingCharge } from '../../pos/types'
import { rendererApi } from '../../shell/client'

const paid = new Set(['approved', 'paid', 'accredited'])
const ended = new Set(['cancelled', 'canceled', 'expired', 'rejected', 'failed'])

/** What a provider's word for a charge means at the till. */
export function chargeStatus({ status }: { status?: unknown }): 'paid' | 'ended' | 'waiting' {
  const name = textOf(status).toLowerCase()
  return paid.has(name) ? 'paid' : ended.has(name) ? 'ended' : 'waiting'
}

/** How an order at the card terminal stands now. */
export async function orderStatus({ orderId }: PendingCharge): Promise<ReturnType<typeof chargeStatus>> {
  const answer = await rendererApi.invoke('point:status', { orderId })
  return answer.approved === true ? 'paid' : chargeStatus(answer)
}
