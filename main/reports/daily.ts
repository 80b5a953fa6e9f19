/*
 * Reads the figures of one business date: sums, payment methods, origins, best-selling products,
 * hours and debts. The date is settled first and bound to all six queries. Five of them share one
 * filter on sales and read through reportDb, while the debts come from state.db with a filter of
 * their own. The sums are rounded at the end, the other amounts within SQL.
 */
import { calendarDay } from '../../common/dates'
import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { reportDb } from '../returns/report-db'
import { reportSaleRecognitionSql } from './recognition'

type Totals = Record<
  | 'sales'
  | 'gross'
  | 'surcharges'
  | 'freightCharges'
  | 'packagingCharges'
  | 'serviceCharges'
  | 'otherCharges'
  | 'discounts'
  | 'revenue'
  | 'cost'
  | 'additionalCosts'
  | 'fees'
  | 'taxes'
  | 'netRevenue'
  | 'profit'
  | 'averageTicket',
  number
>
type MethodOfDay = { method_name: string; total: number; sales: number }
type OriginOfDay = { origin: string; sales: number; total: number; net: number; profit: number }
type ProductOfDay = { name: string; quantity: number; revenue: number }
type HourOfDay = { hour: string; sales: number; revenue: number }
type CreditOfDay = { count: number; principal: number; totalDue: number }

/**
 * Where the business date is null or empty, a sale counts on the day in the first ten characters
 * of created_at. The query must have sales under the alias s.
 */
export const saleBusinessDateSql = "COALESCE(NULLIF(s.business_date, ''), SUBSTR(s.created_at, 1, 10))"
const charged = (category: string) => `SUM(CASE WHEN s.surcharge_category = '${category}' THEN s.surcharge_amount END)`

/** The figures of one business date, over all sales that this computer knows. */
export function dailyReportData(requested?: string) {
  const date = calendarDay(requested) || businessDate()
  const ofDay = `${reportSaleRecognitionSql()} AND ${saleBusinessDateSql} = ?`
  // A subtotal of 110 with a surcharge of 10 counts as 100 gross; without a subtotal the total
  // counts. A surcharge whose category is NULL falls to otherCharges, since the IN test is then
  // not true. With no GROUP BY there is a row even for an empty day, so get finds one.
  const sums = statement<Totals>(
    reportDb(),
    `SELECT COUNT(*) AS sales,
       SUM(CASE WHEN s.subtotal > 0 THEN MAX(0, s.subtotal - s.surcharge_amount) ELSE s.total END) AS gross,
       SUM(s.surcharge_amount) AS surcharges, ${charged('freight')} AS freightCharges,
       ${charged('packaging')} AS packagingCharges, ${charged('service')} AS serviceCharges,
       SUM(CASE WHEN s.surcharge_category IN ('freight', 'packaging', 'service') THEN 0 ELSE s.surcharge_amount END)
         AS otherCharges,
       SUM(s.discount) AS discounts, SUM(s.total) AS revenue, SUM(s.product_cost_total) AS cost,
       SUM(s.additional_cost_total) AS additionalCosts, SUM(s.payment_fee_total) AS fees, SUM(s.tax_total) AS taxes,
       SUM(s.net_revenue) AS netRevenue, SUM(s.net_profit) AS profit, AVG(s.total) AS averageTicket
     FROM sales s WHERE ${ofDay}`,
  ).get(date)!
  // A sale paid in two ways counts once under each, so these counts may add up to more than the
  // day's sales.
  const methods = statement<MethodOfDay>(
    reportDb(),
    `SELECT paid.method_name, ROUND(SUM(paid.amount), 2) AS total, COUNT(DISTINCT s.id) AS sales
     FROM sales s JOIN sale_payments paid ON paid.sale_id = s.id WHERE ${ofDay}
     GROUP BY paid.method_name ORDER BY total DESC`,
  ).all(date)
  const origins = statement<OriginOfDay>(
    reportDb(),
    `SELECT COALESCE(NULLIF(s.sale_origin, ''), 'windows') AS origin, COUNT(*) AS sales,
       ROUND(SUM(s.total), 2) AS total, ROUND(SUM(s.net_revenue), 2) AS net, ROUND(SUM(s.net_profit), 2) AS profit
     FROM sales s WHERE ${ofDay} GROUP BY 1 ORDER BY total DESC`,
  ).all(date)
  // Takes the sale's surcharge out of the line's total: 110 at 10 percent gives 100. Lines with
  // the same description form one row, whatever product they belong to.
  const products = statement<ProductOfDay>(
    reportDb(),
    `SELECT i.description AS name, SUM(i.quantity) AS quantity,
       ROUND(SUM(i.total / (1 + MAX(0, COALESCE(s.surcharge_percent, 0)) / 100)), 2) AS revenue
     FROM sales s JOIN sale_items i ON i.sale_id = s.id WHERE ${ofDay}
     GROUP BY i.description ORDER BY SUM(i.quantity) DESC, revenue DESC LIMIT 10`,
  ).all(date)
  const hours = statement<HourOfDay>(
    reportDb(),
    `SELECT SUBSTR(COALESCE(NULLIF(s.business_time, ''), SUBSTR(s.created_at, 12, 8)), 1, 2) AS hour,
       COUNT(*) AS sales, ROUND(SUM(s.total), 2) AS revenue
     FROM sales s WHERE ${ofDay} GROUP BY 1 ORDER BY sales DESC, revenue DESC`,
  ).all(date)
  // Debts count on the day of their sale and drop out once cancelled. SUM over no rows is NULL,
  // which COALESCE turns into 0.
  const credit = statement<CreditOfDay>(
    state.db,
    `SELECT COUNT(*) AS count, ROUND(COALESCE(SUM(debt.principal), 0), 2) AS principal,
       ROUND(COALESCE(SUM(debt.total_due), 0), 2) AS totalDue
     FROM credit_sales debt JOIN sales s ON s.id = debt.sale_id
     WHERE debt.status <> 'cancelled' AND ${saleBusinessDateSql} = ?`,
  ).get(date)!
  const totals = Object.fromEntries(Object.entries(sums).map(([name, sum]) => [name, roundCurrency(sum)])) as Totals
  return { date, totals, methods, origins, products, hours, credit }
}
