/*
 * Looks up what goes with a part just sold and hands it to suggest, from where the Offer bar reads
 * it. Two requests follow each other: one for the related ids, one for their products, narrowed to
 * the sale's car if it has one.
 */
import { type Fields, idOf } from '../../../../../common/fields'
import { pos } from '../../../../../ui/pos/state'
import { rendererApi } from '../../../../../ui/shell/client'
import type { RelationType } from '../../../common/relation'
import { suggest } from '../finder'
import { saleKey } from '../sale-key'
import { carOf } from '../sale-vehicle'

export type Suggestion = { product: Fields; relation: RelationType }

let newest = 0

/** What goes with a part that was just sold. */
export async function offerWith(productId: number): Promise<void> {
  const mine = ++newest
  const sale = saleKey()
  const car = pos().draft.vehicleContext
  const suggestions = await suggestionsFor(productId).catch(() => [])
  // A late answer is dropped if another part was sold since, or if the sale or its car changed. A
  // failed request counts as an empty list and so clears the former offer.
  if (mine === newest && sale === saleKey() && car === pos().draft.vehicleContext) suggest(suggestions)
}

async function suggestionsFor(productId: number): Promise<Suggestion[]> {
  const known = await rendererApi.invoke('autoparts:recommendations', { productIds: [productId] })
  // What a kit is made of was sold with it.
  const related = known.filter(({ relation_type }) => relation_type !== 'kit_component')
  if (!related.length) return []
  const { vehicleContext } = pos().draft
  // A Map keeps the last entry of a key; reversed, the first relation listed for a part wins.
  const relations = new Map(related.toReversed().map(({ id, relation_type }) => [id, relation_type]))
  const { products } = await rendererApi.invoke('autoparts:search', {
    ...(vehicleContext && carOf(vehicleContext)),
    productIds: related.map(({ id }) => id),
  })
  // Read after both requests, so a part added meanwhile isn't offered.
  const sold = new Set(pos().draft.cart.map(line => idOf(line.id)))
  return products.filter(({ id }) => !sold.has(id)).map(product => ({ product, relation: relations.get(product.id)! }))
}
