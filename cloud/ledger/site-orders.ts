import { isOfMarketplace } from '../../common/selling/order-steps'
import { records, text } from '../ask'
import type { Store, StoreOrder } from '../routes/store/store'
import type { CatalogRow, Company, Json } from '../state'
import { movementsOf } from './sale-movements'
import { move } from './shelf'

const delivered = ['delivered', 'completed']

/** Nobody charges such an order at a till, so no sale will ever take its goods. */
const isDue = ({ store }: Company, order: StoreOrder): boolean =>
  (order.order_source === 'site' || isOfMarketplace(order)) &&
  order.collection_status === 'paid' &&
  order.payment_collected_channel !== 'caixa' &&
  delivered.includes(order.status) &&
  !store!.soldAtTills?.includes(String(order.id)) &&
  !store!.neverTaken?.includes(order.id)

/** Marketplaces' goods used to stay in the stock: who has counted the shelf since would lose them a second time. */
export const deliveredBefore = ({ orders }: Store): number[] =>
  orders.filter(order => isOfMarketplace(order) && delivered.includes(order.status)).map(({ id }) => id)

/**
 * The ledger is lowered once for what was paid on the site or to a marketplace, and delivered. Where a sale has taken the
 * goods all the same, or the order is over in another way, they are given back.
 */
export function takeGoodsOf(company: Company, order: StoreOrder): void {
  const store = company.store!
  store.goodsTaken ??= {}
  const taken = store.goodsTaken
  const known = taken[order.id]
  if (isDue(company, order) === Boolean(known)) return
  if (known) {
    for (const movement of known) move(company, { ...movement, delta: -movement.delta }, '')
    delete taken[order.id]
    return
  }
  const movements = movementsOf(company, { items: order.items.flatMap(item => soldLine(company, order, item)) })
  for (const movement of movements) move(company, movement, '')
  taken[order.id] = movements
}

/** These orders a till has sold; the text is what the program stores with its sale. */
export function noteSoldAtTills(company: Company, ids: unknown): void {
  if (!Array.isArray(ids)) return
  company.store!.soldAtTills = ids.filter(id => typeof id === 'string')
  for (const order of company.store!.orders) takeGoodsOf(company, order)
}

function soldLine({ catalog, store }: Company, order: StoreOrder, item: Json): Json[] {
  const offered = store!.published?.items[text(item.product_local_id)]
  const [barcode, name] = [text(item.barcode), text(offered?.name) || text(item.item_name)]
  const hasCode = (row: CatalogRow) =>
    [row.product, ...records(row.product.variants)].some(one => text(one.barcode) === barcode)
  const rows = [...catalog.values()].filter(({ deleted }) => !deleted)
  const row = (barcode && rows.find(hasCode)) || rows.find(({ product }) => text(product.name) === name)
  if (!row) return []
  const itemKey = `site-order:${order.id}:${text(item.id)}`
  return [{ itemKey, catalogKey: row.catalogKey, quantity: item.quantity, variantName: text(item.variation_label) }]
}
