import { onlineDetail } from '../detail'
import { markSeenLocal } from '../inbox'
import { operatorName } from '../open-order'

/** An order of the shop's site as the sales screen shows it, from what is known of it here. Somebody has seen it now. */
export function onlineOrderDetail(orderId: string) {
  const detail = onlineDetail(orderId)
  markSeenLocal(orderId, operatorName())
  return {
    ...detail,
    // Two lines of one product are two lines.
    items: detail.items.map((item, at) => ({ ...item, id: at + 1 })),
    credit: null,
    returnables: [],
  }
}
