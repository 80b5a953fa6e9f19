/*
 * Splits sales by shift, operator and register for the management part of the page. The caller
 * passes rows that already count as revenue; nothing here checks that again. All but the shifts go
 * through `grouped`, which gathers rows under a key, adds them up and sorts by revenue, so that a
 * rank is simply the place in the list.
 */
import { workShiftCodes } from '../../../common/people/work-shifts'
import type {
  CashRankingRow,
  OperatorFigures,
  OperatorRankingRow,
  ShiftFigures,
} from '../../../common/reports/dashboard'
import { isOwnRegister, registerLabel, unnamedRegister } from '../../computer/register'
import { shiftHours, shiftLabel } from '../shift-texts'
import { salesFigures } from './figures'
import type { Sold } from './sold'

const mostOperators = 12

/** Rows that have a key in common, with what they sold; whoever brought most comes first. */
function grouped(rows: readonly Sold[], keyOf: (row: Sold) => string) {
  // A Map keeps the order in which keys first came, which is also the order among groups of equal
  // revenue.
  const groups = new Map<string, Sold[]>()
  for (const row of rows) {
    const key = keyOf(row)
    const group = groups.get(key)
    if (group) group.push(row)
    else groups.set(key, [row])
  }
  return mostFirst([...groups].map(([key, rows]) => ({ key, rows, first: rows[0]!, ...salesFigures(rows) })))
}

/**
 * Copies before sorting and leaves equal rows in their order. `bestMonth` relies on that: its
 * months come latest first, so the latest of equal ones wins.
 */
export const mostFirst = <Row extends { revenue: number }>(rows: readonly Row[]): Row[] =>
  rows.toSorted((one, other) => other.revenue - one.revenue)

/**
 * Id and name together make the key, so namesakes stay apart, and one id under two names gives two
 * rows.
 */
const operatorOf = ({ operator_id, operator_name }: Sold) => JSON.stringify([operator_id, operator_name])

/**
 * Goes by the list of shifts, not by the rows, so a shift without sales is shown with zeros.
 */
export const shiftBreakdown = (recognised: readonly Sold[]): ShiftFigures[] =>
  workShiftCodes.map(work_shift => {
    const { sale_count, revenue, profit } = salesFigures(recognised.filter(row => row.work_shift === work_shift))
    const [work_shift_label, schedule] = [shiftLabel(work_shift), shiftHours(work_shift)]
    return { work_shift, work_shift_label, schedule, sale_count, revenue, profit }
  })

export const operatorBreakdown = (recognised: readonly Sold[]): OperatorFigures[] =>
  grouped(recognised, row => operatorOf(row) + row.work_shift).map(({ first, sale_count, revenue, profit }) => {
    const { operator_id, operator_name, work_shift } = first
    const work_shift_label = shiftLabel(work_shift)
    return { operator_id, operator_name, work_shift, work_shift_label, sale_count, revenue, profit }
  })

/**
 * Sales without a device share one key. Those without a cash session add to its revenue but not to
 * `session_count`.
 */
export const cashRanking = (recognised: readonly Sold[]): CashRankingRow[] =>
  grouped(recognised, ({ device }) => device || unnamedRegister).map(({ key, rows, first: _, ...figures }, at) => ({
    rank: at + 1,
    device_key: key,
    cash_name: registerLabel(key, at + 1),
    is_current: isOwnRegister(key),
    session_count: new Set(rows.map(({ cash_session_id }) => cash_session_id).filter(Boolean)).size,
    ...figures,
  }))

/**
 * Cut after sorting, so those who brought least are left out.
 */
export const operatorRanking = (recognised: readonly Sold[]): OperatorRankingRow[] =>
  grouped(recognised, operatorOf)
    .slice(0, mostOperators)
    .map(({ first: { operator_id, operator_name }, sale_count, revenue, profit, average_ticket }, at) => ({
      rank: at + 1,
      operator_id,
      operator_name,
      sale_count,
      revenue,
      profit,
      average_ticket,
    }))
