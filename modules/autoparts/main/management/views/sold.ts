import { cameBack } from '../../../../../main/finance/dashboard/sales'
import { saleSql } from '../../../../../main/reports/reading/scope'
import { reportSaleRecognitionSql } from '../../../../../main/reports/recognition'

const ofPeriod = `${reportSaleRecognitionSql()} AND ${saleSql.day} BETWEEN @start AND @end`

/** What was bought for a vehicle, sale by sale. Few sales had something come back: only these are looked up as such. */
const soldFor = (prefix: string, which: string) =>
  `SELECT c.vehicle_type, c.make, c.model, c.year, SUM(i.quantity) AS units, SUM(i.total) AS revenue
   FROM autoparts_sale_context c CROSS JOIN ${prefix}sales s ON s.id = c.sale_id
     LEFT JOIN ${prefix}sale_items i ON i.sale_id = s.id
   WHERE ${ofPeriod} AND ${which} GROUP BY c.sale_id`

export const vehicleSales = `SELECT vehicle_type, make, model, year, COUNT(*) AS sales_count,
    ROUND(COALESCE(SUM(units), 0), 3) AS units, ROUND(COALESCE(SUM(revenue), 0), 2) AS revenue
  FROM (${soldFor('main.', `NOT ${cameBack}`)} UNION ALL ${soldFor('', cameBack)})
  GROUP BY vehicle_type, make, model, year`
