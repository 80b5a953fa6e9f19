/*
 * Reports what vendors sold and earn in a period, as a ranking of all active ones or as the list
 * of one vendor's sales, and sets one commission for all. windowOf turns the request into bounds,
 * inWindow applies them in SQL, and soldInCompany gathers the answers from the company's
 * databases. Sales and commission follow the chosen days and hours, whereas a monthly goal covers
 * the whole month in which the period ends. Where no monthly goal row is found, ownGoal supplies
 * the same fields from the vendor's record.
 */
import { parseDateOnly } from '../../common/dates'
import { positive } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { monthRange } from '../../common/people/team-goals'
import { statement } from '../database/statements'
import { businessDate, now } from '../frame/clock'
import { state } from '../frame/state'
import { saleBusinessDateSql } from '../reports/daily'
import { reportSaleRecognitionSql } from '../reports/recognition'
import type { VendorRow } from './members'
import { vendorRows } from './performance'
import { type Credited, creditedReach, creditedSales, isCreditTold, soldInCompany } from './sold'

export type VendorPeriod = { dateFrom?: string; dateTo?: string; hourFrom?: string; hourTo?: string }

/**
 * An unusable date becomes an empty text, so that the callers' defaults apply instead of an error.
 */
const dateOf = (value: unknown) => {
  const date = parseDateOnly(value)
  return Number.isNaN(Date.parse(date)) ? '' : date
}

function windowOf({ dateFrom, dateTo, hourFrom, hourTo }: VendorPeriod) {
  // The end decides the month and the default start. With only dateTo 2026-02-10, the period runs
  // from 2026-02-01 and the goal month is 2026-02.
  const to = dateOf(dateTo) || businessDate()
  const month = to.slice(0, 7)
  // Hours are compared as texts of five characters. An empty text sorts before every time and
  // '99:99' after every time, so leaving both out excludes nothing.
  const hour = (value: unknown, otherwise: string) => String(value || otherwise).slice(0, 5)
  return {
    month,
    binds: { from: dateOf(dateFrom) || `${month}-01`, to, hourFrom: hour(hourFrom, ''), hourTo: hour(hourTo, '99:99') },
  }
}

/** The sales that count, of a period and its hours. A sale without a time of day has that of its record. */
const inWindow = `${reportSaleRecognitionSql()} AND ${saleBusinessDateSql} BETWEEN @from AND @to
  AND COALESCE(NULLIF(substr(s.business_time, 1, 5), ''), substr(s.created_at, 12, 5)) BETWEEN @hourFrom AND @hourTo`

/** The goal that stands on the vendor's own record, from before goals had months. */
function ownGoal(vendor: VendorRow, sold: number) {
  const goal_amount = Math.max(0, vendor.goal_amount)
  // The margin of 0.004 absorbs errors of floating point but is less than a cent: 999.99 does not
  // reach 1000.
  const goal_reached = goal_amount > 0 && sold + 0.004 >= goal_amount
  const goal_bonus_type = vendor.goal_bonus_type === 'percent' ? ('percent' as const) : ('fixed' as const)
  const goal_bonus_value = Math.max(0, vendor.goal_bonus_value)
  const bonus = goal_bonus_type === 'percent' ? roundCurrency((sold * goal_bonus_value) / 100) : goal_bonus_value
  return {
    goal_amount,
    goal_orders: 0,
    goal_progress_percent: goal_amount ? (sold / goal_amount) * 100 : 0,
    goal_reached,
    goal_bonus_enabled: vendor.goal_bonus_enabled,
    goal_bonus_type,
    goal_bonus_value,
    goal_bonus_due: vendor.goal_bonus_enabled === 1 && goal_reached ? bonus : 0,
  }
}

/** The team's goals of a month, by vendor; whatever the chosen days, a goal is the whole month's. `sold` if it is known. */
function monthlyGoals(month: string, sold?: readonly Sums[]) {
  // Keyed by the vendor's id on this computer. A vendor without a row here gets undefined from the
  // map, which is what sends callers to ownGoal.
  return new Map(
    vendorRows(month, sold).map(row => [
      row.id,
      {
        goal_amount: row.goal.amount,
        goal_orders: row.goal.orders,
        goal_progress_percent: row.progress,
        goal_reached: row.reached,
        goal_bonus_enabled: row.goal.bonusEnabled ? 1 : 0,
        goal_bonus_type: row.goal.bonusType,
        goal_bonus_value: row.goal.bonus,
        goal_bonus_due: row.bonusDue,
      },
    ]),
  )
}

/**
 * The username is left empty because vendors' rows are matched by vendor_id alone; the field is
 * there so that these sums fit what vendorRows takes.
 */
type Sums = Credited & { username: ''; sales: number; total: number; profit: number }

const soldIn = (binds: object) =>
  soldInCompany<Sums>(
    {
      columns: `s.vendor_id, '' AS username, COUNT(*) AS sales, SUM(s.total) AS total, SUM(s.net_profit) AS profit`,
      where: inWindow,
      end: 'GROUP BY s.vendor_id',
    },
    binds,
  )

/** What each active vendor sold and earned in a period, best first. Reports ask too, when nobody is at the till. */
export function vendorRanking(period: VendorPeriod = {}) {
  const { month, binds } = windowOf(period)
  const sold = soldIn(binds)
  const { first, last } = monthRange(month)
  // The sums may stand in for the month's sales only if they cover all its days and hours. For
  // March that means 2026-03-01 to 2026-03-31 with no hours given; otherwise monthlyGoals reads
  // the month itself.
  const isWholeMonth = binds.from === first && binds.to === last && !binds.hourFrom && binds.hourTo === '99:99'
  // With nobody logged in the map stays empty, and every vendor falls back on the goal of their
  // own record.
  const goals = state.currentOperator ? monthlyGoals(month, isWholeMonth ? sold : undefined) : new Map<number, never>()
  const credited = creditedSales(sold)
  return statement<VendorRow>(state.db, 'SELECT * FROM vendors WHERE active = 1 ORDER BY pdv_fold(name)')
    .all()
    .map(vendor => {
      // One vendor can have several rows, since unchanged sales, sales with returns and those of
      // other registers are summed separately.
      const own = credited.filter(({ vendor_id }) => vendor_id === vendor.id)
      const sum = (field: 'sales' | 'total' | 'profit') =>
        roundCurrency(own.reduce((total, row) => total + row[field], 0))
      // Commission is taken on this rounded total, so it can differ by a cent from vendorSales,
      // which rounds it sale by sale.
      const total_sales = sum('total')
      return {
        ...vendor,
        sale_count: sum('sales'),
        total_sales,
        total_profit: sum('profit'),
        commission_due: roundCurrency((total_sales * vendor.commission_percent) / 100),
        goal_month: month,
        ...(goals.get(vendor.id) ?? ownGoal(vendor, total_sales)),
        sales_reach: creditedReach(sold),
      }
    })
    .sort((one, other) => other.total_sales - one.total_sales)
}

type VendorSale = Credited & {
  id: number
  number: string
  customer_name: string | null
  total: number
  net_profit: number
  created_at: string
  business_date: string | null
  business_time: string | null
}

/**
 * Applied to each part of the query and again after merging. The newest 1000 overall are always
 * among the newest 1000 of each part.
 */
const mostSales = 1000

/** One vendor's sales of a period, newest first. */
export function vendorSales({ vendorId, ...period }: VendorPeriod & { vendorId: number }) {
  const { db } = state
  // Refuses 0 and whatever is not a number before the database is asked.
  if (!Number(vendorId)) throw new Error('Vendedor inválido.')
  const vendor = statement<VendorRow>(db, 'SELECT * FROM vendors WHERE id = ?').get(Number(vendorId))
  if (!vendor) throw new Error('Vendedor não encontrado.')

  const { month, binds } = windowOf(period)
  // This needs the sums of all vendors. The query below asks for one vendor_id, so it could never
  // show that another register's sale lacks its vendor.
  const isTold = isCreditTold(soldIn(binds))
  const rows = soldInCompany<VendorSale>(
    {
      columns: `s.id, s.number, s.customer_name, s.total, s.net_profit, s.created_at, s.business_date, s.business_time,
        s.vendor_id`,
      where: `s.vendor_id = @vendor AND ${inWindow}`,
      end: `ORDER BY s.created_at DESC LIMIT ${mostSales}`,
    },
    { ...binds, vendor: vendor.id },
  )
    .filter(({ elsewhere }) => isTold || !elsewhere)
    .sort((one, other) => (one.created_at < other.created_at ? 1 : -1))
    .slice(0, mostSales)
    .map(sale => ({ ...sale, commission_due: roundCurrency((sale.total * vendor.commission_percent) / 100) }))
  // The summary adds up the rows returned, so it covers 1000 sales at most.
  const sum = (field: 'total' | 'net_profit' | 'commission_due') =>
    roundCurrency(rows.reduce((total, sale) => total + sale[field], 0))
  const total_sales = sum('total')
  return {
    vendor,
    summary: {
      sale_count: rows.length,
      total_sales,
      total_profit: sum('net_profit'),
      commission_due: sum('commission_due'),
      goal_month: month,
      ...(monthlyGoals(month).get(vendor.id) ?? ownGoal(vendor, total_sales)),
    },
    rows,
  }
}

/** One commission for every active vendor. */
export function bulkCommission({ commissionPercent }: { commissionPercent: number }) {
  // More than 100 percent is cut to 100 rather than refused, and the answer carries the value that
  // was stored.
  const percent = Math.min(100, positive(commissionPercent))
  statement(state.db, 'UPDATE vendors SET commission_percent = ?, updated_at = ? WHERE active = 1').run(percent, now())
  return { ok: true as const, commissionPercent: percent }
}
