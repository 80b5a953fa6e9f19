import { textOf } from '../../../common/fields'
import { cents } from '../../../common/pricing/rounding'
import type { CustomerRow } from '../../customers/save'
import { saleItems } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { createSaleReturnableObligation } from '../../returns/containers/of-sale'
import type { Checkout } from '../checkout/checkout'
import type { LineResult } from '../pricing/totals'
import { isHandedOver, type SaleLine } from '../sale-line'
import { takeStock } from '../stock/take-stock'
import { besides } from './besides'

export function storeLine(
  checkout: Checkout,
  sale: { id: number; number: string; business_date: string },
  line: SaleLine,
  result: LineResult,
  customer: CustomerRow | null,
  stamp: string,
): void {
  const { db } = state
  const saleItemId = insertRow(db, saleItems, {
    sale_id: sale.id,
    ...itemColumns(line, result),
    table_added_at: checkout.document?.columns?.table_id ? textOf(line.table_added_at) : '',
  })
  const { allowNegative } = checkout
  besides(checkout, `Estoque da venda ${sale.number}, ${line.description}`, () => {
    const taken = takeStock(line, { saleItemId, saleNumber: sale.number, stamp, allowNegative })
    if (taken) statement(db, 'UPDATE sale_items SET lot_summary = ? WHERE id = ?').run(taken, saleItemId)
  })
  const deposit = depositFor(line, checkout.lines)
  if (customer && line.returnable_enabled)
    besides(checkout, `Vasilhame da venda ${sale.number}, ${line.description}`, () =>
      createSaleReturnableObligation({
        sale,
        saleItemId,
        item: line,
        customer,
        cashSession: checkout.session,
        // Of an order that was changed, some containers may be paid: who was charged for none owes it.
        depositMode: deposit === undefined ? 'unpaid' : checkout.depositMode,
        deposit,
        allowNegativeStock: allowNegative || isHandedOver(line),
        stamp,
      }),
    )
}

/** What the customer paid for one container of this line. */
const depositFor = ({ line_key }: SaleLine, lines: readonly SaleLine[]): number | undefined =>
  lines.find(
    line =>
      line.returnable_charge && textOf(line.returnable_source_line_key) && line.returnable_source_line_key === line_key,
  )?.base_unit_price

/** A line as it is stored, with its product as it was when it was sold. */
export function itemColumns(line: SaleLine, result: LineResult) {
  const { product } = line
  const service = line.product_type === 'service'
  return {
    product_id: line.id,
    description: line.description,
    quantity: line.quantity,
    unit: line.unit,
    unit_price: line.unit_price,
    total: line.total,
    cost: line.cost,
    regular_price: line.regular_price,
    promotion_discount: cents((line.regular_price - line.base_unit_price) * line.quantity),
    additional_cost_amount: result.extraCosts.total,
    additional_costs_json: JSON.stringify(result.extraCosts.rows),
    tax_rate: result.taxRate,
    tax_amount: result.tax,
    gross_profit: result.grossProfit,
    net_profit: result.netProfit,
    product_type_snapshot: line.product_type,
    fiscal_item_type_snapshot: line.fiscal_item_type,
    service_list_code_snapshot: textOf(product?.service_list_code),
    service_municipal_code_snapshot: textOf(product?.service_municipal_code),
    service_cnae_snapshot: textOf(product?.service_cnae),
    service_city_code_snapshot: textOf(product?.service_city_code),
    service_iss_rate_snapshot: service ? (product?.service_iss_rate ?? null) : null,
    service_iss_withheld_snapshot: service ? (product?.service_iss_withheld ?? null) : null,
    service_taxation_nature_snapshot: textOf(product?.service_taxation_nature) || 'within_city',
    service_description_snapshot: textOf(product?.service_description) || line.name,
    variant_id: line.variant_id,
    variant_name: line.variant_name,
    variant_sku: line.variant_sku,
    variant_barcode: line.variant_barcode,
    variant_cloud_sync_key: line.variant_cloud_sync_key,
    stock_quantity: line.stock_quantity,
    keyed_by_sale: 1,
  }
}
