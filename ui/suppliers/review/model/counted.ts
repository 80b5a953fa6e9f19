import { normalizeUnit } from '../../../../common/catalog/units'
import { numberOf } from '../../../../common/fields'
import { salePackageUnit } from '../../../../common/pricing/package'
import { roundTo } from '../../../../common/pricing/rounding'
import {
  costsMoreThanOne,
  countedIn,
  countedInPackages,
  type InvoicedGoods,
  looseUnit,
  measureFactor,
  packageDecisionNeeded,
  packagedGoods,
  soldBothWays,
  unitsPerPackage,
} from '../../../../common/purchasing/counted-goods'
import { packageUnitOf } from '../../../../common/purchasing/package-units'
import { type InvoiceReviewItem, productOf } from './line'

const namedBy = ({ item, barcode }: InvoiceReviewItem) => ({ unit: item.unit, ean: barcode })

/** Whether it is asked what becomes of its packages: somebody wished it, or two boxes could be taken for two bottles. */
export const isPackageReviewed = (line: InvoiceReviewItem): boolean =>
  line.packageReviewEnabled ||
  packageDecisionNeeded(namedBy(line), productOf(line)) ||
  costsMoreThanOne(line.item.unit, line.item.realUnitCost, productOf(line))

/** What one package holds. */
export const contentOf = (line: InvoiceReviewItem): number =>
  unitsPerPackage(namedBy(line), line.conversionFactor, productOf(line))

/** Neither its unit, nor the product, nor anybody has told yet what one package holds. */
export const isContentUnknown = (line: InvoiceReviewItem): boolean => !line.conversionFactor && contentOf(line) === 1

/** How a closed package of the line is called. */
export function packageNameOf(line: InvoiceReviewItem): string {
  const product = productOf(line)
  const own = product && soldBothWays(product) ? salePackageUnit(product) : ''
  return line.salePackageUnit || own || packageUnitOf(line.item.unit) || 'PCT'
}

/** Closed boxes of a product that is sold closed and loose anyway: they change nothing about that. */
export const keepsSale = (line: InvoiceReviewItem): boolean =>
  soldBothWays(productOf(line)) && (line.packageDecision === 'keep' || contentOf(line) === 1)

const goodsOf = ({ item }: InvoiceReviewItem): InvoicedGoods => ({
  sourceQuantity: item.quantity,
  sourceUnitCost: item.realUnitCost,
  productCostLineTotal: item.productCostLineTotal,
})

/** As the invoice and the decisions have it, before anybody typed a quantity or a cost. */
function asDecided(line: InvoiceReviewItem) {
  const { item, packageDecision: decision } = line
  const product = productOf(line)
  const goods = goodsOf(line)
  const invoiced = normalizeUnit(item.unit)
  if (isPackageReviewed(line)) {
    if (!decision) return { unit: invoiced, quantity: item.quantity, unitCost: item.realUnitCost }
    const closed = normalizeUnit(product?.unit, packageUnitOf(item.unit) || invoiced)
    const usual = decision === 'keep' ? closed : looseUnit(product?.unit)
    const unit = keepsSale(line) ? normalizeUnit(product?.unit) : line.unit || usual
    return { unit, ...packagedGoods(goods, decision, contentOf(line), product) }
  }
  const unit = line.unit || invoiced
  const factor = measureFactor(invoiced, unit) ?? 1
  if (factor === 1) return { unit, quantity: item.quantity, unitCost: item.realUnitCost }
  return { unit, ...countedIn(goods, factor) }
}

export type CountedLine = {
  unit: string
  quantity: number
  /** Of the goods less their discount. */
  originalUnitCost: number
  /** The same, or what somebody typed. */
  unitCost: number
}

/** What the line brings into the stock, in which unit, and what one of it costs. */
export function countedLine(line: InvoiceReviewItem): CountedLine {
  const { unit, quantity, unitCost } = asDecided(line)
  const { costTotal } = line
  return {
    unit,
    quantity: line.quantity ?? quantity,
    originalUnitCost: unitCost,
    unitCost: costTotal === null || !quantity ? unitCost : roundTo(costTotal / quantity, 6),
  }
}

/* Whoever types what stands there anyway, or nothing, has changed nothing. */

export function withQuantity(line: InvoiceReviewItem, quantity: number): InvoiceReviewItem {
  const isOther = quantity > 0 && quantity !== asDecided(line).quantity
  return { ...line, quantity: isOther ? quantity : null }
}

/** Another cost for one of it. All of it goes on costing the same when it is counted otherwise. */
export function withUnitCost(line: InvoiceReviewItem, unitCost: number | null): InvoiceReviewItem {
  const decided = asDecided(line)
  const isOther = unitCost && roundTo(unitCost, 4) !== roundTo(decided.unitCost, 4)
  return { ...line, costTotal: isOther ? unitCost * decided.quantity : null }
}

/** How far the cost was typed up or down, in percent. */
export const costAdjustmentPercent = ({ originalUnitCost, unitCost }: CountedLine): number =>
  originalUnitCost ? roundTo((unitCost / originalUnitCost - 1) * 100, 2) : 0

/** The units of a line whose packages are opened. */
export const openedUnits = (line: InvoiceReviewItem, { unit }: CountedLine) => {
  return { sourceUnit: line.item.unit, salePackageUnit: packageNameOf(line), unit }
}

/** The balance before and after, in the unit in which the product is counted from then on; null for a new product. */
export function stockMove(line: InvoiceReviewItem, movesStock: boolean): { before: number; after: number } | null {
  const { goods } = line
  if (!goods) return null
  const counted = countedLine(line)
  const isOpened = line.packageDecision === 'convert' && countedInPackages(goods.product, openedUnits(line, counted))
  const stock = line.newFashionVariant ? 0 : numberOf(goods.stock)
  const before = roundTo(stock * (isOpened ? contentOf(line) : 1), 6)
  return { before, after: roundTo(before + (movesStock && line.enabled && line.updateStock ? counted.quantity : 0), 6) }
}
