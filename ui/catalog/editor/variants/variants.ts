import { productUnitOptions } from '../../../../common/catalog/units'
import { type Fields, idOf, isSet, listOf, numberOf, positive, textOf } from '../../../../common/fields'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { decimals } from '../../../../common/pricing/rounding'
import type { EditedProduct } from '../product'

/** A size, colour or other choice of a product, as the editor holds it. */
export type EditedVariant = Fields

export const variantsOf = (product: EditedProduct): EditedVariant[] => listOf(product.variants)

export const isActive = ({ active }: EditedVariant): boolean => active !== 0 && active !== '0'

export const activeVariants = (product: EditedProduct): EditedVariant[] => variantsOf(product).filter(isActive)

/** In sizes or colours, each with its own stock: what the product itself says of stock, cost and price follows them. */
export const isSized = (product: EditedProduct): boolean =>
  !isSet(product.fraction_sale_enabled) && activeVariants(product).length > 0

export const stockOfSizes = (product: EditedProduct): number =>
  activeVariants(product).reduce((sum, { stock }) => sum + numberOf(stock), 0)

/** One that is not stored yet is known by a key of the editor. */
export const keyOf = (variant: EditedVariant): string =>
  idOf(variant.id) ? `id-${idOf(variant.id)}` : textOf(variant._fashionKey)

const newKey = () => ({ _fashionKey: crypto.randomUUID() })

export const newVariant = (product: EditedProduct): EditedVariant => ({
  ...newKey(),
  name: '',
  sku: '',
  barcode: '',
  image_path: '',
  cost: numberOf(product.cost),
  price: numberOf(product.price),
  stock: 0,
  min_stock: numberOf(product.min_stock),
  quantity_price_override: 0,
  quantity_price_enabled: 0,
  quantity_price_min: 6,
  quantity_price_mode: 'fixed',
  quantity_price_value: 0,
  attributes: {},
  attributes_json: '{}',
  active: 1,
})

const withAttributes = (variant: EditedVariant, attributes: Fields): EditedVariant => ({
  ...variant,
  attributes,
  attributes_json: JSON.stringify(attributes),
})

/** A garment's new size; with a source it is a copy that waits for its own size and colour. */
export function newFashionVariant(product: EditedProduct, size = '', source?: EditedVariant): EditedVariant {
  const { id: _, ...copied } = source ?? {}
  const variant: EditedVariant = {
    ...newVariant(product),
    ...copied,
    ...newKey(),
    cloud_sync_key: '',
    name: source ? `${textOf(source.name)} (cópia)` : size,
    sku: '',
    barcode: '',
    active: 1,
    stock: 0,
  }
  const attributes = source ? parseProductAttributes(source) : {}
  return withAttributes(variant, { ...attributes, credit_price: numberOf(attributes.credit_price), size, color: '' })
}

const automaticName = ({ color, size }: Fields) => [textOf(color), textOf(size)].filter(Boolean).join(' / ')

/** Size and colour name the variant until somebody names it. */
export function editAttributes(variant: EditedVariant, change: Fields): EditedVariant {
  const before = parseProductAttributes(variant)
  const after = { ...before, ...change }
  const named = textOf(variant.name)
  const own = named && named !== automaticName(before)
  return { ...withAttributes(variant, after), name: own ? variant.name : automaticName(after) }
}

/**
 * What it costs moves its price by what it earned until now. That is remembered until somebody changes the price: on the
 * way to "0,80" the cost is 0 for a moment.
 */
export function withVariantCost(variant: EditedVariant, cost: number, product: EditedProduct): EditedVariant {
  const before = positive(variant.cost)
  const known = before > 0 ? (positive(variant.price) / before - 1) * 100 : numberOf(product.margin_percent) || 50
  const earned = numberOf(variant._earned ?? Math.max(0, known))
  return { ...variant, cost, price: decimals(cost * (1 + earned / 100), 2), _earned: earned }
}

export const withVariantPrice = ({ _earned: _, ...variant }: EditedVariant, price: number): EditedVariant => ({
  ...variant,
  price,
})

export const marginOf = ({ price, cost }: EditedVariant): number =>
  positive(cost) > 0 ? Math.max(0, (positive(price) / positive(cost) - 1) * 100) : 0

export const withVariantMargin = (variant: EditedVariant, margin: number): EditedVariant =>
  withVariantPrice(variant, decimals(positive(variant.cost) * (1 + margin / 100), 2))

/** In which unit a garment and all its sizes are sold. */
export const fashionUnitOf = ({ product_type, unit }: EditedProduct): string =>
  product_type === 'weight' ? 'KG' : product_type === 'meter' ? 'M' : textOf(unit).toUpperCase() || 'PC'

export const takesFractions = (unit: string): boolean => unit === 'KG' || unit === 'M'

export function applyFashionSaleUnit(product: EditedProduct, unit: string): EditedProduct {
  if (!productUnitOptions.some(({ code }) => code === unit)) throw new Error('Selecione uma unidade de venda válida.')
  return {
    ...product,
    unit,
    product_type: unit === 'KG' ? 'weight' : unit === 'M' ? 'meter' : 'product',
    fiscal_item_type: 'goods',
    package_unit: unit,
    package_quantity: 1,
    recipe_enabled: 0,
    fraction_sale_enabled: 0,
    ...(unit !== 'KG' && { scale_code: '', scale_label_profile: '' }),
  }
}
