import type { DashboardAnalytics } from '../../../common/reports/dashboard'
import { statement } from '../../database/statements'
import { cameBack } from '../../finance/dashboard/sales'
import { reportDb } from '../../returns/report-db'
import { saleSql } from '../reading/scope'
import { countsSql, orderSql, reportSaleRecognitionSql } from '../recognition'

const month = (day: string) => `substr(${day}, 1, 7)`
const of = (sign: string, sales: string) =>
  `SELECT ${month(saleSql.day)}, ${sign}COUNT(*), ${sign}SUM(s.total), ${sign}SUM(s.net_profit) FROM ${sales} s WHERE`

/** The sums that are kept of all sales, without what is no order, and corrected by those that something came back of. */
const query = `SELECT period_key, SUM(sales) AS sale_count, ROUND(SUM(total), 2) AS revenue,
    ROUND(SUM(net_profit), 2) AS profit
  FROM (SELECT ${month('business_date')} AS period_key, sales, total, net_profit FROM sales_sums WHERE ${countsSql('')}
    UNION ALL ${of('-', 'main.sales')} NOT ${orderSql()} AND ${countsSql()} GROUP BY 1
    UNION ALL ${of('-', 'main.sales')} ${cameBack} AND ${reportSaleRecognitionSql()} GROUP BY 1
    UNION ALL ${of('', 'sales')} ${cameBack} AND ${reportSaleRecognitionSql()} GROUP BY 1)
  GROUP BY 1 HAVING SUM(sales) > 0 ORDER BY revenue DESC LIMIT 1`

/** Of all that was ever sold. */
export const bestMonth = (): DashboardAnalytics['bestMonth'] =>
  statement<NonNullable<DashboardAnalytics['bestMonth']>>(reportDb(), query).get() ?? null
