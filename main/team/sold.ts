import { thisRegisterOnly } from '../../common/reports/reach'
import { companyReach } from '../computer/register'
import { statement } from '../database/statements'
import { cameBack } from '../finance/dashboard/sales'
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
    {
      columns: `substr(${saleBusinessDateSql}, 1, 7) AS month, vendor_id, ${sellerSql} AS username,
        COUNT(*) AS sales, SUM(total) AS total`,
      where: `${saleBusinessDateSql} BETWEEN @first AND @last AND ${reportSaleRecognitionSql()}`,
      end: 'GROUP BY 1, 2, 3',
    },
    { first, last },
  )

type Question = { columns: string; where: string; end: string }

/**
 * Asks for the sales of this computer and, on the Host, for those of the other registers. By far most of them are as they were
 * made and are read so: to look up the returns of each takes ten times as long. The answer comes in these parts.
 */
export function soldInCompany<Row extends Credited>({ columns, where, end }: Question, values: object): Row[] {
  const [here, others] = companySalesDbs()
  const parts = [
    { db: here!, from: `main.sales s WHERE NOT ${cameBack}`, elsewhere: false },
    { db: here!, from: `sales s WHERE ${cameBack}`, elsewhere: false },
    ...(others ? [{ db: others, from: 'sales s WHERE TRUE', elsewhere: true }] : []),
  ]
  return parts.flatMap(({ db, from, elsewhere }) =>
    statement<Row>(db, `SELECT ${columns} FROM ${from} AND ${where} ${end}`)
      .all(values)
      .map(row => ({ ...row, elsewhere })),
  )
}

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
