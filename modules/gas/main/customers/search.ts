/*
 * Finds the customers to call in two steps. The first goes over all live customers once and yields
 * the sorted ids that pass the filter, together with the totals of everybody; readCurrent holds
 * that result under a key. The second step loads full rows for just the ids of the requested page.
 * Typed words travel as bound values, whereas the SQL text is put together from fixed pieces and
 * day limits that were checked to be digits.
 */
import { numberOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { customersWithFigures } from '../../../../main/customers/list/figures'
import { purchaseSegments, reminderDue } from '../../../../main/customers/list/filter'
import type { CustomerFigures } from '../../../../main/customers/list/types'
import type { CustomerRow } from '../../../../main/customers/save'
import { bareNumbers, numberSought } from '../../../../main/customers/schema'
import { readCurrent } from '../../../../main/database/caches/read-current'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { reportSaleRecognitionSql } from '../../../../main/reports/recognition'

export type CustomersQuery = {
  search?: string
  neighborhood?: string
  segment?: string
  minDays?: unknown
  maxDays?: unknown
  page?: number
  pageSize?: number
  /** "name", or by who has waited longest. */
  sort?: string
}

export type DeliveryCustomerRow = CustomerRow &
  Pick<CustomerFigures, 'purchase_at527' | 'days_since_purchase' | 'reminder_days' | 'open_orders'> & {
    last_purchase_cents: number
    /**
     * In ISO form with T and Z; null for somebody without a purchase.
     */
    last_purchase_at: string | null
    reminder_due: boolean
  }

export type CustomersPage = {
  rows: DeliveryCustomerRow[]
  total: number
  page: number
  pages: number
  pageSize: number
  /** Of everybody, whatever the filter keeps. */
  summary: { total: number; due: number }
  today: string
}

/**
 * A missing deletion date may be NULL or an empty string; both count as not deleted.
 */
const live = "active = 1 AND COALESCE(deleted_at, '') = ''"

/**
 * IS NULL gives 0 for those who have bought, so customers without a purchase come last. The id
 * settles ties, which keeps the pages from overlapping.
 */
const orders = {
  name: 'pdv_fold(name), id',
  waiting: 'purchase_at527 IS NULL, days_since_purchase DESC, pdv_fold(name), id',
}

/** Whom to call: customers with their last purchase, and who usually needs the next cylinder by now. */
export function searchDeliveryCustomers(query: CustomersQuery = {}): CustomersPage {
  const { where, values } = filterOf(query)
  const today = businessDate()
  const dates = { today, soon: today }
  const order = query.sort === 'name' ? orders.name : orders.waiting
  // The day belongs in the key because the days since a purchase grow at midnight without any row
  // changing.
  const { ids, summary } = readCurrent(
    state.db,
    `delivery customers ${JSON.stringify([where, values, order, today])}`,
    () => {
      // The filter sits on the list of ids alone, so both counts still cover all live customers.
      // When nobody passes, the list is an empty JSON array.
      const found = statement<{ ids: string; total: number; due: number }>(
        state.db,
        `SELECT json_group_array(id ORDER BY ${order}) FILTER (WHERE ${where}) AS ids, COUNT(*) AS total,
         COUNT(*) FILTER (WHERE ${reminderDue}) AS due
       FROM ${customersWithFigures('all')} WHERE ${live}`,
      ).get({ ...values, ...dates })!
      return { ids: JSON.parse(found.ids) as number[], summary: { total: found.total, due: found.due } }
    },
  )
  // Zero or no number means 24; otherwise 5 becomes 10 and 500 becomes 100.
  const pageSize = Math.min(100, Math.max(10, Math.floor(numberOf(query.pageSize)) || 24))
  const pages = Math.max(1, Math.ceil(ids.length / pageSize))
  // A page past the end shows the last one: 60 hits at 24 make 3 pages, so page 9 gives page 3
  // with the hits from the 49th on.
  const page = Math.min(pages, Math.max(1, Math.floor(numberOf(query.page)) || 1))
  const shown = ids.slice((page - 1) * pageSize, page * pageSize)
  return { rows: rowsOf(shown, dates), total: ids.length, page, pages, pageSize, summary, today }
}

/**
 * Escapes what LIKE would read as a pattern, so a%a is searched as typed. It works only where the
 * query names the backslash with ESCAPE.
 */
const contains = (text: string) => `%${text.replace(/[\\%_]/g, '\\$&')}%`

function filterOf({ search, neighborhood, segment, minDays, maxDays }: CustomersQuery) {
  const text = foldSearchText(search).slice(0, 200).trim()
  const words = text.split(/\s+/).filter(Boolean)
  const digits = numberSought(text)
  const district = foldSearchText(neighborhood).slice(0, 100).trim()
  const values: Record<string, unknown> = { digits, district: contains(district) }
  // Each word gets a parameter of its own and must occur somewhere in name and numbers joined, so
  // the order of the words is free.
  const inWords = words.map((word, index) => {
    values[`word${index}`] = contains(word)
    return `pdv_fold(concat_ws(' ', name, phone, whatsapp)) LIKE @word${index} ESCAPE '\\'`
  })
  const conditions = [
    words.length > 0 && `(${inWords.join(' AND ')})${digits ? ` OR instr(${bareNumbers}, @digits) > 0` : ''}`,
    district && "pdv_fold(neighborhood) LIKE @district ESCAPE '\\'",
    segmentOf(textOf(segment) || 'all', minDays, maxDays),
  ]
  // The search condition may contain an OR, which needs its parentheses before the others are
  // joined with AND. Empty conditions drop out, and TRUE keeps the FILTER clause valid when none
  // is left.
  const where = conditions.flatMap(condition => (condition ? `(${condition})` : [])).join(' AND ') || 'TRUE'
  return { where, values }
}

const segments = new Set(['all', 'due', 'never', '30', '60', '90'])

function segmentOf(segment: string, minDays: unknown, maxDays: unknown): string {
  if (segments.has(segment)) return purchaseSegments[segment as keyof typeof purchaseSegments]
  if (segment !== 'custom') throw new Error('Filtro de recompra inválido.')
  const [least, most] = [daysOf(minDays), daysOf(maxDays)]
  if (least !== null && most !== null && least > most) throw new Error('O mínimo de dias não pode superar o máximo.')
  // Limits of 30 and 60 become "days_since_purchase >= 30 AND days_since_purchase <= 60". Without
  // limits the text is empty and filterOf drops it.
  return [least !== null && `days_since_purchase >= ${least}`, most !== null && `days_since_purchase <= ${most}`]
    .filter(Boolean)
    .join(' AND ')
}

/**
 * Null stands for no limit, so that 0 remains a limit of its own.
 */
function daysOf(typed: unknown): number | null {
  const text = textOf(typed)
  if (!text) return null
  if (!/^\d+$/.test(text) || Number(text) > 36_500) throw new Error('Informe um número de dias válido.')
  return Number(text)
}

/**
 * A row as the database gives it: a flag of 0 or 1, and the landmark under its own name because
 * c.* already brings a reference.
 */
type Stored = Omit<DeliveryCustomerRow, 'reminder_due' | 'last_purchase_at'> & {
  reminder_due: 0 | 1
  reference526: string
}

function rowsOf(ids: readonly number[], dates: { today: string; soon: string }): DeliveryCustomerRow[] {
  // IS TRUE turns an unknown result into 0, so the flag is never NULL.
  const rows = statement<Stored>(
    state.db,
    `SELECT c.*, (${reminderDue}) IS TRUE AS reminder_due, ${lastPurchase} AS last_purchase_cents,
       ${landmark} AS reference526
     FROM ${customersWithFigures('ids')} c`,
  ).all({ ...dates, ids: JSON.stringify(ids) })
  const known = new Map(rows.map(row => [row.id, row]))
  // The query promises no order, so the rows are put back into that of the ids. Each id must have
  // its row.
  return ids.map(id => {
    const { reference526, ...row } = known.get(id)!
    return {
      ...row,
      reference: reference526,
      last_purchase_at: row.purchase_at527 && `${row.purchase_at527.replace(' ', 'T')}Z`,
      reminder_due: row.reminder_due === 1,
    }
  })
}

/** Sales, and older deliveries that were paid without one. */
const lastPurchase = `COALESCE((
  SELECT cents FROM (
    SELECT CAST(ROUND(total * 100) AS INTEGER) AS cents, datetime(created_at) AS at, id FROM sales s
    WHERE customer_id = c.id AND ${reportSaleRecognitionSql()}
      AND id NOT IN (SELECT sale_id FROM gas_orders522 WHERE status = 'cancelled' AND sale_id IS NOT NULL)
    UNION ALL SELECT total_cents, datetime(COALESCE(delivered_at, created_at)), id FROM gas_orders522
    WHERE customer_id = c.id AND status = 'delivered' AND sale_id IS NULL)
  ORDER BY at DESC, id DESC LIMIT 1), 0)`

/** By which the driver finds the house: the customer's own, else that of the last delivery. */
const landmark = `COALESCE(c.reference,
  (SELECT NULLIF(reference, '') FROM gas_customer_preferences526 WHERE customer_id = c.id),
  (SELECT customer_json ->> '$.reference' FROM gas_orders522 WHERE customer_id = c.id ORDER BY id DESC LIMIT 1), '')`
