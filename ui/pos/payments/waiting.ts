import { listOf } from '../../../common/fields'
import { readStored } from '../../shell/stored'
import { type PosState, pos } from '../state'
import type { PendingCharge } from '../types'

type Till = Pick<PosState, 'companyScope' | 'operator'>

/**
 * Where the page keeps what waits to be paid: with the till, whoever stands there. A technician stands in the owner's place,
 * and leaves the shop's sales alone.
 */
export function waitingKey({ companyScope, operator }: Till = pos()): string {
  const key = `quorvoonline:pdv-pending-payments:v1:${companyScope}`
  return operator?.maintenance ? `${key}:${operator.username}` : key
}

/** The payment that was in front, not in the background. */
export const openPaymentKey = (key: string): string => `${key}:open`

export const waitForPix = (count: number): string =>
  count === 1 ? '1 venda aguarda PIX' : `${count} vendas aguardam PIX`

/** How many of the till's sales wait for a PIX, for whoever has no selling screen before them. */
export function salesAwaitingPix(till: Till): number {
  const key = waitingKey(till)
  const open = readStored(openPaymentKey(key)) as { charge?: PendingCharge | null } | null
  return listOf(readStored(key)).length + (open?.charge?.type.startsWith('pix') ? 1 : 0)
}
