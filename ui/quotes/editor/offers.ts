/*
 * Turns a product found by the search into the ways it can be sold, and an offer that was picked
 * into a quote line. A product is split by its variants, by package, unit and portions, or not at
 * all, and each of these paths ends in the same builder, which takes the identity from the product
 * and the prices, codes and unit from the record as sold. Lines for goods outside the catalog are
 * made here too and have no product id.
 */
import { type Fields, idOf, isSet, listOf, numberOf, textOf } from '../../../common/fields'
import { normalizedFractionOptions, productAsSold } from '../../../common/pricing/fractions'
import { baseUnitOf, sellsByPackage } from '../../../common/pricing/package'
import { variantFields } from '../../pos/cart/price-line'
import { formatQuantity3 } from '../../shell/words/formats'
import type { QuoteLine } from '../../shell/words/sale/quotes'

/** One way to sell a product: the till has to know which size, box or portion a quote means. */
export type Offer = {
  /**
   * Tells offers of one product apart, such as "5 package" and "5 variant 9" for product 5.
   */
  key: string
  productId: number | null
  name: string
  sku: string
  barcode: string
  unit: string
  /** Without a promotion. */
  listPrice: number
  price: number
  /** In the unit in which it is counted. */
  stock: string
}

/**
 * The stock is worded in the base unit when the product sells by package, even for the offer of a
 * whole box; otherwise in the unit of the offer.
 */
const offerOf = (product: Fields, sold: Fields, presentation = '', key = ''): Offer => {
  const name = textOf(product.name) || 'Produto'
  const unit = textOf(sold.unit).toUpperCase() || 'UN'
  // The fallback applies only to a missing regular price; a regular price of 0 stays 0.
  const listPrice = numberOf(sold.regular_price ?? sold.price)
  return {
    key: `${idOf(product.id)} ${key}`,
    productId: idOf(product.id) || null,
    name: presentation ? `${name} • ${presentation}` : name,
    sku: textOf(sold.sku),
    barcode: textOf(sold.barcode),
    unit,
    listPrice,
    price: numberOf(sold.effective_price ?? sold.price),
    stock: `${formatQuantity3(sold.stock)} ${sellsByPackage(product) ? baseUnitOf(product) : unit}`,
  }
}

/**
 * The variant's own price is written over both the regular and the effective price, so its list
 * price and its price are equal. Name and codes come from the variant as well.
 */
function offerOfVariant(product: Fields, variant: Fields): Offer {
  const sold = productAsSold(product, {}, variant)
  const own = variantFields(variant, sold, product)
  const { price } = own
  return offerOf(
    product,
    { ...sold, ...own, sku: variant.sku, barcode: variant.barcode, regular_price: price, effective_price: price },
    textOf(variant.name),
    `variant ${idOf(variant.id)}`,
  )
}

/** What can be offered of a product that was found. A code that was read means one of its sizes or packages only. */
export function offersOf(product: Fields): Offer[] {
  const read = product.selected_variant as Fields | undefined
  if (read) return [offerOfVariant(product, read)]
  const mode = textOf(product.fraction_sale_mode)
  // A variant without an active field counts as active.
  const variants = listOf(product.variants).filter(({ active }) => active === undefined || isSet(active))
  // Where sizes exist, the bare product is not offered beside them. A fraction mode on the product
  // skips the sizes and goes on to the packages.
  if (variants.length && !mode) return variants.map(variant => offerOfVariant(product, variant))
  if (!sellsByPackage(product)) return [offerOf(product, product)]

  const portions = normalizedFractionOptions(product.fraction_options_json, product)
  // The codes are spread last further down, so a portion's own codes replace those of the product,
  // while package and unit keep what the product has.
  const ways = [
    { mode: 'package', presentation: '', line: { fraction_mode: 'package' }, codes: {} },
    { mode: 'unit', presentation: '', line: { fraction_mode: 'unit' }, codes: {} },
    ...portions.map(({ id, label, code, barcode }) => ({
      mode: `preset ${id}`,
      presentation: label,
      line: { fraction_mode: 'preset', fraction_preset_id: id },
      codes: { sku: code, barcode },
    })),
  ]
  // A preset needs its id to match one portion: "preset" with the id "meia" becomes "preset meia".
  // An empty mode keeps all the ways, and a mode that matches none gives an empty list.
  const wanted = mode === 'preset' ? `preset ${textOf(product.fraction_preset_id)}` : mode
  return ways
    .filter(way => !wanted || way.mode === wanted)
    .map(way => offerOf(product, { ...productAsSold(product, way.line), ...way.codes }, way.presentation, way.mode))
}

/**
 * The random part can be shorter than four characters, since 0.5 in base 36 is "0.i"; padding
 * makes that "i000".
 */
const newId = (kind: string) => `${kind}-${Date.now()}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`

/**
 * The key and the stock are dropped, so description, codes, unit and price are what still tells
 * one size or portion from another. A list price of 0 gives way to the price.
 */
export const lineOfOffer = ({ productId, name, sku, barcode, unit, listPrice, price }: Offer): QuoteLine => ({
  id: newId('item'),
  productId,
  sku,
  barcode,
  description: name,
  quantity: 1,
  unit,
  listPrice: listPrice || price,
  unitPrice: price,
  notes: '',
})

/** Something that the catalog doesn't have. */
export const freeLine = (description = ''): QuoteLine => ({
  id: newId('custom'),
  productId: null,
  sku: '',
  barcode: '',
  description: description || 'Item personalizado',
  quantity: 1,
  unit: 'UN',
  listPrice: 0,
  unitPrice: 0,
  notes: '',
})
