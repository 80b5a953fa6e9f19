import type { Fields } from '../../../common/fields'
import { orderActionPatch } from './action-patch'

/** The usual way of an order, from the shop's yes to its end. */
const way = ['confirmed', 'preparing', 'ready', 'out_for_delivery', 'delivered', 'completed']
const placeOf = (status: unknown) => way.indexOf(String(status))

/**
 * Whether the cloud has heard of a step whose answer was lost, by the order as it stands there. Where somebody has gone on
 * since, a second one would take the order back.
 */
export function hasArrived(action: string, from: string, there: Fields): boolean {
  const { status, collection_status } = orderActionPatch(action, there)
  if (collection_status && collection_status !== there.collection_status) return false
  if (collection_status === 'paid') return true
  if (there.status === status) return status !== from
  return placeOf(status) > placeOf(from) && placeOf(there.status) > placeOf(status)
}
