import { calendarDay } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { hostCopyOf } from '../../database/schema/history-names'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { businessDay } from '../../sales-history/list/schema'
import type { ReturnSaleRow, ReturnSalesPage, ReturnSalesSearch } from './types'
import { creditOperator } from './vouchers/voucher'

const pageSize = 20
const mostPages = 10_000

const day = businessDay()
/** As in the index by which the newest sales are found. */
const time = "COALESCE(NULLIF(business_time, ''), substr(replace(created_at, 'T', ' '), 12, 8))"

/** The sales that a customer may bring something back from, the newest first. */
export function searchReturnSales(search: ReturnSalesSearch): ReturnSalesPage {
  creditOperator()
  const [from, to] = [dayOf(search.from), dayOf(search.to)]
  if (from && to && from > to) throw new Error('A data inicial deve ser anterior à data final.')
  const text = textOf(search.search).slice(0, 80)
  const page = Math.min(mostPages, Math.max(1, Math.floor(Number(search.page ?? 1)) || 1))
  const conditions = [
    // Nearly every sale has one of them: the newest are found by their day. The plus keeps the database from another way.
    "+status IN ('completed', 'credit_receivable')",
    "COALESCE(sale_type, '') NOT IN ('credit_receipt', 'debt_payment')",
    ...(from ? [`${day} >= @from`] : []),
    ...(to ? [`${day} <= @to`] : []),
    ...(text ? ["(number LIKE @like ESCAPE '!' OR customer_name LIKE @like ESCAPE '!')"] : []),
  ]
  const found = statement<ReturnSaleRow>(
    state.db,
    `SELECT id, number, total, customer_name, created_at, ${day} AS business_date, ${time} AS business_time
     FROM sales WHERE ${conditions.join(' AND ')}
     ORDER BY ${day} DESC, ${time} DESC, id DESC LIMIT @limit OFFSET @offset`,
  ).all({
    from,
    to,
    like: `%${text.replace(/[!%_]/g, '!$&')}%`,
    limit: pageSize + 1,
    offset: (page - 1) * pageSize,
  })
  const elsewhere = text && !found.length ? soldElsewhere(text) : undefined
  return {
    rows: found.slice(0, pageSize),
    page,
    hasMore: found.length > pageSize,
    pageSize,
    ...(elsewhere && { elsewhere }),
  }
}

/** Goods come back where they were sold. Of the others' sales the Host has a copy, and a receipt is typed by its last digits. */
const soldElsewhere = (number: string): ReturnSalesPage['elsewhere'] =>
  statement<{ number: string; register: string }>(
    state.db,
    `SELECT number, COALESCE(NULLIF(origin_register_code, ''), origin_device_name) AS register FROM ${hostCopyOf('sales')}
     WHERE instr(upper(number), upper(?)) > 0 ORDER BY id LIMIT 1`,
  ).get(number)

function dayOf(value: unknown): string {
  const day = textOf(value)
  if (day && calendarDay(day) !== day) throw new Error('Escolha uma data válida.')
  return day
}
