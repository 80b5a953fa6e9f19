import { thisRegisterOnly } from '../../common/reports/reach'
import { companyReach } from '../computer/register'
import { statement } from '../database/statements'
import { saleBusinessDateSql } from '../reports/daily'
import { reportSaleRecognitionSql } from '../reports/recognition'
import { companySalesDbs } from '../sales-history/company-copy/counted'
import { technicianUsername } from './operator'

export type Credited = {
  vendor_id: number | null
  /** Another register sold it. */
  elsewhere: boolean
}
export type SoldBy = Credited & { month: string; username: string; sales: number; total: number }

/** The number stays with a person who gets another login name, and whoever has the old one next has another number. */
const sellerSql = `COALESCE(
  (SELECT username FROM users WHERE id = s.operator_id AND s.operator_username IS NOT '${technicianUsername}'),
  s.operator_username, '')`

/** What counts as sold between two days, by month and by whoever sold it. */
export const salesOf = (first: string, last: string): SoldBy[] =>
  soldInCompany<SoldBy>(
    `SELECT substr(${saleBusinessDateSql}, 1, 7) AS month, vendor_id, ${sellerSql} AS username,
       COUNT(*) AS sales, SUM(total) AS total
     FROM sales s WHERE ${saleBusinessDateSql} BETWEEN @first AND @last AND ${reportSaleRecognitionSql()}
     GROUP BY 1, 2, 3`,
    { first, last },
  )

/** Asks for the sales of this computer and, on the Host, for those of the other registers. */
export const soldInCompany = <Row extends Credited>(sql: string, values: object): Row[] =>
  companySalesDbs().flatMap((db, at) =>
    statement<Row>(db, sql)
      .all(values)
      .map(row => ({ ...row, elsewhere: at > 0 })),
  )

/**
 * Whether all of the others' sales say whom they are credited to. Older registers don't, and an older cloud leaves it out.
 */
export const isCreditTold = (sold: readonly Credited[]): boolean =>
  !sold.some(({ elsewhere, vendor_id }) => elsewhere && vendor_id === null)

/** Nobody could check a commission for a part of the others' sales: it is for all of them, or for none. */
export const creditedSales = <Row extends Credited>(sold: readonly Row[]): readonly Row[] =>
  isCreditTold(sold) ? sold : sold.filter(({ elsewhere }) => !elsewhere)

/** How far these reach. */
export const creditedReach = (sold: readonly Credited[]): string =>
  isCreditTold(sold) ? companyReach() : thisRegisterOnly
