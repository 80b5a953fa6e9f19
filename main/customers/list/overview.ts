import { numberOf, textOf } from '../../../common/fields'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { readCurrent } from '../../database/caches/read-current'
import { statement } from '../../database/statements'
import { unifiedFinance } from '../../finance/ledger/unified'
import { businessDate, shiftDateOnly } from '../../frame/clock'
import { state } from '../../frame/state'
import { customersWithFigures } from './figures'
import { customerFilter, type Filter, reminderDue } from './filter'
import { nextPayments } from './next-payments'
import type {
  CustomerFigures,
  CustomerListAnswer,
  CustomerListRow,
  CustomerQuery,
  CustomerSort,
  CustomerSummary,
} from './types'

const orders: Record<CustomerSort, string> = {
  recent: 'COALESCE(purchase_at527, updated_at) DESC, id DESC',
  oldest_purchase: 'days_since_purchase IS NULL, days_since_purchase DESC, id',
  name_asc: 'pdv_fold(name), id',
  spent_desc: 'sale_total DESC, id DESC',
  purchases_desc: 'sale_count DESC, id DESC',
  debt_desc: 'debt_open DESC, id DESC',
  overdue_desc: 'debt_overdue DESC, id DESC',
}
const orderOf = (sort: string): string =>
  Object.hasOwn(orders, sort) ? orders[sort as CustomerSort] : 'COALESCE(sale_at, updated_at) DESC, id DESC'

const above = (count: string) => `COUNT(*) FILTER (WHERE ${count} > 0)`

/** One reading gives the sums and everybody in order; a page then only needs its own rows. */
const summary = `
  COUNT(*) AS total,
  ROUND(TOTAL(sale_total + old_total527), 2) AS total_spent,
  CAST(TOTAL(sale_count + old_count527) AS INTEGER) AS purchase_count,
  ROUND(TOTAL(debt_open), 2) AS debt_open, ROUND(TOTAL(debt_overdue), 2) AS debt_overdue,
  COUNT(*) FILTER (WHERE active <> 0) AS active_count,
  COUNT(*) FILTER (WHERE COALESCE(NULLIF(whatsapp, ''), phone, '') <> '') AS contact_count,
  ROUND(TOTAL(MAX(0, store_credit_balance)), 2) AS store_credit_total,
  ${above('booklet_open_count')} AS booklet_customers,
  ${above('booklet_due_soon_count')} AS booklet_due_soon_customers,
  ${above('booklet_overdue_count')} AS booklet_overdue_customers,
  ${above('fiado_open_count')} AS fiado_customers,
  ${above('fiado_due_soon_count')} AS fiado_due_soon_customers,
  ${above('fiado_overdue_count')} AS fiado_overdue_customers,
  ${above('returnable_open_count')} AS returnable_customers,
  ${above('returnable_overdue_count')} AS returnable_overdue_customers`

const within = (value: unknown, usual: number, least: number, most: number) =>
  Math.min(most, Math.max(least, Math.trunc(numberOf(value)) || usual))

/** The customers of a filter with what they buy and owe: one page with the sums of all, a bare list or only the ids. */
export function customerOverview(query: CustomerQuery = {}): CustomerListAnswer {
  unifiedFinance()
  creditStatusRefresh()
  const filter = customerFilter(query)
  const today = businessDate()
  const dates = { today, soon: shiftDateOnly(today, 7) }
  const order = query.idsOnly === true ? 'id' : orderOf(query.sort ?? 'recent')
  // Who turns a page waits for its own rows alone.
  const { ids, sums } = readCurrent(state.db, `customers ${JSON.stringify([filter, order, today])}`, () =>
    everybody(filter, order, dates),
  )
  if (query.idsOnly === true) return { ids, total: ids.length }

  if (!('page' in query || 'pageSize' in query)) return rowsOf(ids.slice(0, within(query.limit, 500, 1, 50_000)), dates)
  const pageSize = within(query.pageSize, 20, 10, 100)
  const pages = Math.max(1, Math.ceil(ids.length / pageSize))
  const page = within(query.page, 1, 1, pages)
  const before = (page - 1) * pageSize
  const rows = rowsOf(ids.slice(before, before + pageSize), dates)
  return {
    rows,
    total: ids.length,
    page,
    pages,
    pageSize,
    from: rows.length && before + 1,
    to: before + rows.length,
    requestId: textOf(query.requestId),
    summary: sums,
  }
}

type Dates = { today: string; soon: string }

/** Whom the filter keeps, in order, and their sums. */
function everybody({ where, values }: Filter, order: string, dates: Dates): { ids: number[]; sums: CustomerSummary } {
  const { ids, ...sums } = statement<CustomerSummary & { ids: string }>(
    state.db,
    `SELECT ${summary}, json_group_array(id ORDER BY ${order}) AS ids FROM ${customersWithFigures('all')} WHERE ${where}`,
  ).get({ ...values, ...dates })!
  return { ids: JSON.parse(ids), sums }
}

type Stored = Omit<CustomerListRow, keyof CustomerFigures> &
  Omit<CustomerFigures, 'reminder_due'> & {
    reminder_due: 0 | 1
    sale_at: unknown
    sale_count: number
    sale_total: number
  }

/** The customers of these ids, in this order. */
function rowsOf(ids: readonly number[], dates: Dates): CustomerListRow[] {
  const found = statement<Stored>(
    state.db,
    `SELECT *, (${reminderDue}) IS TRUE AS reminder_due FROM ${customersWithFigures('ids')}`,
  ).all({ ...dates, ids: JSON.stringify(ids) })
  const next = nextPayments(ids)
  const rows = new Map(
    found.map(({ sale_at, sale_count, sale_total, ...row }) => {
      const payment = next.get(row.id) ?? null
      const listed: CustomerListRow = {
        ...row,
        purchase_count_calc: sale_count + row.old_count527,
        total_spent_calc: sale_total + row.old_total527,
        last_purchase_calc: row.purchase_at527 && `${row.purchase_at527.replace(' ', 'T')}Z`,
        reminder_due: row.reminder_due === 1,
        debt_next_payment: payment,
        debt_next_due: payment?.dueDate ?? '',
      }
      return [row.id, listed]
    }),
  )
  return ids.map(id => rows.get(id)!)
}
