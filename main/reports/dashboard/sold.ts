import type { OrderChannelCode } from '../../../common/reports/dashboard'
import { statement } from '../../database/statements'
import { cameBack } from '../../finance/dashboard/sales'
import { reportDb } from '../../returns/report-db'
import { isOrderSql, orderChannelSql } from '../orders'
import { saleCompanions, saleSql } from '../reading/scope'
import { reportSaleRecognitionSql } from '../recognition'
import type { Days } from './days'

const sums = {
  sale_count: 'COUNT(*)',
  revenue: 'SUM(s.total)',
  profit: 'SUM(s.net_profit)',
  gross: 'SUM(s.gross_total)',
  discounts: 'SUM(s.discount)',
  surcharges: 'SUM(s.surcharge_amount)',
  productCost: 'SUM(s.product_cost_total)',
  paymentFees: 'SUM(s.payment_fee_total)',
  taxes: 'SUM(s.tax_total)',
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

/**
 * By far most sales are as they were made, and are read as they are stored: that takes a tenth of the time. The plus has the
 * days looked for first, and not every return that there ever was.
 */
const query = `SELECT s.day, s.cash_session_id, COALESCE(cs.device_fingerprint, '') AS device,
    COALESCE(s.operator_id, 0) AS operator_id, ${saleSql.operator} AS operator_name, ${saleSql.shift} AS work_shift,
    ${orderChannelSql} AS channel, LOWER(COALESCE(s.status, '')) AS status, s.status = 'completed' AS completed,
    ${isOrderSql} AS is_order, ${reportSaleRecognitionSql()} AS recognised, ${Object.keys(sums).map(name => `s.${name}`)}
  FROM (${grouped('main.sales', `NOT ${cameBack}`)} UNION ALL ${grouped('sales', `+${cameBack}`)}) s ${saleCompanions}`

/** All that was sold on these days, net of returns. */
export const soldOn = ({ from, to }: Days): Sold[] => statement<Sold>(reportDb(), query).all({ from, to })
