/*
 * Decides which columns a report's table begins with. A list for each type names the wanted keys,
 * and only those that the result really has are kept; dataColumns takes the way to a record out
 * beforehand.
 */
import type { ReportResult } from '../../../common/reports/result'

/**
 * Shared by four lists below, so a change here reaches all of them.
 */
const sold = 'name category quantity unit sales_count revenue stock price last_sale'

/** What one wants to see of a report first, in this order. The rest is a press away. */
const essential: Record<string, string> = {
  orders:
    'number created_at status_label channel_label customer_name operator_name work_shift_label cash_label item_count total',
  performance_compare: 'group position name sessions sale_count revenue profit average_ticket',
  cash_movements:
    'created_at amount movement_type purpose_label linked_to note payment_method_label cash_label operator work_shift_label created_by',
  sales: 'number operator_name work_shift_label customer_name payment_label total_sold net_profit created_at',
  cash: 'operator work_shift_label opened_at closed_at totalSales cashSales difference review_status',
  products: 'name stock_kind stock cost price net_profit net_margin',
  inventory_balance: 'product_name stock_display unit price cost_value sale_value stock_status',
  customers: 'name document phone purchases total last_purchase',
  credit: 'customer_name source_label installment_label due_date balance status_label agreement_note',
  operators: 'name role work_shift_label schedule sales_count sales_total profit last_sale',
  smart_best: sold,
  smart_least: sold,
  smart_supplier: sold,
  smart_product: sold,
  smart_dormant: 'name category supplier stock unit cost days_without last_sale sale_history',
  shifts: 'work_shift_label schedule sessions open_cash operators sale_count revenue profit',
}

/** Everything that a column can be shown of: the way to a record is no column of its own. */
export const dataColumns = ({ columns }: Pick<ReportResult, 'columns'>): ReportResult['columns'] =>
  columns.filter(({ key }) => key !== 'actions')

export function essentialColumns(type: string, result: Pick<ReportResult, 'columns'>): string[] {
  const keys = dataColumns(result).map(({ key }) => key)
  // Filtering the wanted keys, not the result's, keeps their order: columns created_at, profit and
  // number give number, created_at for "sales". The check with hasOwn keeps a type such as
  // "constructor" from finding what every object inherits.
  const wanted = Object.hasOwn(essential, type) ? essential[type]!.split(' ').filter(key => keys.includes(key)) : []
  // Reached by a type without a list, and also by one whose list shares no key with the result, so
  // that a result with columns doesn't begin with an empty table.
  return wanted.length ? wanted : keys.slice(0, 9)
}
