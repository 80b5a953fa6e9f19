import { packagePriceAfter } from '../../../common/catalog/prices'
import { type Fields, isSet, listOf, numberOf } from '../../../common/fields'
import { products, productVariants } from '../../database/schema/catalog'
import { insertRow, updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { ProductRow, VariantRow } from '../product-rows'
import { differs } from './sizes'

/*
 * What comes from the cloud. It knows what all computers have counted and moved, so nothing of this is told to it again.
 */

/** Stores the columns of a received product, of a new one where no id is given. */
export function receiveProduct(id: number | undefined, row: Partial<ProductRow>): number {
  if (!id) return insertRow(state.db, products, row)
  updateRow(state.db, products, id, row)
  return id
}

/** The same for one of its sizes. */
export function receiveSize(id: number | undefined, row: Partial<VariantRow>): void {
  if (id) updateRow(state.db, productVariants, id, row)
  else insertRow(state.db, productVariants, row)
}

/** The product as it is here. */
type Known = { price: number; isNews: boolean }

/**
 * The cloud's panel prices a product alone, and means its sizes and loose units: the tills sell at theirs. Who is told of it
 * a second time keeps what it has, until the Host has sent those as well. Of a product that is new here nobody knows which
 * of the two prices is the older one, and theirs is sold at.
 */
export function pricesAsMeant(received: Fields, known: Known | null): Fields {
  const price = numberOf(received.price)
  if (!(price > 0) || isSet(received.recipe_enabled)) return received
  if (isSet(received.fraction_sale_enabled)) {
    const loose = numberOf(received.sale_unit_price)
    if (!(loose > 0) || !differs(price, loose)) return received
    const changed = known && differs(price, known.price) ? price : loose
    if (known?.isNews === false)
      return { ...received, price: undefined, sale_unit_price: undefined, sale_package_price: undefined }
    const meant = { ...received, price: changed, sale_unit_price: changed }
    return { ...meant, sale_package_price: packagePriceAfter(received, meant) }
  }
  const sizes = listOf(received.variants)
  const isPriced = (size: Fields) => numberOf(size.price) > 0
  const sold = sizes.filter(size => isPriced(size) && isSet(size.active ?? 1))
  const lowest = Math.min(...sold.map(size => numberOf(size.price)))
  if (!sold.length || !differs(price, lowest)) return received
  if (!known) return { ...received, price: lowest }
  const meant = { price: known.isNews ? price : undefined }
  return { ...received, ...meant, variants: sizes.map(size => (isPriced(size) ? { ...size, ...meant } : size)) }
}
