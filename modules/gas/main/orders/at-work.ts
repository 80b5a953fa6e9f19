import type { Db } from '../../../../main/database/connection'
import { state } from '../../../../main/frame/state'

/** The orders of each open company whose money or cancelling is under way. */
const working = new WeakMap<Db, Set<number>>()

export function assertIdle(orderId: number): void {
  if (working.get(state.db)?.has(orderId)) throw new Error('Este pedido está sendo processado. Aguarde a confirmação.')
}

/** Keeps everybody else away from an order while somebody waits for the sale or the tax office. */
export async function atWorkOn<Result>(orderId: number, work: () => Promise<Result>): Promise<Result> {
  const { db } = state
  assertIdle(orderId)
  const orders = working.get(db) ?? new Set<number>()
  working.set(db, orders.add(orderId))
  try {
    return await work()
  } finally {
    orders.delete(orderId)
  }
}
