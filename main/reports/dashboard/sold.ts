import type { OrderChannelCode } from '../../../common/reports/dashboard'
import { statement } from '../../database/statements'
import { cameBack } from '../../finance/dashboard/sales'
import { reportDb } from '../../returns/report-db'
import { isOrderSql, orderChannelSql } from '../orders'
import { saleCompanions, saleSql } from '../reading/scope'
import { reportSaleRecognitionSql } from '../recognition'
import type { Days } from './days'

/** Of the chosen period alone: working them out for what came back takes longer than all else. */
const ofPeriod = (column: string) => `SUM(IIF(${saleSql.day} >= @since, s.${column}, 0))`

const sums = {
  sale_count: 'COUNT(*)',
  revenue: 'SUM(s.total)',
  profit: 'SUM(s.net_profit)',
  gross: ofPeriod('gross_total'),
  discounts: ofPeriod('discount'),
  surcharges: ofPeriod('surcharge_amount'),
  productCost: ofPeriod('product_cost_total'),
  paymentFees: ofPeriod('payment_fee_total'),
  taxes: ofPeriod('tax_total'),
}

/** Sales of one day that have all but their amounts in common. */
export type Sold = Record<keyof typeof sums, number> & {
  day: string
  cash_session_id: number | null
  /** The register's, of its cash session. */
  device: string
  operator_id: number
  operator_name: string
  work_shift: string
  channel: OrderChannelCode
  /** In lower case. */
  status: string
  /** "completed" exactly. */
  completed: 0 | 1
  is_order: 0 | 1
  /** It counts as revenue. */
  recognised: 0 | 1
}

const kinds = ['cash_session_id', 'operator_id', 'operator_name', 'status', 'sale_type', 'sale_origin', 'sale_channel']
const columns = [
  `${saleSql.day} AS day`,
  ...[...kinds, 'fulfillment_type'].map(column => `s.${column}`),
  ...Object.entries(sums).map(([name, sum]) => `${sum} AS ${name}`),
]
const grouped = (table: string, condition: string) =>
  `SELECT ${columns} FROM ${table} s WHERE ${saleSql.day} BETWEEN @from AND @to AND ${condition}
   GROUP BY 1, 2, 3, 4, 5, 6, 7, 8, 9`

/** By far most sales are as they were made, and are read as they are stored: that takes a tenth of the time. */
const query = `SELECT s.day, s.cash_session_id, COALESCE(cs.device_fingerprint, '') AS device,
    COALESCE(s.operator_id, 0) AS operator_id, ${saleSql.operator} AS operator_name, ${saleSql.shift} AS work_shift,
    ${orderChannelSql} AS channel, LOWER(COALESCE(s.status, '')) AS status, s.status = 'completed' AS completed,
    ${isOrderSql} AS is_order, ${reportSaleRecognitionSql()} AS recognised, ${Object.keys(sums).map(name => `s.${name}`)}
  FROM (${grouped('main.sales', `NOT ${cameBack}`)} UNION ALL ${grouped('sales', cameBack)}) s ${saleCompanions}`

/**
 * All that was sold on these days, net of returns. Every figure of the first page is a sum over some of it. What is there
 * beside revenue and profit covers the days from `since` on.
 */
export const soldOn = (days: Days & { since: string }): Sold[] => statement<Sold>(reportDb(), query).all(days)
