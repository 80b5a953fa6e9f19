/*
 * Answers the history of cash sessions for this computer with filters, counts and pages.
 * cashHistory builds SQL conditions in two layers: what the operator may see at all, and what the
 * request narrows down. The counts and the rows use both layers, while the choice of registers
 * uses only the first. historyRow then decides for each session whether the full summary or only a
 * blind view goes out.
 */
import { wholeDate } from '../../common/dates'
import { roundCurrency } from '../../common/money'
import {
  blindSession,
  type CashHistoryPage,
  type CashHistoryRow,
  type CashSession,
  isReviewedClosing,
} from '../../common/selling/cash'
import { currentOperatorCanViewManagementFinancials } from '../access/rights'
import { ownFingerprints } from '../computer/registers-in-copy'
import { statement } from '../database/statements'
import { businessInstants } from '../frame/clock'
import { state } from '../frame/state'
import { cashSessionSummary } from './summary'

export type HistoryRequest = {
  dateFrom?: string
  dateTo?: string
  /** A register's code or its computer's name; "all" or nothing for every one. */
  register?: string
  review?: 'all' | 'open' | 'reviewed' | 'pending'
  page?: number
  pageSize?: number
  limit?: number
}

/**
 * COALESCE matters for the negated use below: NOT over a NULL status would be NULL, and a closing
 * without a review status would be neither reviewed nor pending.
 */
const reviewed = "LOWER(COALESCE(review_status, '')) IN ('reviewed', 'divergent', 'approved')"
const reviewConditions: Record<string, string> = {
  open: "status = 'open'",
  reviewed: `status <> 'open' AND ${reviewed}`,
  pending: `status <> 'open' AND NOT ${reviewed}`,
}

/** The sessions of this computer, page by page. Cashiers find their own closings; amounts only once reviewed. */
export function cashHistory(request: HistoryRequest = {}): CashHistoryPage {
  const operator = state.currentOperator
  // Without an operator the answer is an empty page, not an error.
  if (!operator) return emptyPage
  const management = currentOperatorCanViewManagementFinancials()

  const visible = ['device_fingerprint IN (SELECT value FROM json_each(:device))']
  if (!management)
    visible.push(
      "status <> 'open' AND (operator_id = :operator OR (COALESCE(operator_id, 0) = 0 AND operator_name = :name))",
    )
  const [dateFrom, dateTo] = datesOf(request)
  const register = String(request.register ?? '').trim()
  const review = String(request.review ?? 'all').toLowerCase()

  // A copy, since visible must stay without the filters of the request for registersOf.
  const wanted = [...visible]
  if (dateFrom || dateTo)
    wanted.push(
      `(${within('opened_at', dateFrom, dateTo)} OR (closed_at <> '' AND ${within('closed_at', dateFrom, dateTo)}))`,
    )
  if (register && register !== 'all') wanted.push('(register_code = :register OR device_name = :register)')
  // 'all' and unknown values add no condition. Object.hasOwn keeps inherited names such as
  // 'constructor' from being taken for one.
  if (Object.hasOwn(reviewConditions, review)) wanted.push(reviewConditions[review]!)

  // The values are bound by name and shared by the three queries. The end is the first instant no
  // longer included, as the comparison with :until is a strict one.
  const given = {
    device: ownFingerprints(),
    operator: operator.id,
    name: operator.name,
    register,
    from: dateFrom && businessInstants(dateFrom, dateFrom).from,
    until: dateTo && businessInstants(dateTo, dateTo).until,
  }
  // Each condition gets its own parentheses, so an OR inside one cannot loosen the others.
  const matching = wanted.map(condition => `(${condition})`).join(' AND ')
  // The counts follow the filters too: with review set to 'open', reviewed and pending are 0. The
  // limit of -0.009 lets a missing cent count but no rounding remainder, and the minus sign turns
  // -5 and -2.50 into a shortage of 7.50.
  const counts = statement<CashHistoryPage['counts'] & { total: number }>(
    state.db,
    `SELECT COUNT(*) AS total, COUNT(*) FILTER (WHERE ${reviewConditions.open}) AS open,
       COUNT(*) FILTER (WHERE ${reviewConditions.reviewed}) AS reviewed,
       COUNT(*) FILTER (WHERE ${reviewConditions.pending}) AS pending,
       COUNT(*) FILTER (WHERE ${reviewConditions.pending} AND difference < -0.009) AS shortages,
       COALESCE(-SUM(difference) FILTER (WHERE ${reviewConditions.pending} AND difference < -0.009), 0) AS shortageAmount
     FROM cash_sessions WHERE ${matching}`,
  ).get(given)!
  const { total, ...shown } = counts

  // 0 or text that is no number falls back to limit and then to 20; 500 becomes 100 and -3 becomes
  // 1.
  const pageSize = clamp(Math.trunc(Number(request.pageSize) || Number(request.limit) || 20), 1, 100)
  const pages = Math.max(1, Math.ceil(total / pageSize))
  // A page past the end becomes the last one: 45 sessions at 20 make 3 pages, so page 9 shows page
  // 3 and skips 40. An empty result still has page 1.
  const page = clamp(Math.trunc(Number(request.page) || 1), 1, pages)
  // The id settles equal opening times, so that a session does not change pages between two
  // requests.
  const sessions = statement<CashSession>(
    state.db,
    `SELECT * FROM cash_sessions WHERE ${matching}
     ORDER BY status = 'open' DESC, opened_at DESC, id DESC LIMIT :pageSize OFFSET :skipped`,
  ).all({ ...given, pageSize, skipped: (page - 1) * pageSize })

  // Cashiers get 0 for the shortages, because these figures would give away amounts not yet
  // reviewed.
  return {
    rows: sessions.map(session => historyRow(session, management)),
    total,
    page,
    pageSize,
    pages,
    complete: true,
    dateFrom,
    dateTo,
    register,
    review,
    facets: { registers: registersOf(visible, given) },
    counts: {
      ...shown,
      shortages: management ? shown.shortages : 0,
      shortageAmount: management ? roundCurrency(shown.shortageAmount) : 0,
    },
  }
}

function historyRow(session: CashSession, management: boolean): CashHistoryRow {
  const summary = cashSessionSummary(session.id)!
  if (management || isReviewedClosing(session.review_status)) return summary
  // An unreviewed closing shows a cashier only the blind session and the cash the operator
  // reported, not the expected amount of the summary.
  return {
    session: blindSession(session),
    restricted: true,
    operatorReportedCash: summary.operatorReportedCash,
  }
}

function registersOf(visible: string[], given: object): string[] {
  const pairs = statement<{ code: string; computer: string }>(
    state.db,
    `SELECT DISTINCT register_code AS code, device_name AS computer FROM cash_sessions
     WHERE ${visible.map(condition => `(${condition})`).join(' AND ')} ORDER BY code, computer`,
  ).all(given)
  // Codes and computer names share one list, as the register filter accepts either; duplicates and
  // empty values drop out.
  return [...new Set(pairs.flatMap(({ code, computer }) => [code, computer]))].filter(Boolean)
}

/** A session that spans the shop's midnight belongs to both days. */
const within = (column: string, from: string, to: string): string =>
  [from && `${column} >= :from`, to && `${column} < :until`].filter(Boolean).join(' AND ')

function datesOf({ dateFrom, dateTo }: HistoryRequest): [string, string] {
  const from = wholeDate(dateFrom)
  const to = wholeDate(dateTo)
  // Dates given the wrong way round are swapped, so the 10th to the 1st searches from the 1st to
  // the 10th. With only one date the range stays open on the other side.
  return from && to && from > to ? [to, from] : [from, to]
}

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/**
 * The same object goes out each time, so it must not be changed by whoever receives it.
 */
const emptyPage: CashHistoryPage = {
  rows: [],
  total: 0,
  page: 1,
  pageSize: 20,
  pages: 1,
  complete: true,
  dateFrom: '',
  dateTo: '',
  register: '',
  review: 'all',
  facets: { registers: [] },
  counts: { open: 0, reviewed: 0, pending: 0, shortages: 0, shortageAmount: 0 },
}
