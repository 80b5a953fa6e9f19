/*
 * Reads internal consumptions back as records with their items, as pages and as sums. A filter is
 * first turned into a WHERE clause with bound values, and rows and sums are both built from that
 * pair, so a page and its summary speak of the same records. The lists and totals check the
 * current operator before they query, while the lookup by id leaves that to its caller.
 */
import { mondayOf, parseDateOnly, shiftDate } from '../../../common/dates'
import { idOf, textOf } from '../../../common/fields'
import type {
  Consumption,
  ConsumptionFilter,
  ConsumptionItem,
  ConsumptionPage,
  ConsumptionSums,
  ConsumptionTotals,
} from '../../../common/finance/consumption'
import { roundCurrency } from '../../../common/money'
import { foldSearchText } from '../../../common/text'
import { holdsTerm } from '../../database/holds-term'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { asksForPage, onePage, type PageRequest } from '../../frame/paging'
import { state } from '../../frame/state'
import { clampWindowValue } from '../../frame/values'
import { assertCurrentOperatorInternalConsumption } from './authority'

type ListRequest = ConsumptionFilter & { limit?: number }
/**
 * The where text names its placeholders, and values must hold one entry for each; typed input
 * travels only in values.
 */
type Found = { where: string; values: Record<string, string | number> }

/**
 * Keyed like the asked object in found, which picks clauses by name. The clauses use the alias c,
 * so a query that takes them must give the table that name.
 */
const conditions = {
  from: 'c.consumption_at >= @from',
  after: 'c.consumption_at < @after',
  subjectType: 'c.subject_type = @subjectType',
  subjectId: 'c.subject_id = @subjectId',
  status: 'c.status = @status',
  term: `(${holdsTerm('c.reference', 'c.subject_name', 'c.notes')} OR EXISTS (
    SELECT 1 FROM internal_consumption_items i WHERE i.consumption_id = c.id AND ${holdsTerm('i.product_name', 'i.variant_name')}))`,
}

function found(filter: ConsumptionFilter): Found {
  // The end is the day after, exclusive: a last day of the 10th becomes "before the 11th" and so
  // keeps a consumption at 23:59 on the 10th.
  const lastDay = parseDateOnly(filter.dateTo)
  const asked = {
    from: parseDateOnly(filter.dateFrom),
    after: lastDay && shiftDate(lastDay, 1),
    subjectType: textOf(filter.subjectType),
    subjectId: idOf(filter.subjectId),
    status: textOf(filter.status),
    term: foldSearchText(filter.search),
  }
  // Empty text, 0 and null drop out, so a blank field doesn't narrow the search. With nothing
  // given the clause is just TRUE.
  const given = (Object.keys(asked) as (keyof typeof asked)[]).filter(name => asked[name])
  return {
    where: ['TRUE', ...given.map(name => conditions[name])].join(' AND '),
    values: Object.fromEntries(given.map(name => [name, asked[name]])),
  }
}

function rowsOf({ where, values }: Found, limit: number, offset = 0): Consumption[] {
  const items = statement<ConsumptionItem>(
    state.db,
    'SELECT * FROM internal_consumption_items WHERE consumption_id = ? ORDER BY id',
  )
  // The id settles the order of records from the same minute, so paging neither repeats nor skips
  // one of them.
  return statement<Omit<Consumption, 'items'>>(
    state.db,
    `SELECT c.*, (SELECT name FROM users WHERE id = c.cancelled_by_user_id) AS cancelled_by_name
     FROM internal_consumptions c WHERE ${where} ORDER BY c.consumption_at DESC, c.id DESC LIMIT @limit OFFSET @offset`,
  )
    .all({ ...values, limit, offset })
    .map(row => ({ ...row, items: items.all(row.id) }))
}

/** Of what was not cancelled. Somebody who took things twice is one person; without a record they are known by name. */
function sumsOf({ where, values }: Found): ConsumptionSums & { total: number } {
  // Here total counts cancelled records too, because the pages list them, while the other figures
  // are filtered to active ones. A person is keyed as employee#2 or customer#2, so equal ids of
  // different types stay apart. Without rows the sums would be null, which coalesce turns into 0.
  const sums = statement<ConsumptionSums & { total: number }>(
    state.db,
    `SELECT count(*) AS total, count(*) FILTER (WHERE active) AS count, coalesce(sum(quantity) FILTER (WHERE active), 0) AS quantity,
       coalesce(sum(cost) FILTER (WHERE active), 0) AS cost, count(DISTINCT person) FILTER (WHERE active) AS people
     FROM (SELECT c.status = 'active' AS active, c.total_quantity AS quantity, c.total_cost AS cost,
             c.subject_type || iif(c.subject_id > 0, '#' || c.subject_id, ':' || c.subject_name) AS person
           FROM internal_consumptions c WHERE ${where})`,
  ).get(values)!
  // Clears what floating-point addition leaves behind: 0.30000000000000004 becomes 0.3.
  return { ...sums, quantity: Math.round(sums.quantity * 1000) / 1000, cost: roundCurrency(sums.cost) }
}

/** What was taken out of the shop without being bought, newest first. */
export function listInternalConsumptions({ limit, ...filter }: ListRequest): Consumption[] {
  assertCurrentOperatorInternalConsumption('consultar o consumo interno')
  // A limit that is absent or 0 means 500 records; any other is held between 1 and 2000.
  return rowsOf(found(filter), limit ? clampWindowValue(limit, 1, 2000) : 500)
}

/** The same, a page of it with the sums of all where one is asked for. */
export function consumptionList(request: ListRequest & PageRequest = {}): Consumption[] | ConsumptionPage {
  // The plain list makes its own check of the operator, so the one below serves pages only.
  if (!asksForPage(request)) return listInternalConsumptions(request)
  assertCurrentOperatorInternalConsumption('consultar o consumo interno')
  const wanted = found(request)
  const { total, ...summary } = sumsOf(wanted)
  return { ...onePage(total, request, (limit, offset) => rowsOf(wanted, limit, offset)), summary }
}

/**
 * Checks no right, so the caller must have settled that. An id without a record gives undefined.
 */
export const consumptionById = (id: number): Consumption | undefined =>
  rowsOf({ where: 'c.id = @id', values: { id } }, 1)[0]

/** Of today, of this week since Monday, and of this month. */
export function internalConsumptionTotals(): ConsumptionTotals {
  assertCurrentOperatorInternalConsumption('consultar os totais de consumo interno')
  const today = businessDate()
  // Each span ends with today, so a consumption dated later is left out of all three.
  const since = (dateFrom: string) => {
    const { total: _, ...sums } = sumsOf(found({ dateFrom, dateTo: today }))
    return { dateFrom, dateTo: today, ...sums }
  }
  // The first eight characters hold the year and month with their dashes, and 01 completes the
  // first day. A week can begin in the month before, so its sum may exceed the month's.
  return { today: since(today), week: since(mondayOf(today)), month: since(`${today.slice(0, 8)}01`) }
}
