import { normalizeUnit } from '../../../../common/catalog/units'
import { type Fields, isSet, listOf, numberOf, positive, textOf } from '../../../../common/fields'
import { cents } from '../../../../common/pricing/rounding'
import {
  countedInPackages,
  looseUnit,
  type OpenedPrices,
  openedPrices,
  priceIn,
} from '../../../../common/purchasing/counted-goods'
import { type CountedLine, contentOf, countedLine, isPackageReviewed, keepsSale, openedUnits } from './counted'
import { type InvoiceReviewItem, productOf, sizeRow } from './line'

type InvoiceCombo = {
  id: number
  name: string
  price: number
  quantity: number
  unit: string
  components: Fields[]
}

/** The combos that sell just such a package already. */
export function matchingInvoiceCombos(line: InvoiceReviewItem): InvoiceCombo[] {
  const known = productOf(line)?.invoicePrices451 as Fields | undefined
  const [content, { unit }] = [contentOf(line), countedLine(line)]
  return listOf(known?.combos)
    .map(combo => ({
      id: numberOf(combo.id),
      name: textOf(combo.name),
      price: numberOf(combo.price),
      quantity: numberOf(combo.quantity),
      unit: textOf(combo.unit),
      components: listOf(combo.components),
    }))
    .filter(combo => Math.abs(combo.quantity - content) < 0.00000001 && combo.unit === unit)
}

/** The combo that the packages become. The only one that fits is meant until somebody says otherwise. */
export function comboOf(line: InvoiceReviewItem): InvoiceCombo | undefined {
  const combos = matchingInvoiceCombos(line)
  if (line.comboProductId === undefined) return combos.length === 1 ? combos[0] : undefined
  return combos.find(({ id }) => id === line.comboProductId)
}

/** Whether it is sold by what is in the packages once it has entered. */
export const sellsLoose = (line: InvoiceReviewItem): boolean =>
  line.packageDecision === 'convert' || (line.packageDecision === 'keep' && keepsSale(line))

/** The typed price of one, 0 for none. A price that was meant for a whole package is shared by what is in it. */
function typedPrice(line: InvoiceReviewItem, { unit }: CountedLine): number {
  if (!line.salePrice) return 0
  const { amount, perPackage } = line.salePrice
  const isLoose = sellsLoose(line)
  if (isLoose && perPackage) return priceIn(unit, amount / contentOf(line))
  return priceIn(unit, !isLoose && !perPackage && line.packageDecision ? amount * contentOf(line) : amount)
}

/** Another price for one. Nothing, or the price that it has anyway, is left to the catalog. */
export function withSalePrice(line: InvoiceReviewItem, amount: number | null): InvoiceReviewItem {
  const untouched = { ...line, salePrice: null }
  if (!amount || amount === pricesOf(untouched).unitPrice) return untouched
  const unit = productOf(line)?.unit
  // Until its packages are decided about, somebody means the price that the shop has now: by the box, or by the bottle.
  const perPackage = line.packageDecision ? !sellsLoose(line) : !line.goods || looseUnit(unit) !== normalizeUnit(unit)
  return { ...line, salePrice: { amount, perPackage } }
}

/** What one of it sells for once the line is in, and a closed package of it (0: it is not sold so). */
export function pricesOf(line: InvoiceReviewItem): OpenedPrices {
  const counted = countedLine(line)
  const { unitCost } = counted
  const typed = { unitPrice: typedPrice(line, counted), packagePrice: line.salePackagePrice ?? 0 }
  const product = productOf(line)
  if (line.packageDecision === 'convert' && !keepsSale(line)) {
    const opened = { ...openedUnits(line, counted), factor: contentOf(line), unitCost }
    const preservePackagePrice = line.salePackagePrice === null
    const prices = openedPrices(product ?? { unit: counted.unit }, { ...opened, preservePackagePrice }, typed)
    if (line.packageSaleMode !== 'combo' || typed.packagePrice) return prices
    // A shop that has sold the boxes until now goes on asking that for them.
    const usual = product && countedInPackages(product, opened) ? positive(product.price) : 0
    return { ...prices, packagePrice: comboOf(line)?.price || usual || cents(prices.unitPrice * opened.factor) }
  }
  // Whoever names no price for something new sells it for what it costs.
  const unitPrice = typed.unitPrice || (line.goods ? usualPrice(line.goods) : priceIn(counted.unit, unitCost))
  const packagePrice = isSet(product?.fraction_sale_enabled) ? positive(product?.sale_package_price) : 0
  return { unitPrice, packagePrice }
}

function usualPrice(goods: NonNullable<InvoiceReviewItem['goods']>): number {
  const { product } = goods
  const own = isSet(product.fraction_sale_enabled) ? product.sale_unit_price : sizeRow(goods)?.price
  return positive(own) || positive(product.price)
}

/** Whether it is sold at one price, which can be typed here: opened packages have two, and what is sold both ways keeps its own. */
export const hasOnePrice = (line: InvoiceReviewItem): boolean =>
  !isPackageReviewed(line) || (line.packageDecision === 'keep' && !keepsSale(line))

/** Something new, and nobody has named a price for one of it. */
export const sellsAtCost = ({ goods, salePrice }: InvoiceReviewItem): boolean => !goods && !salePrice

/** What is earned on one, in percent of its cost; null without a price or a cost. */
export function marginOf(line: InvoiceReviewItem): number | null {
  const { unitPrice } = pricesOf(line)
  const { unitCost } = countedLine(line)
  return unitPrice > 0 && unitCost > 0 ? (unitPrice / unitCost - 1) * 100 : null
}
