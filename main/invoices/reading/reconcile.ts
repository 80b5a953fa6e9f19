/*
 * Spreads the gap between the invoice's official total and the amounts that the lines carry
 * themselves, then turns each written line into a finished item. The weights are settled first;
 * one walk over the lines then hands out shares from a running remainder, so a line's share
 * depends on those before it. Sums stay in cents until a line is completed, where they become
 * reais. The unit cost comes from the goods less their discount, not from the line's official
 * total.
 */
import { roundTo } from '../../../common/pricing/rounding'
import { countedIn } from '../../../common/purchasing/counted-goods'
import type { DetectedPackage, IncomingInvoiceItem } from '../../../common/purchasing/invoice'
import { detectIncomingPackageUnit } from '../../../common/purchasing/package-units'
import type { WrittenLine } from './line'

/**
 * Gives every line its share of the invoice's total in whole cents, so that the lines add up to it. What a line costs the
 * shop is another figure: the goods less their discount, whatever taxes and freight come on top.
 */
export function reconciled(lines: readonly WrittenLine[], officialCents: number): IncomingInvoiceItem[] {
  const weights = weightsOf(lines)
  // Falls below zero where the lines say more than the invoice; the shares are then taken off.
  let left = officialCents - total(lines.map(line => line.directLineCents))
  let weightLeft = total(weights)
  return lines.map((line, place) => {
    const weight = weights[place]!
    // Each share is rounded against what is still left, and the last line takes the rest. 100
    // cents over three equal weights give 33 of 100, 34 of 67, then the remaining 33.
    const share = place === lines.length - 1 ? left : Math.round((left * weight) / Math.max(1, weightLeft))
    left -= share
    weightLeft -= weight
    const cents = line.directLineCents + share
    if (cents < 0)
      throw new Error(
        `O custo calculado do item ${line.itemNumber} ficou negativo. Confira descontos e valores da NF-e.`,
      )
    return completed(line, share / 100, cents / 100)
  })
}

const total = (amounts: readonly number[]) => amounts.reduce((sum, amount) => sum + amount, 0)

function weightsOf(lines: readonly WrittenLine[]): number[] {
  const goods = lines.map(line => line.baseTotalCents)
  // Without any goods value the quantities decide, and without those every line weighs the same,
  // so that the gap still finds a place.
  if (total(goods) > 0) return goods
  const quantities = lines.map(line => line.quantity)
  return total(quantities) > 0 ? quantities : lines.map(() => 1)
}

function completed(line: WrittenLine, allocatedResidual: number, officialLineTotal: number): IncomingInvoiceItem {
  const { quantity, discount } = line
  // The discount already is in reais, the goods are not: 12000 cents less 20 reais over 3 units
  // give a unit cost of 33.333333.
  const productCostLineTotal = Math.max(0, line.baseTotalCents / 100 - discount)
  const realUnitCost = quantity > 0 ? roundTo(productCostLineTotal / quantity, 6) : 0
  const goods = { sourceQuantity: quantity, sourceUnitCost: realUnitCost, productCostLineTotal, officialLineTotal }
  return {
    ...line,
    allocatedResidual,
    officialLineTotal,
    productCostLineTotal,
    realUnitCost,
    unitValue: realUnitCost,
    totalValue: officialLineTotal,
    packageConversion: packageIn(line.unit, goods),
    costBreakdown: {
      product: line.baseTotalCents / 100,
      discount,
      freight: line.freight,
      insurance: line.insurance,
      other: line.other,
      ipi: line.ipi,
      icmsSt: line.icmsSt,
      fcpSt: line.fcpSt,
      icmsMonoRetained: line.icmsMonoRetained,
      importTax: line.importTax,
      returnedIpi: line.returnedIpi,
      pisStIncluded: line.pisStIncluded,
      cofinsStIncluded: line.cofinsStIncluded,
      icmsRelief: line.icmsRelief,
      ibs: line.ibs,
      cbs: line.cbs,
      selectiveTax: line.selectiveTax,
      reconciliation: allocatedResidual,
      inventoryCost: productCostLineTotal,
      officialTotal: officialLineTotal,
    },
  }
}

type Totals = Pick<DetectedPackage, 'sourceQuantity' | 'sourceUnitCost' | 'productCostLineTotal' | 'officialLineTotal'>

function packageIn(unit: string, goods: Totals): DetectedPackage | null {
  const detected = detectIncomingPackageUnit(unit)
  if (!detected) return null
  const { quantity, unitCost } = countedIn(goods, detected.unitsPerPackage)
  return { ...detected, ...goods, suggestedQuantity: quantity, suggestedUnitCost: unitCost }
}
