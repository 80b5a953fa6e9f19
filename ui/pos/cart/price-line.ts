import { type Fields, idOf, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { quantityPrice, takesQuantityPrice, variantCreditPrice } from '../../../common/pricing/catalog-price'
import { ownQuantityPrice, productAsSold } from '../../../common/pricing/fractions'
import { cents } from '../../../common/pricing/rounding'
import { applyScheduled533, hasManualPrice, prepareScheduled533 } from '../../../common/pricing/schedule'
import { applyItemSurcharge, removeItemSurcharge, surchargePrice } from '../../../common/pricing/surcharge'
import { isReturnableSaleCharge, isTableItem } from '../../../common/selling/line-kinds'
import type { CartLine } from '../../../common/selling/sale'

/** The three names under which a line carries its unit price. */
export const atUnitPrice = (price: number) => ({ price, unit_price: price, effective_price: price })

const onCredit = (line: Fields) => line.fashion_pricing_mode === 'credit'

/** What a line costs at a quantity, by the rules with which the sale checks it afterwards. */
export function priceCartLine(line: CartLine, quantity: unknown = line.quantity): CartLine {
  const many = positive(quantity)
  // Ordered at the table at this price.
  if (isTableItem(line)) return { ...line, quantity: many, ...atUnitPrice(line.price), standard_unit_price: line.price }
  if (line.product_surcharge_applied) return applyItemSurcharge(priceCartLine(removeItemSurcharge(line), many))

  const plain = prepareScheduled533(line)
  const creditPrice = onCredit(plain) ? variantCreditPrice(plain.selected_variant) : 0
  if (creditPrice > 0) return priceOnCredit(plain, many, creditPrice)

  const standard = cents(plain.standard_unit_price || plain.price)
  const manual = hasManualPrice(plain)
  const bulk =
    !manual && takesQuantityPrice(plain)
      ? quantityPrice(standard, plain, many)
      : { price: manual ? cents(plain.price) : standard, applied: false }
  return applyScheduled533({
    ...plain,
    quantity: many,
    ...atUnitPrice(bulk.price),
    standard_unit_price: standard,
    manual_price_override: manual,
    quantity_price_applied: bulk.applied ? 1 : 0,
  })
}

/** The price on store credit; the cash price is worked out beside it, for the moment the customer pays after all. */
function priceOnCredit(line: CartLine, quantity: number, creditPrice: number): CartLine {
  const cashBase = numberOf(line.pricing_cash_base533 || line.fashion_cash_price || line.price)
  const cash = priceCartLine(
    {
      ...line,
      fashion_pricing_mode: 'cash',
      pricing_base533: null,
      price: cashBase,
      standard_unit_price: cashBase,
    },
    quantity,
  )
  return applyScheduled533({
    ...cash,
    ...atUnitPrice(creditPrice),
    standard_unit_price: creditPrice,
    pricing_cash_base533: cashBase,
    fashion_cash_price: cash.price,
    fashion_cash_quantity_applied: cash.quantity_price_applied,
    fashion_pricing_mode: 'credit',
    quantity_price_applied: 0,
  })
}

/** The variant of a line in its product's new record: by its shared key, which survives a new download, else by its id. */
function variantOfLine(line: CartLine, product: Fields): Fields | undefined {
  const variants = Array.isArray(product.variants) ? (product.variants as Fields[]) : []
  const key = textOf(line.variant_cloud_sync_key)
  const ids = [idOf(line.variant_id), idOf(line.selected_variant_id)].filter(Boolean)
  return (
    (key && variants.find(variant => textOf(variant.cloud_sync_key) === key)) ||
    variants.find(variant => ids.includes(idOf(variant.id)))
  )
}

/** The fields by which a line sells a variant, as the catalog has it now. */
export const variantFields = (variant: Fields, sold: Fields, product: Fields) => ({
  selected_variant: variant as Record<string, unknown>,
  variant_name: textOf(variant.name),
  variant_sku: textOf(variant.sku),
  variant_barcode: textOf(variant.barcode),
  // Promotions are the plain product's.
  price: numberOf(variant.price) || numberOf(sold.regular_price ?? sold.price),
  cost: numberOf(variant.cost) || numberOf(sold.cost),
  // Portions are all taken from the product's one stock.
  stock: sold.fraction_mode === 'variant' ? numberOf(sold.stock) : numberOf(variant.stock),
  image_path: textOf(variant.image_path) || textOf(product.image_path),
  ...(isSet(variant.quantity_price_override) ? ownQuantityPrice(variant) : {}),
})

/** A line after its product was loaded again: what changed in the catalog changes in the cart, agreed prices stay. */
export function refreshCartLines(line: CartLine, product: Fields | null | undefined): CartLine {
  // A container's line is made again from its main line.
  if (!product || isReturnableSaleCharge(line)) return line
  const variant = variantOfLine(line, product)
  const sold = line.fraction_mode ? productAsSold(product, line, variant) : product
  const record = { ...sold, ...(variant ? variantFields(variant, sold, product) : {}) } as Fields
  if (isTableItem(line)) return { ...line, stock: numberOf(record.stock), cost: numberOf(record.cost) }

  const price = numberOf(record.price)
  const merged = {
    ...line,
    ...record,
    quantity: numberOf(line.quantity) || 1,
    line_key: line.line_key,
    notes: line.notes,
  } as CartLine
  if (hasManualPrice(line)) return keepManualPrice(line, merged, price)
  return priceCartLine({
    ...merged,
    ...atUnitPrice(price),
    standard_unit_price: price,
    surcharge_base_unit_price: price,
    ...(line.fashion_pricing_mode ? { fashion_cash_price: price } : {}),
    // Prices kept from before belong to the old catalog: with them the sale would be refused as changed.
    pricing_base533: null,
    ...(line.pricing_cash_base533 === undefined ? {} : { pricing_cash_base533: price }),
  })
}

function keepManualPrice(line: CartLine, merged: CartLine, catalogPrice: number): CartLine {
  const surcharged = Boolean(line.product_surcharge_applied)
  const own = surcharged ? numberOf(line.surcharge_base_unit_price) : positive(line.price)
  const kept: CartLine = {
    ...merged,
    ...atUnitPrice(own),
    standard_unit_price: line.standard_unit_price ?? catalogPrice,
    surcharge_base_unit_price: own,
    product_surcharge_applied: false,
    manual_price_override: true,
    priceOverride: true,
    manual_price_original: line.manual_price_original ?? line.standard_unit_price ?? catalogPrice,
    manual_price_by: line.manual_price_by ?? null,
  }
  return surcharged ? applyItemSurcharge(kept) : kept
}

/** A price that somebody with the right to do so gives a line. With a surcharge it is the price before it. */
export function applyManualPrice(line: CartLine, basePrice: unknown, operatorId?: number | null): CartLine {
  const base = Number(basePrice)
  const rounded = roundCurrency(base)
  const surcharged = Boolean(line.product_surcharge_applied)
  if (!Number.isFinite(base) || rounded < 0 || (surcharged && rounded <= 0))
    throw new Error(`Informe um preço base válido${surcharged ? ', maior que zero.' : '.'}`)
  return {
    ...line,
    ...atUnitPrice(surcharged ? surchargePrice(rounded, line.product_surcharge_percent) : rounded),
    surcharge_base_unit_price: rounded,
    manual_price_override: true,
    priceOverride: true,
    quantity_price_applied: 0,
    manual_price_original: line.manual_price_original ?? line.standard_unit_price ?? line.price ?? 0,
    manual_price_by: operatorId ?? null,
  }
}

/** Clothes may cost more on store credit. The same cart back means that no price changed. */
export function repriceFashionCart(cart: CartLine[], credit: boolean): CartLine[] {
  const next = cart.map(line => {
    const toCredit = credit && variantCreditPrice(line.selected_variant) > 0
    return isTableItem(line) || toCredit === onCredit(line) ? line : priceFor(line, toCredit ? 'credit' : 'cash')
  })
  return next.every((line, index) => line === cart[index]) ? cart : next
}

function priceFor(line: CartLine, mode: 'cash' | 'credit'): CartLine {
  if (line.product_surcharge_applied) return applyItemSurcharge(priceFor(removeItemSurcharge(line), mode))
  const plain = prepareScheduled533(line)
  // Before the hour's and the quantity's price, so that both are worked out afresh.
  const catalogPrice = hasManualPrice(plain) ? plain.price : plain.standard_unit_price || plain.price
  const cashBase = numberOf(onCredit(line) ? line.pricing_cash_base533 || line.fashion_cash_price : catalogPrice)
  return priceCartLine({
    ...plain,
    price: cashBase,
    standard_unit_price: cashBase,
    pricing_base533: null,
    pricing_cash_base533: cashBase,
    fashion_pricing_mode: mode,
  })
}

/** The price of another hour, from the price that the line had before any. */
export function priceAtThisHour(line: CartLine): CartLine {
  if (line.product_surcharge_applied) return applyItemSurcharge(priceAtThisHour(removeItemSurcharge(line)))
  return priceCartLine({ ...prepareScheduled533(line), pricing_snapshot533: null, pricing_base533: null })
}
