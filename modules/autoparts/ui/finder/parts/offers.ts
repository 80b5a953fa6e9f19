import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { isServiceType } from '../../../../../common/pricing/catalog-price'
import { addToCart } from '../../../../../ui/pos/cart/add-to-cart'
import { focusSearch } from '../../../../../ui/pos/focus-search'
import { posProduct, stockToSell } from '../../../../../ui/pos/products'
import { pos, usePos } from '../../../../../ui/pos/state'
import { rendererApi } from '../../../../../ui/shell/client'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import type { RelationType } from '../../../common/relation'
import { saleKey, suggest } from '../finder'
import { carOf } from '../sale-vehicle'

export type Suggestion = { product: Fields; relation: RelationType }

/** Puts a part into the sale; what goes with it is then offered. */
export function sellPart(product: Fields): void {
  const { question } = pos()
  if (addToCart(posProduct(product)) === true) sold(product)
  else if (pos().question !== question) whenAnswered(product)
}

/** Its size, its length or how many is asked first; then it is in the sale, or it was left. */
function whenAnswered({ id }: Fields): void {
  const stop = usePos.subscribe(({ touchedLine, question, draft }, before) => {
    const line = touchedLine !== before.touchedLine && draft.cart.find(line => line.line_key === touchedLine?.lineKey)
    if (line && line.id === id) {
      stop()
      sold(line)
    } else if (!question) queueMicrotask(() => pos().question || stop())
  })
}

function sold(product: Fields): void {
  // What was looked for stays in sight, and the next key takes its place.
  focusSearch(35, true)
  // What is sold below zero was just told: nothing takes that sentence away.
  const inCart = pos().draft.cart.reduce((sum, { id, quantity }) => sum + (id === product.id ? quantity : 0), 0)
  if (isServiceType(product.product_type) || inCart <= stockToSell(product))
    notify(`${textOf(product.name)} adicionado ao cupom.`)
  offerWith(idOf(product.id))
}

let newest = 0

async function offerWith(productId: number): Promise<void> {
  const mine = ++newest
  const sale = saleKey(pos())
  const car = pos().draft.vehicleContext
  const suggestions = await suggestionsFor(productId).catch(() => [])
  if (mine === newest && sale === saleKey(pos()) && car === pos().draft.vehicleContext) suggest(suggestions)
}

async function suggestionsFor(productId: number): Promise<Suggestion[]> {
  const known = await rendererApi.invoke('autoparts:recommendations', { productIds: [productId] })
  // What a kit is made of was sold with it.
  const related = known.filter(({ relation_type }) => relation_type !== 'kit_component')
  if (!related.length) return []
  const { vehicleContext } = pos().draft
  const relations = new Map(related.toReversed().map(({ id, relation_type }) => [id, relation_type]))
  const { products } = await rendererApi.invoke('autoparts:search', {
    ...(vehicleContext && carOf(vehicleContext)),
    productIds: related.map(({ id }) => id),
  })
  const sold = new Set(pos().draft.cart.map(line => idOf(line.id)))
  return products.filter(({ id }) => !sold.has(id)).map(product => ({ product, relation: relations.get(product.id)! }))
}
