import { resolveCheckoutVariantIdentity } from '../../../common/catalog/identity'
import { type Fields, isSet, numberOf, textOf } from '../../../common/fields'
import { fractionalStockQuantity } from '../../../common/pricing/fractions'
import { partsOfKits } from '../../catalog/kits'
import { type ProductRow, productsByIds, type VariantRow, variantsByProduct } from '../../catalog/product-rows'
import { state } from '../../frame/state'
import { productIdOf, productOf, variantHints } from '../../sale/pricing/identity'
import { agreedPrice } from '../../sale/sale-line'
import { type ShelfGoods, takenFromShelf } from './taken-from-shelf'

/**
 * Documents whose goods leave the shelf before a sale takes them from the stock: tables, repairs, orders. Whoever has some
 * is named in `main/program/subsystems.ts`.
 */
export type DocumentsAway = {
  /** Begins the stored name of each: once in use it stays. */
  kind: string
  /** Where its goods are, for whoever counts: "4 em mesas". */
  where: string
  /** Those that wait for their sale with goods that have left. */
  open(): number[]
  /**
   * What has left for one of them, as its sale will charge it, each line with the moment as `left_at`; nothing once it was
   * charged or called off.
   */
  lines(id: number): readonly Fields[]
  /** Each computer of the company knows them, so whoever counts notes them for all. */
  everywhere?: true
}

/** Filled at the start by the program. */
export const documentsAway: DocumentsAway[] = []

/** Goods that have left by another way, whose subsystem itself puts a count right: a driver's. */
export type OtherGoodsAway = Pick<DocumentsAway, 'where'> & { of(productId: number): number }

export const otherGoodsAway: OtherGoodsAway[] = []

export type GoodsAway = ShelfGoods & { document: string }

/** All that has left and waits for its sale. */
export const goodsAway = (): (GoodsAway & { where: string })[] =>
  documentsAway.flatMap(kind => shelfGoods(linesOf(kind)).map(goods => ({ ...goods, where: kind.where })))

/** What this computer alone knows of, and had left by then. */
export const ownGoodsAway = (by: string): GoodsAway[] =>
  shelfGoods(
    documentsAway
      .filter(({ everywhere }) => !everywhere)
      .flatMap(linesOf)
      .filter(line => textOf(line.left_at) <= by),
  )

const linesOf = ({ kind, open, lines }: DocumentsAway) =>
  open().flatMap(id => lines(id).map((line): Fields & { document: string } => ({ ...line, document: `${kind}:${id}` })))

/** What is still out of these documents, by the names that a count has noted. */
export const awayFor = (documents: readonly string[]): GoodsAway[] =>
  shelfGoods(
    documents.flatMap(document => {
      const [kind, id] = document.split(':')
      const lines = documentsAway.find(one => one.kind === kind)?.lines(Number(id)) ?? []
      return lines.map(line => ({ ...line, document }))
    }),
  )

/** What their sale will take of each product and size. A product that nobody knows any more has no shelf. */
export function shelfGoods(lines: readonly (Fields & { document: string })[]): GoodsAway[] {
  const products = productsByIds(lines.map(productIdOf))
  // As in a sale that was agreed on: what nobody sells any more is still that product.
  const found = lines.map(line => productOf({ ...line, [agreedPrice]: 0 }, products))
  const ids = found.flatMap(product => product?.id ?? [])
  const sizes = variantsByProduct(ids)
  const kits = partsOfKits(state.db, ids, { settled: true })
  const sums = new Map<string, GoodsAway>()
  for (const [at, line] of lines.entries()) {
    const product = found[at]
    if (!product) continue
    const variant = sizeOf(line, product, sizes.get(product.id)!)
    const quantity = numberOf(line.quantity)
    const taken = takenFromShelf({
      ...{ product, variant, quantity },
      product_type: product.product_type === 'service' ? 'service' : 'product',
      stock_quantity: fractionalStockQuantity(product, line, quantity, variant),
      autopartsKitComponents: kits.get(product.id) ?? [],
    })
    for (const goods of taken) {
      const key = keyOf({ ...goods, document: line.document })
      const known = sums.get(key)
      sums.set(key, { ...goods, document: line.document, quantity: goods.quantity + (known?.quantity ?? 0) })
    }
  }
  return [...sums.values()]
}

function sizeOf(line: Fields, product: ProductRow, sizes: readonly VariantRow[]): VariantRow | null {
  const hints = variantHints(line)
  const named = sizes.find(({ id }) => id === hints.variantId)
  if (named) return named
  return resolveCheckoutVariantIdentity(sizes, hints, { allowBase: isSet(product.fraction_sale_enabled) }).row
}

export const keyOf = ({ document, product_id, variant_id }: Omit<GoodsAway, 'quantity'>): string =>
  `${document}|${product_id}|${variant_id}`
