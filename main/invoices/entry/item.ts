import { numberOf, positive } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import { differs } from '../../catalog/price-and-stock/sizes'
import { purchaseItems } from '../../database/schema/stock'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { EarlierLine } from './earlier-lines'
import type { Place } from './enter-line'
import type { Entry } from './entry'
import type { Line } from './line'

const descriptionOf = ({ description }: Line, variant: Place['variant'] | undefined): string =>
  variant ? `${description} • ${variant.name}` : description

/** Whether a line enters just as it did the last time: the same goods at the same cost, for the same place. */
export function isAsBefore(line: Line, { product, variant }: Place, earlier: EarlierLine | undefined): boolean {
  return (
    earlier !== undefined &&
    earlier.product_id === product.id &&
    earlier.variant_id === (variant?.id ?? null) &&
    earlier.description === descriptionOf(line, variant) &&
    !differs(earlier.unit_cost, line.unitValue) &&
    !differs(earlier.stock_applied_quantity, line.movesStock ? line.quantity : 0)
  )
}

/** Stores the line with what it has put into the stock: every correction and the removal go by that. */
export function storeItem(
  line: Line,
  goods: (Place & { before: number; after: number }) | null,
  { purchaseId, counts, stamp }: Entry,
): void {
  const { item, match, quantity, unitValue, originalUnitCost, packageConversion, packageDecision } = line
  const applied = goods && line.movesStock ? quantity : 0
  const percent = Math.min(1000, Math.max(-99.99, numberOf(line.asked.costAdjustmentPercent)))
  const isAdjusted = Math.abs(unitValue - originalUnitCost) > 0.0000005 || Math.abs(percent) > 0.004
  insertRow(state.db, purchaseItems, {
    purchase_id: purchaseId,
    product_id: goods?.product.id ?? null,
    variant_id: goods?.variant?.id ?? null,
    description: descriptionOf(line, goods?.variant),
    barcode: match.barcode,
    source_item_number: item.itemNumber,
    supplier_product_code: match.supplierCode,
    ncm: item.ncm,
    cest: item.cest,
    cfop: item.cfop,
    origin: item.origin,
    cst: item.cst,
    csosn: item.csosn,
    tax_rate: positive(item.taxRate),
    fiscal_data_json: JSON.stringify({
      ...item.fiscalData,
      costBreakdown: item.costBreakdown,
      officialLineTotal: item.officialLineTotal,
      productCostLineTotal: item.productCostLineTotal,
      realUnitCost: originalUnitCost,
      packageConversion,
    }),
    unit: line.unit,
    quantity,
    unit_cost: unitValue,
    commercial_unit_cost: positive(item.commercialUnitValue),
    official_line_total: item.officialLineTotal,
    original_unit_cost: originalUnitCost,
    cost_adjustment_percent: percent,
    internal_cost_adjusted: isAdjusted ? 1 : 0,
    total: item.officialLineTotal,
    update_stock: applied ? 1 : 0,
    stock_applied_quantity: applied,
    stock_before: goods?.before ?? null,
    stock_after: goods?.after ?? null,
    link_updated_at: stamp,
  })

  if (goods) counts.linkedProducts++
  counts.receivedUnits = decimals(counts.receivedUnits + quantity, 6)
  if (applied) counts.stockAppliedItems++
  counts.stockAppliedUnits = decimals(counts.stockAppliedUnits + applied, 6)
  if (isAdjusted) counts.adjustedCostItems++
  if (packageDecision === 'convert') counts.convertedPackageItems++
  if (packageDecision === 'keep') counts.keptPackageItems++
  counts.internalInventoryCost += quantity * unitValue
}
