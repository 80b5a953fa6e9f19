import { type Fields, idOf } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { kitsAmong } from '../../../../main/catalog/kits'
import { productsByIds, variantsByProduct } from '../../../../main/catalog/product-rows'
import { state } from '../../../../main/frame/state'
import { lineAtPrice, priceLines } from '../../../../main/sale/pricing/price-lines'
import { agreedPrice, type SaleLine } from '../../../../main/sale/sale-line'
import type { CheckoutSnapshot } from '../checkout/snapshot'
import type { DeliveryOrderDetail } from '../records'

/** What an order sells, in the order of its own lines, each with the price that was agreed on. */
export const agreedItems = ({ checkout_json, items }: DeliveryOrderDetail): readonly Fields[] =>
  storedRecord<CheckoutSnapshot>(checkout_json).items ??
  items.map(({ product_id, variant_id, name, quantity, price_cents, unit }) => ({
    id: product_id,
    variant_id,
    name,
    quantity,
    unit,
    price: price_cents / 100,
  }))

/** The same as lines of a sale, containers included, whatever became of the catalog since. */
export function agreedLines(items: readonly Fields[]): SaleLine[] {
  const ids = items.map(({ id }) => idOf(id))
  const [products, variants] = [productsByIds(ids), variantsByProduct(ids)]
  const kits = kitsAmong(state.db, ids, { settled: true })
  return items.map(item => {
    const id = idOf(item.id)
    const price = Number(item.price)
    const product = products.get(id)
    // A record that is gone altogether leaves its name and its price.
    if (!product) return priceLines({ onCredit: false, hints: [{ ...item, id: 0, [agreedPrice]: price }] })[0]!
    const variant = variants.get(id)?.find(size => size.id === idOf(item.variant_id)) ?? null
    const settled = { price, regularPrice: Number(item.regular_price) || price }
    return lineAtPrice(item, { product, kit: kits.get(id) ?? [] }, variant, settled)
  })
}
