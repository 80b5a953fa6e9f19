/*
 * Turns the lines that a sale asks for into complete sale lines with product, variant, quantity,
 * price, cost and stock use. priceLines loads products, variants and kits for the whole sale at
 * once, then sends each hint one of two ways: without a product to lineWithoutProduct, otherwise
 * to priceLine, which settles variant and price and passes them to lineAtPrice. Both ways end in
 * finished, which puts the SaleLine together. A line that cannot be sold throws, so it stops the
 * whole call.
 */
import { type Fields, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { isServiceType, variantCreditPrice } from '../../../common/pricing/catalog-price'
import { fractionalSaleInfo, fractionalStockQuantity, productAsSold } from '../../../common/pricing/fractions'
import { sellsByPackage } from '../../../common/pricing/package'
import { cents, decimals } from '../../../common/pricing/rounding'
import { lineTotal } from '../../../common/pricing/totals'
import { dishName } from '../../../common/selling/kitchen'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import { type KitComponent, kitsAmong } from '../../catalog/kits'
import { type ProductRow, productsByIds, type VariantRow, variantsByProduct } from '../../catalog/product-rows'
import { recipeSnapshotForProduct } from '../../catalog/recipes'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import {
  agreedPriceOf,
  amountLeft,
  isSettled,
  type KeptFields,
  keptFields,
  type LineSource,
  type SaleLine,
} from '../sale-line'
import { recipeAsSold } from '../stock/recipe-usage'
import { priceAsSold } from './catalog-pricing'
import { chargedPrice, type Moment, priceInDocument } from './charged-price'
import { productIdOf, productOf, resolveCheckoutVariantReference, variantHints } from './identity'
import { scheduledPricing533 } from './price-schedule'

/** Prices every line from the catalog. What the page says a line costs is a claim that needs the right to make it. */
export function priceLines(source: LineSource): SaleLine[] {
  const products = productsByIds(source.hints.map(productIdOf))
  // Keeps the order of the hints, with null for an agreed line that stands for no product; kitsOf
  // and the last map both find a line's product by its index.
  const found = source.hints.map(hint => productOf(hint, products))
  // Taken from the products found, not from the hints: productOf may reach another id through a
  // barcode or SKU, and variants and kits must belong to that one.
  const ids = found.flatMap(product => product?.id ?? [])
  const variants = variantsByProduct(ids)
  // One sale can hold settled and new lines of the same product, so the kits are looked up once
  // for each kind. Lines of the other kind or without a product become an empty array, which
  // flatMap drops.
  const kitsOf = (settled: boolean) => {
    const sold = source.hints.flatMap((hint, index) => (isSettled(hint) === settled && found[index]?.id) || [])
    return kitsAmong(state.db, sold, { settled })
  }
  const [kits, settledKits] = [kitsOf(false), kitsOf(true)]
  // Read once for all lines, so that a sale priced across midnight or a change of minute does not
  // mix two dates or two percentages.
  const moment = { today: businessDate(), quote: scheduledPricing533.quoteInForce() }
  return source.hints.map((hint, index) => {
    const product = found[index] ?? null
    if (!product) return lineWithoutProduct(hint)
    const kit = (isSettled(hint) ? settledKits : kits).get(product.id) ?? []
    const catalog = { product, variants: variants.get(product.id) ?? [], kit }
    return priceLine(hint, catalog, moment, source)
  })
}

type Catalog = { product: ProductRow; variants: VariantRow[]; kit: KitComponent[] }

const noPrice = (name: string) =>
  new Error(
    `${name} está sem preço de venda. Abra Produtos no Host, informe um valor maior que zero e sincronize os caixas.`,
  )

function quantityOf(hint: Fields): number {
  // Rounded before it is tested: 0.0004 becomes 0 at three places and is refused, while a
  // returnable charge keeps it with its six. The negated comparison refuses NaN as well.
  const quantity = decimals(numberOf(hint.quantity), isReturnableSaleCharge(hint) ? 6 : 3)
  if (!(quantity > 0)) throw new Error('Informe um peso ou quantidade válida.')
  return quantity
}

/**
 * A type that is not known here counts as an ordinary product.
 */
function typeOf(type: unknown): SaleLine['product_type'] {
  if (isServiceType(type)) return 'service'
  return type === 'weight' || type === 'meter' ? type : 'product'
}

/** A line of an agreed document that stands for no product: labour, freight, a free text. */
function lineWithoutProduct(hint: Fields): SaleLine {
  const name = textOf(hint.name) || textOf(hint.description) || 'Item'
  // With no agreed price this comes to zero, which the next line refuses.
  const price = priceInDocument(hint, agreedPriceOf(hint) ?? 0)
  if (!price) throw noPrice(name)
  const type = typeOf(hint.product_type ?? hint.productType)
  return finished(hint, {
    product: null,
    variant: null,
    name,
    quantity: quantityOf(hint),
    type,
    unit: textOf(hint.unit).toUpperCase() || (type === 'service' ? 'SERV' : 'UN'),
    price,
    regularPrice: cents(hint.regular_price ?? price),
    cost: positive(hint.cost),
  })
}

function priceLine(hint: Fields, catalog: Catalog, moment: Moment, source: LineSource): SaleLine {
  const { product, variants } = catalog
  const quantity = quantityOf(hint)
  const name = textOf(hint.name) || product.name
  const charge = isReturnableSaleCharge(hint)
  // A returnable charge skips the choice of a variant, which could otherwise throw.
  const variant = charge ? null : variantOf(hint, product, variants)
  // What was settled is sold as it is; a combo that is picked now needs all that it is made of.
  if (isSet(product.recipe_enabled) && !isSettled(hint)) recipeSnapshotForProduct(product, quantity)
  const type = typeOf(product.product_type)
  const fractions = sellsByPackage(product)
  const sold = fractions ? productAsSold<Fields>(product, hint, variant) : product

  const asked = priceAsSold(product, sold, variant, quantity, moment.today)
  const agreed = agreedPriceOf(hint)
  // A quote names the cash price: on store credit its clothes cost what they always do.
  const onCredit = source.onCredit && (agreed === undefined || Boolean(hint.quote_item_id))
  // Zero means that no credit price applies, and the || below then falls back. With a credit price
  // of 120 and a catalog price of 100, expected is 120; with 0 it is 100.
  const creditPrice = onCredit ? variantCreditPrice(variant) : 0
  const expected = creditPrice || asked.expected
  // Only a line without an agreed price goes through chargedPrice, and so through the price
  // schedule. For a quote sold on store credit the credit price replaces the agreed one: agreed at
  // 90 with a credit price of 120, it costs 120.
  const price = charge
    ? cents(hint.price)
    : agreed === undefined
      ? chargedPrice(hint, product, expected, type, moment)
      : priceInDocument(hint, creditPrice || agreed)
  if (!(price > 0)) throw noPrice(name)
  return lineAtPrice(hint, catalog, variant, { price, regularPrice: asked.regular, creditPriced: creditPrice > 0 })
}

/**
 * What lineAtPrice takes from its caller as given; the check for a price above zero is made in
 * priceLine, not there.
 */
type Settled = Pick<Priced, 'price' | 'regularPrice' | 'creditPriced'>

/** Goods at a price that is settled, whether or not they are still for sale. */
export function lineAtPrice(
  hint: Fields,
  { product, kit: components }: Pick<Catalog, 'product' | 'kit'>,
  variant: VariantRow | null,
  settled: Settled,
): SaleLine {
  const quantity = quantityOf(hint)
  const type = typeOf(product.product_type)
  const fractions = sellsByPackage(product)
  const sold = fractions ? productAsSold<Fields>(product, hint, variant) : product
  // Emptied for a recipe or a service, so that unit, cost and the finished line all treat it as
  // having no kit.
  const kit = isSet(product.recipe_enabled) || type === 'service' ? [] : components
  return finished(hint, {
    ...settled,
    product,
    variant,
    name: textOf(hint.name) || product.name,
    quantity,
    type,
    // The work of a repair has no unit of the shelf.
    unit: type === 'service' && hint.technical_order_item_id ? 'SERV' : unitOf(product, sold, kit.length > 0),
    cost: unitCost(product, sold, variant, quantity, kit),
    fraction: fractions ? fractionalSaleInfo(product, hint, variant) : null,
    stockQuantity: type === 'service' ? 0 : fractionalStockQuantity(product, hint, quantity, variant),
    kit,
  })
}

function variantOf(hint: Fields, product: ProductRow, variants: readonly VariantRow[]): VariantRow | null {
  const hints = variantHints(hint)
  // Looked up by id alone, and before the filter below, which would hide it. Only a settled line
  // may keep a variant that is switched off.
  const switchedOff = variants.find(({ id, active }) => id === hints.variantId && active !== 1)
  if (switchedOff && isSettled(hint)) return switchedOff
  const active = variants.filter(variant => variant.active === 1)
  if (!active.length) return null
  // Only a product with fraction sale may be sold as itself while it has active variants; the
  // check below lets a missing row pass just for that match.
  const allowBase = isSet(product.fraction_sale_enabled)
  const decision = resolveCheckoutVariantReference(product.id, hints, { allowBase }, active)
  if (!decision.row && decision.matchedBy !== 'baseProduct')
    throw new Error(`A variação de ${product.name} não existe, é ambígua ou ainda não terminou de sincronizar.`)
  return decision.row
}

function unitOf(product: ProductRow, sold: Fields, kit: boolean): string {
  if (isSet(product.recipe_enabled) || kit) return 'UN'
  return textOf(sold.unit) || 'UN'
}

/**
 * The first source that fits decides. A recipe comes before a kit, whose parts are added up: 12
 * and 5 make 17. A variant with cost 0 takes the product's cost.
 */
function unitCost(
  product: ProductRow,
  sold: Fields,
  variant: VariantRow | null,
  quantity: number,
  kit: readonly { costPerKit: number }[],
): number {
  if (isSet(product.recipe_enabled)) return recipeAsSold(product, quantity).unitCost
  if (kit.length) return kit.reduce((sum, part) => sum + part.costPerKit, 0)
  if (sellsByPackage(product)) return positive(sold.cost)
  return positive(variant?.cost) || positive(product.cost)
}

/**
 * The optional fields are left out by lineWithoutProduct; finished fills them with null, 0, an
 * empty list or false.
 */
type Priced = {
  product: ProductRow | null
  variant: VariantRow | null
  name: string
  quantity: number
  type: SaleLine['product_type']
  unit: string
  price: number
  regularPrice: number
  cost: number
  fraction?: SaleLine['fraction']
  stockQuantity?: number
  kit?: SaleLine['autopartsKitComponents']
  creditPriced?: boolean
}

function kept(hint: Fields): KeptFields {
  const line: Record<string, unknown> = {}
  // Only undefined is skipped; null, 0 and an empty text are carried over.
  for (const field of keptFields) if (hint[field] !== undefined) line[field] = hint[field]
  return line
}

function finished(hint: Fields, priced: Priced): SaleLine {
  const { product, variant, name, quantity, type, price } = priced
  const id = product?.id ?? null
  const gross = lineTotal(price, quantity)
  const charge = isReturnableSaleCharge(hint)
  // A preset id left on the hint counts only when the line is really sold as a preset portion;
  // otherwise it would reach the description.
  const portion = priced.fraction?.mode === 'preset' ? hint.fraction_preset_id : ''
  // The kept fields come first, so that whatever is computed here wins over a hint's field of the
  // same name. The base_ fields hold the price before the sale's surcharge: withSurcharge spreads
  // over base_line_gross and replaces only total, price and unit_price.
  return {
    ...kept(hint),
    id,
    productId: id,
    product_id: id,
    name,
    description: dishName(name, { variant_name: variant?.name, fraction_preset_id: portion }, product),
    quantity,
    unit: priced.unit,
    product_type: type,
    fiscal_item_type: type === 'service' ? 'service' : 'goods',
    regular_price: priced.regularPrice,
    base_unit_price: price,
    base_line_gross: gross,
    price,
    unit_price: price,
    total: roundCurrency(gross),
    cost: priced.cost,
    stock_quantity: priced.stockQuantity ?? 0,
    variant_id: variant?.id ?? null,
    variant_name: textOf(variant?.name),
    variant_sku: textOf(variant?.sku),
    variant_barcode: textOf(variant?.barcode),
    variant_cloud_sync_key: textOf(variant?.cloud_sync_key),
    returnable_enabled: !charge && isSet(product?.returnable_enabled) ? 1 : 0,
    returnable_charge: charge ? 1 : 0,
    return_product_id: charge ? null : (product?.return_product_id ?? null),
    return_product_catalog_key: charge ? '' : (product?.return_product_catalog_key ?? ''),
    return_quantity: product?.return_quantity ?? 1,
    return_due_days: product?.return_due_days ?? 0,
    product,
    variant,
    fraction: priced.fraction ?? null,
    autopartsKitComponents: priced.kit ?? [],
    creditPriced: priced.creditPriced ?? false,
    handedOver: amountLeft(hint, quantity),
  }
}
