/*
 * Builds the audit list from audit_logs joined with users. One set of conditions, made from the
 * filters in use, serves both the rows and the summary, so the two agree on what was asked. A
 * plain request gets an array of rows; one that asks for a page gets the page with the totals
 * beside it.
 */
import { isDateOnly } from '../../common/dates'
import { auditActionsNamed } from '../../common/people/audit-labels'
import { foldSearchText } from '../../common/text'
import type { auditLogs } from '../database/schema/shop'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { businessInstants } from '../frame/clock'
import { asksForPage, onePage, type PageRequest } from '../frame/paging'
import { state } from '../frame/state'
import { clampWindowValue } from '../frame/values'

type AuditRequest = PageRequest & {
  userId?: number | string
  search?: string
  dateFrom?: string
  dateTo?: string
  limit?: number
}
type AuditRow = RowOf<typeof auditLogs> & { operator_name: string; operator_username: string; operator_role: string }

/**
 * The LEFT JOIN keeps entries that have no matching user; the select turns their missing names
 * into ''.
 */
const from = 'FROM audit_logs a LEFT JOIN users u ON u.id = a.user_id'

/** Who did what, newest first. */
export function listAudit(request: AuditRequest = {}) {
  const { db } = state
  const { where, values } = conditionsOf(request)
  const select = `SELECT a.*, COALESCE(u.name, '') AS operator_name, COALESCE(u.username, '') AS operator_username,
    COALESCE(u.role, '') AS operator_role ${from} ${where} ORDER BY a.id DESC LIMIT @limit OFFSET @offset`
  const rows = (limit: number, offset = 0) => statement<AuditRow>(db, select).all({ ...values, limit, offset })
  // Without a limit, or with 0, the plain list holds 200 rows.
  if (!asksForPage(request)) return rows(request.limit ? clampWindowValue(request.limit, 1, 1000) : 200)

  type Summary = { actions: number; logins: number; cash: number; protected: number; last: string | null }
  // Counts everything that the filters match, not just the page shown; its actions is also the
  // total from which onePage works.
  const summary = statement<Summary>(
    db,
    `SELECT COUNT(*) AS actions, COUNT(*) FILTER (WHERE a.action = 'operator.login') AS logins,
       COUNT(*) FILTER (WHERE a.action GLOB 'cash.*') AS cash,
       COUNT(*) FILTER (
         WHERE a.action GLOB 'authorization.*' OR a.action IN ('sale.cancel', 'pix.pending_cancelled')) AS protected,
       MAX(a.created_at) AS last
     ${from} ${where}`,
  ).get(values)!
  // MAX gives null when nothing matches, and the page gets '' instead.
  return { ...onePage(summary.actions, request, rows), summary: { ...summary, last: summary.last ?? '' } }
}

/** Only the filters in use, so that the plain list reads no more rows than it shows. */
function conditionsOf({ userId, search, dateFrom, dateTo }: AuditRequest) {
  const conditions: string[] = []
  const values: Record<string, string | number> = {}
  const add = (name: string, value: string | number, condition: string) => {
    conditions.push(condition)
    values[name] = value
  }
  const words = foldSearchText(search)
  // Neither 0 nor '' filters by person.
  if (userId) add('userId', Number(userId), 'a.user_id = @userId')
  if (words) {
    // Bound apart from add, because this one condition needs two values: the typed words and the
    // action names found by their labels.
    values.named = JSON.stringify(auditActionsNamed(words))
    add(
      'search',
      words,
      // The database's own lower() is fast and knows no "Â": only texts with such a letter go the slower way. There are
      // few people and many actions: people are compared once.
      `(a.action IN (SELECT value FROM json_each(@named)) OR instr(lower(a.action), @search) OR a.user_id IN (
         SELECT id FROM users WHERE instr(pdv_fold(name), @search) OR instr(pdv_fold(username), @search))
       OR instr(iif(octet_length(a.details) = length(a.details), lower(a.details), pdv_fold(a.details)), @search))`,
    )
  }
  if (isDateOnly(dateFrom)) add('from', businessInstants(dateFrom, dateFrom).from, 'a.created_at >= @from')
  // The end is exclusive but belongs to dateTo itself, so the same date in both fields covers that
  // whole business day.
  if (isDateOnly(dateTo)) add('until', businessInstants(dateTo, dateTo).until, 'a.created_at < @until')
  return { where: conditions.length ? `WHERE ${conditions.join(' AND ')}` : '', values }
}
