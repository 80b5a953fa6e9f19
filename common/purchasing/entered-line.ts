import { normalizeUnit } from '../catalog/units'
import { type Fields, textOf, writtenNumber } from '../fields'
import { roundTo } from '../pricing/rounding'
import {
  entersLoose,
  looseUnit,
  measureFactor,
  packageDecisionNeeded,
  packagedGoods,
  soldBothWays,
  unitsPerPackage,
} from './counted-goods'
import type { InvoiceLineOverride, PackageDecision } from './import'
import type { IncomingInvoiceItem, PackageUnit } from './invoice'
import { isPackageUnit, packageUnitOf } from './package-units'

/** A package that somebody decided about, as the stored line remembers it. */
type EnteredPackage = PackageUnit & {
  decision: 'convert' | 'keep'
  saleMode: string
  conversionFactor: number
  sourceQuantity: number
  sourceUnitCost: number
  productCostLineTotal: number
  officialLineTotal: number
  originalTargetUnit: string
  targetUnit: string
  salePackageUnit: string
  appliedQuantity: number
  appliedUnitCost: number
}

/** How a line enters the stock. */
export type EnteredLine = {
  packageDecision: Exclude<PackageDecision, ''>
  packageSaleMode: string
  conversionFactor: number
  quantity: number
  unit: string
  /** What one unit costs, with the adjustment of the review. */
  unitValue: number
  originalUnitCost: number
  salePackageUnit: string
  packageConversion: EnteredPackage | null
  /** In the price of `unit`; 0 for none. */
  salePrice: number
  inferredProductType: 'weight' | 'meter' | ''
  unitChanged: boolean
  /** The product is sold closed and loose and stays so: the line changes neither its unit, prices nor way of sale. */
  keepsSale: boolean
}

/** A number that was typed; null for nothing, which is not 0. */
function typedNumber(value: unknown): number | null {
  const text = textOf(value)
  const number = text ? writtenNumber(text) : Number.NaN
  return Number.isFinite(number) ? Math.max(0, number) : null
}

/** A line of an invoice with what was decided about it, for the product that it enters (null for a new one). */
export function enteredLine(
  item: IncomingInvoiceItem,
  override: InvoiceLineOverride,
  product: Fields | null,
): EnteredLine {
  const decision = textOf(override.packageDecision).toLowerCase()
  if (decision === 'convert' || decision === 'keep')
    return inStockMeasure(packageLine(item, override, decision, product), override, product)
  if (override.packageReviewEnabled === true || packageDecisionNeeded(namedBy(item, override), product))
    throw new Error(
      `Escolha se o item ${item.itemNumber} (${packageOf(item).sourceUnit}) será fracionado ou mantido como uma embalagem.`,
    )
  return inStockMeasure(looseLine(item, override), override, product)
}

const namedBy = (item: IncomingInvoiceItem, override: InvoiceLineOverride) => {
  return { unit: item.unit, ean: override.ean ?? item.ean }
}

type CountedLine = Omit<EnteredLine, 'salePrice' | 'inferredProductType' | 'unitChanged'>

function looseLine(item: IncomingInvoiceItem, override: InvoiceLineOverride): CountedLine {
  const originalUnitCost = typedNumber(override.originalUnitCost) ?? item.realUnitCost
  return {
    packageDecision: 'not_applicable',
    packageSaleMode: '',
    conversionFactor: 1,
    quantity: typedNumber(override.quantity) ?? item.quantity,
    unit: normalizeUnit(override.unit, normalizeUnit(item.unit)),
    unitValue: typedNumber(override.unitCost) ?? originalUnitCost,
    originalUnitCost,
    salePackageUnit: normalizeUnit(override.salePackageUnit, packageOf(item).keepUnit),
    packageConversion: null,
    keepsSale: false,
  }
}

function packageLine(
  item: IncomingInvoiceItem,
  override: InvoiceLineOverride,
  decision: 'convert' | 'keep',
  product: Fields | null,
): CountedLine {
  const saleMode = textOf(override.packageSaleMode ?? 'fraction')
  if (decision === 'convert' && saleMode !== 'combo' && saleMode !== 'fraction')
    throw new Error('Escolha Combo (estoque de outro produto) ou Caixa e avulso para o fracionamento.')
  if (decision === 'convert' && saleMode === 'combo' && !textOf(override.comboName))
    throw new Error('Informe o nome do combo que usará o estoque do produto avulso.')

  const goods = {
    sourceQuantity: item.quantity,
    sourceUnitCost: item.realUnitCost,
    productCostLineTotal: item.productCostLineTotal,
  }
  const conversionFactor = unitsPerPackage(namedBy(item, override), override.conversionFactor, product)
  const counted = packagedGoods(goods, decision, conversionFactor, product)
  const loose = entersLoose(decision, product)
  // Closed boxes change nothing about a product that has them, and neither does opening what holds one.
  const keepsSale = soldBothWays(product) && (decision === 'keep' || conversionFactor === 1)
  const detected = packageOf(item, override)
  const unit = keepsSale ? normalizeUnit(product?.unit) : unitOf(item, override, decision, product, detected.keepUnit)

  // What was typed for boxes must not be taken for bottles.
  const typedHere = normalizeUnit(override.unit, loose ? '' : unit) === unit
  const typed = (value: unknown) => (typedHere ? typedNumber(value) : null)
  const quantity = typed(override.quantity) ?? counted.quantity
  const originalUnitCost = (loose ? null : typed(override.originalUnitCost)) ?? counted.unitCost
  const unitValue = typed(override.unitCost) ?? originalUnitCost
  const salePackageUnit = normalizeUnit(override.salePackageUnit, detected.keepUnit)
  return {
    packageDecision: decision,
    packageSaleMode: saleMode,
    conversionFactor,
    quantity,
    unit,
    unitValue,
    originalUnitCost,
    salePackageUnit,
    packageConversion: {
      ...detected,
      ...goods,
      unitsPerPackage: detected.detected ? detected.unitsPerPackage : conversionFactor,
      officialLineTotal: item.officialLineTotal,
      decision,
      saleMode,
      conversionFactor,
      originalTargetUnit: unit,
      targetUnit: unit,
      salePackageUnit,
      appliedQuantity: quantity,
      appliedUnitCost: unitValue,
    },
    keepsSale,
  }
}

/** What the line's unit says about the package, or what was set up by hand. */
function packageOf({ unit, packageConversion }: IncomingInvoiceItem, override: InvoiceLineOverride = {}): PackageUnit {
  if (packageConversion) return packageConversion
  const keepUnit = normalizeUnit(override.salePackageUnit, packageUnitOf(unit) || 'PCT')
  return {
    detected: false,
    manuallyConfigured: true,
    requiresConfirmation: true,
    sourceUnit: normalizeUnit(unit),
    packageCode: keepUnit,
    packageLabel: 'embalagem',
    keepUnit,
    suggestedSaleUnit: normalizeUnit(override.saleUnit, normalizeUnit(override.unit)),
    unitsPerPackage: 1,
    confidence: 'manual',
  }
}

function unitOf(
  item: IncomingInvoiceItem,
  override: InvoiceLineOverride,
  decision: 'convert' | 'keep',
  product: Fields | null,
  keepUnit: string,
): string {
  const chosen = normalizeUnit(override.saleUnit, normalizeUnit(override.unit, ''))
  const known = normalizeUnit(product?.unit, normalizeUnit(override.matchedProductUnit, ''))
  if (decision === 'keep') return chosen || known || keepUnit
  // What is in a package is not counted in that package: its unit was merely left as the invoice has it.
  const isUntouched = isPackageUnit(item.unit) && chosen === normalizeUnit(item.unit)
  return isUntouched ? looseUnit(known) : chosen || looseUnit(known)
}

const stockMeasures: Record<string, string> = { G: 'KG', KG: 'KG', CM: 'M', MM: 'M', M: 'M' }

/**
 * Grams become kilos, and centimetres metres: the units in which such goods are weighed and cut. What is sold in sacks and
 * loose is no product of the scale: it goes on being counted as it is.
 */
function inStockMeasure(line: CountedLine, override: InvoiceLineOverride, product: Fields | null): EnteredLine {
  const salePrice = override.preserveUnitPrice ? 0 : (typedNumber(override.salePrice) ?? 0)
  const changed = override.unitChanged === true
  const ownFactor = soldBothWays(product) ? measureFactor(line.unit, product?.unit) : null
  const unit = ownFactor ? normalizeUnit(product?.unit) : stockMeasures[line.unit]
  if (line.keepsSale || !unit)
    return { ...line, salePrice, inferredProductType: '', unitChanged: changed && !line.keepsSale }

  const factor = ownFactor ?? measureFactor(line.unit, unit)!
  const [quantity, conversionFactor] = [roundTo(line.quantity * factor, 6), roundTo(line.conversionFactor * factor, 6)]
  const dearer = (amount: number) => roundTo(amount / factor, 6)
  const unitValue = dearer(line.unitValue)
  return {
    ...line,
    unit,
    quantity,
    conversionFactor,
    unitValue,
    originalUnitCost: dearer(line.originalUnitCost),
    salePrice: dearer(salePrice),
    inferredProductType: ownFactor ? '' : unit === 'KG' ? 'weight' : 'meter',
    unitChanged: changed || !ownFactor,
    packageConversion: line.packageConversion && {
      ...line.packageConversion,
      targetUnit: unit,
      conversionFactor,
      appliedQuantity: quantity,
      appliedUnitCost: unitValue,
    },
  }
}
