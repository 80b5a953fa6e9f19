import type { Fields } from '../../common/fields'
import { isCalledOff, isOfMarketplace } from '../../common/selling/order-steps'
import { presentationOfQuoteItem } from '../../common/selling/quote-line'
import { variantsOf } from '../catalog/product-rows'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import type { DocumentsAway } from '../stock/away/documents'
import { resolveSourceItem } from '../tables/source-items'
import { onlineDetail } from './detail'
import { type InboxRow, inboxRow } from './inbox'
import { handedOn, isPacked, packedOrder, type Standing } from './packed'
import { paymentsOf } from './sale-of-order'

const dayMs = 86_400_000

/** Whoever hasn't paid for delivered goods by then pays nowhere that a till hears of. */
const waitsFor = ({ status }: Standing): number => (handedOn.includes(status) ? 3 : 30) * dayMs

/** Packed orders whose goods are still to leave the stock. */
export const onlineOrdersAway: DocumentsAway = {
  kind: packedOrder,
  where: 'em pedidos prontos',
  everywhere: true,
  open() {
    const since = (ms: number) => new Date(Date.parse(now()) - ms).toISOString()
    return statement<Standing & { remote_id: number; created_at: string }>(
      state.db,
      `SELECT remote_id, status, preparation_status, created_at FROM online_order_inbox
       WHERE created_at > ? AND (collection_status <> 'paid' OR status NOT IN ('delivered', 'completed'))`,
    )
      .all(since(30 * dayMs))
      .filter(order => isPacked(order) && order.created_at > since(waitsFor(order)))
      .map(({ remote_id }) => remote_id)
  },
  lines(id) {
    const order = inboxRow(id)
    if (!order || !isPacked(order) || isTaken(order)) return []
    return orderedLines(id)
  },
}

/** Nobody has packed, charged or called it off. */
export function isBeingPrepared(id: number): boolean {
  const order = inboxRow(id)
  return !!order && !isPacked(order) && !isCalledOff(order) && !isTaken(order)
}

/** A sale takes the goods, or the cloud, once an order that was paid on the site or to a marketplace is delivered. */
function isTaken({ remote_id, status }: InboxRow): boolean {
  const [payment] = paymentsOf(remote_id)
  if (payment?.by !== 'site') return payment !== undefined
  const { sale } = onlineDetail(remote_id)
  return handedOn.includes(status) || !(sale.order_source === 'site' || isOfMarketplace(sale))
}

const orderedLines = (id: number): Fields[] =>
  onlineDetail(id).items.map(item => {
    const { product } = resolveSourceItem(item)
    if (!product) return { ...item, id: null }
    const { variant, fields } = presentationOfQuoteItem({ ...product, variants: variantsOf(product.id) }, item)
    return { ...item, id: product.id, ...(variant && { variant_id: variant.id }), ...fields }
  })
