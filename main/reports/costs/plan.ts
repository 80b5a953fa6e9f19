/*
 * Works out what past sales would have cost at today's costs, without writing anything. Lines that
 * are alike are first judged as one group, which settles the counts and the cost of unchanged
 * groups. Only groups that change, lack a match or may have been sold at a loss are then gone
 * through line by line, for exact cents, ids and the lists to show. Names and customers are read
 * last, just for the lines shown. The result pairs this plan for people with the ids and costs
 * that a repair has to write.
 */
import { calendarDay, shiftDate, wholeDate } from '../../../common/dates'
import { roundCurrency, toCents } from '../../../common/money'
import type { CostChange, CostRepairPlan, UnmatchedCost } from '../../../common/reports/cost-repair'
import type { ReportPeriod } from '../../../common/reports/request'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { type CostNow, costsNow, type Unmatched } from './cost-now'
import { type CostPeriod, countedSales, eachLineOf, type SoldAlike, type SoldLine, soldGoods } from './sold-lines'

export type CostRepair = {
  plan: CostRepairPlan
  /** Whose profit changes. */
  saleIds: number[]
  /** Every line that gets another cost, by that cost. */
  newCosts: { cost: number; itemIds: number[] }[]
}

/**
 * Both ends count: without a start, a period that ends on 30 July begins on 1 July, 29 days
 * earlier.
 */
const usualDays = 30
/**
 * Limits each of the three lists by itself; the counts and sums still cover the whole period.
 */
const mostShown = 12
/** Less is the same cost. */
const tolerance = 0.004

/**
 * A missing end becomes the business day, and a missing start is counted back from the end, so the
 * end has to be settled first. Dates given the wrong way round are swapped.
 */
function periodOf({ dateFrom, dateTo }: ReportPeriod): CostPeriod {
  const end = calendarDay(wholeDate(dateTo)) || businessDate()
  const start = calendarDay(wholeDate(dateFrom)) || shiftDate(end, 1 - usualDays)
  return start > end ? { dateFrom: end, dateTo: start } : { dateFrom: start, dateTo: end }
}

type Line = SoldLine & Pick<SoldAlike, 'cost'> & { now: CostNow | Unmatched }
/**
 * The impact is what the line's profit gains: two pieces whose cost rises from 10 to 15 have an
 * impact of -10.
 */
type Matched = Line & { now: CostNow; impact: number }

/** What becomes of lines that are alike: whether their cost changes, and whether one of them was sold below it. */
type Decision = Pick<Line, 'cost' | 'now'> & { changed: boolean; atLoss: boolean }

/**
 * Loss is judged here by the group's lowest price, so it only tells that the lines are worth a
 * look; each one is compared with its own price later. An unmatched group keeps its cost.
 */
function decisionOn({ cost, lowestPrice }: SoldAlike, now: CostNow | Unmatched): Decision {
  if ('reason' in now) return { cost, now, changed: false, atLoss: false }
  const changed = Math.abs(now.cost - cost) > tolerance
  return { cost, now, changed, atLoss: Math.max(cost, now.cost) > lowestPrice + tolerance }
}

/**
 * What today's costs would make of past sales, and every new cost. Sales count as they were made: what came back since is
 * taken off wherever their profit is shown.
 */
export function historicalCostRepairPlan(request: ReportPeriod): CostRepair {
  const period = periodOf(request)
  const sold = soldGoods(period)
  const costs = costsNow(sold.alike)
  const sums = { itemCount: 0, changedItems: 0, unmatchedItems: 0, warningItems: 0 }
  // Both in whole cents: the first adds up the stored costs, the second the proposed ones.
  // Unchanged and unmatched groups enter both with the same amount; changed lines join the second
  // one by one further down.
  let [centsNow, centsThen] = [0, 0]
  /** Of all others no single line is looked at. */
  const decisions = new Map<SoldAlike, Decision>()
  // The costs come back in the order of the groups, so the position ties them together.
  for (const [at, alike] of sold.alike.entries()) {
    const decision = decisionOn(alike, costs[at]!)
    const isUnmatched = 'reason' in decision.now
    sums.itemCount += alike.lines
    centsNow += alike.costCents
    if (decision.changed) sums.changedItems += alike.lines
    else centsThen += alike.costCents
    if (isUnmatched) sums.unmatchedItems += alike.lines
    if (isUnmatched || decision.changed || decision.atLoss) decisions.set(alike, decision)
  }

  // Changes rank by impact in either direction, warnings by how far today's cost exceeds the
  // price, and unmatched lines by the highest sale id.
  const changes = largest<Matched>(({ impact }) => Math.abs(impact))
  const warnings = largest<Matched>(({ now, unitPrice }) => now.cost - unitPrice)
  const unmatched = largest<Line & { now: Unmatched }>(({ saleId }) => saleId)
  const [saleIds, newCosts] = [new Set<number>(), new Map<number, number[]>()]
  eachLineOf(sold, decisions, (sale, { cost, now, changed }) => {
    // Already counted with its group, so it only has to be listed.
    if ('reason' in now) return unmatched.add({ ...sale, cost, now })
    // Each line is rounded to cents before it is added, so the total agrees with the single lines.
    const after = toCents(now.cost * sale.quantity)
    const line = { ...sale, cost, now, impact: (toCents(cost * sale.quantity) - after) / 100 }
    // Comes before the exit for unchanged lines, because a line can be sold below a cost that
    // stays as it is. One that also changes appears in both lists.
    if (Math.max(cost, now.cost) > sale.unitPrice + tolerance) {
      sums.warningItems += 1
      warnings.add(line)
    }
    if (!changed) return
    centsThen += after
    changes.add(line)
    saleIds.add(sale.saleId)
    const itemIds = newCosts.get(now.cost)
    if (itemIds) itemIds.push(sale.itemId)
    else newCosts.set(now.cost, [sale.itemId])
  })

  // In the order in which they lie in the file, they are rewritten in half the time.
  const affected = [...saleIds].sort((one, other) => one - other)
  const [currentCost, proposedCost] = [centsNow / 100, centsThen / 100]
  const { saleCount, currentProfit } = salesOf(period)
  // Only the cost of goods moves: a profit of 12 with costs going from 8 to 12 becomes 8.
  const proposedProfit = roundCurrency(currentProfit + currentCost - proposedCost)
  // A line may stand in two lists; the map holds it once.
  const rows = rowsOf([...changes.rows, ...warnings.rows, ...unmatched.rows])
  const plan: CostRepairPlan = {
    period,
    ...sums,
    saleCount,
    affectedSales: affected.length,
    affectedCustomers: customersOf(affected),
    currentCost,
    proposedCost,
    currentProfit,
    proposedProfit,
    profitDifference: roundCurrency(proposedProfit - currentProfit),
    canApply: sums.changedItems > 0,
    changes: changes.rows.map(line => changeOf(line, rows.get(line.itemId)!)),
    unmatched: unmatched.rows.map(line => unmatchedOf(line, rows.get(line.itemId)!)),
    warnings: warnings.rows.map(line => changeOf(line, rows.get(line.itemId)!)),
  }
  return { plan, saleIds: affected, newCosts: [...newCosts].map(([cost, itemIds]) => ({ cost, itemIds })) }
}

/** What a person has to know of it. */
export const costRepairPlan = (request: ReportPeriod): CostRepairPlan => historicalCostRepairPlan(request).plan

/** The few that are shown, the largest first, out of hundreds of thousands. */
function largest<Row>(sizeOf: (row: Row) => number) {
  // This same array is handed out and altered in place, so whoever holds it sees later additions.
  const rows: Row[] = []
  return {
    rows,
    add(row: Row) {
      const size = sizeOf(row)
      // Once the list is full, a row no larger than the last is dropped; among equals the earlier
      // stays.
      if (rows.length === mostShown && size <= sizeOf(rows.at(-1)!)) return
      const after = rows.findIndex(other => sizeOf(other) < size)
      rows.splice(after < 0 ? rows.length : after, 0, row)
      // Cuts off a thirteenth row. The minimum keeps a shorter list from being stretched with
      // empty places.
      rows.length = Math.min(rows.length, mostShown)
    },
  }
}

/**
 * Sales without lines are left out. The aggregates return one row even for an empty period, with
 * zeros.
 */
function salesOf(period: CostPeriod): Pick<CostRepairPlan, 'saleCount' | 'currentProfit'> {
  return statement<Pick<CostRepairPlan, 'saleCount' | 'currentProfit'>>(
    state.db,
    `SELECT COUNT(*) AS saleCount, ROUND(TOTAL(s.net_profit), 2) AS currentProfit
     FROM sales s WHERE ${countedSales} AND EXISTS (SELECT 1 FROM sale_items WHERE sale_id = s.id)`,
  ).get(period)!
}

/**
 * The comparison also drops sales whose customer is null, so sales without a customer don't count
 * as one.
 */
const customersOf = (saleIds: readonly number[]): number =>
  statement<{ customers: number }>(
    state.db,
    `SELECT COUNT(DISTINCT customer_id) AS customers FROM sales
     WHERE id IN (SELECT value FROM json_each(?)) AND customer_id <> 0`,
  ).get(JSON.stringify(saleIds))!.customers

type StoredRow = { itemId: number; name: string; lineTotal: number } & Pick<
  CostChange,
  'saleNumber' | 'customerId' | 'customerName'
>

const rowsOf = (lines: readonly SoldLine[]): Map<number, StoredRow> =>
  new Map(
    statement<StoredRow>(
      state.db,
      `SELECT i.id AS itemId, i.description AS name, i.total AS lineTotal, s.number AS saleNumber,
         COALESCE(s.customer_id, 0) AS customerId, COALESCE(s.customer_name, '') AS customerName
       FROM sale_items i JOIN sales s ON s.id = i.sale_id WHERE i.id IN (SELECT value FROM json_each(?))`,
    )
      .all(JSON.stringify(lines.map(({ itemId }) => itemId)))
      .map(row => [row.itemId, row]),
  )

const changeOf = ({ saleId, quantity, unitPrice, cost, now, impact }: Matched, row: StoredRow): CostChange => ({
  ...row,
  saleId,
  productId: now.product.id,
  productName: now.product.name,
  quantity,
  unitPrice,
  currentUnitCost: cost,
  nextUnitCost: now.cost,
  currentLineCost: roundCurrency(cost * quantity),
  nextLineCost: roundCurrency(now.cost * quantity),
  impact,
  match: now.match,
})

const unmatchedOf = (
  { itemId, saleId, quantity, cost, now }: Line & { now: Unmatched },
  { saleNumber, name }: StoredRow,
): UnmatchedCost => ({ itemId, saleId, saleNumber, name, quantity, currentUnitCost: cost, reason: now.reason })
