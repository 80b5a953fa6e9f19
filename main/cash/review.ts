/*
 * Stores the judgement of an owner or administrator on closed cash sessions. Both entry points
 * check the person first, then look up sessions through the same query, write the review together
 * with its audit entry, and read the summary again for the answer. A single review goes through
 * storeReview, which settles the cash that was there and derives difference and status from it. A
 * bulk review changes no amounts: it marks the sessions and takes over the figures of the closing.
 */
import { roundCurrency, toCents } from '../../common/money'
import type { OperatorView } from '../../common/people/operator'
import {
  type CashSession,
  type CashSessionSummary,
  type CountedMethod,
  type CountedMethods,
  countedMethods,
} from '../../common/selling/cash'
import { currentOperatorIsOwnerAdmin } from '../access/rights'
import { scheduleOperationalSync, syncLocalDataInBackground, tellPresence } from '../changes/schedule'
import { ownFingerprints } from '../computer/registers-in-copy'
import { durably } from '../database/durable'
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { cashAmount } from './amount'
import { cashSessionSummary } from './summary'

export type ReviewStatus = 'reviewed' | 'divergent'

/**
 * Amounts arrive as a form sends them: numbers, text, null or empty. The fixed methods are keys of
 * their own, and byMethod holds further ones by payment method code.
 */
type ReviewedAmounts = { [method in CountedMethod]?: number | string | null } & {
  byMethod?: Record<string, number | string | null>
}
export type ReviewRequest = {
  sessionId: number
  status?: ReviewStatus
  note?: string
  methods?: ReviewedAmounts
  /** The cash that really was there, when the operator miscounted. */
  correctedCashAmount?: number | string | null
}

/** The owner compares a closing with what the system expected. Each review replaces the one before it. */
export function reviewCash(request: ReviewRequest): CashSessionSummary {
  const operator = reviewer('conferir fechamentos')
  const session = closedSession(request.sessionId)
  if (!session) throw new Error('Fechamento não encontrado.')

  const { db } = state
  // The review and its audit entry are written in one block. An amount that cannot be accepted
  // throws inside storeReview before its UPDATE, so neither is written.
  durably(db, () => {
    const review = storeReview(session, {
      ...request,
      reviewedBy: operator.name,
      reviewedById: operator.id,
      invalidCash: 'Informe um valor real de dinheiro válido para a conferência.',
    })
    // Records what storeReview settled on, not what was asked: a request for "reviewed" may have
    // been stored as "divergent".
    audit(operator.id, 'cash.review', {
      sessionId: session.id,
      status: review.status,
      methods: review.methods,
      note: review.note,
      operatorId: session.operator_id,
      reportedCash: review.reportedCash,
      verifiedCash: review.verifiedCash,
      difference: review.difference,
      correctionChanged: review.corrected,
    })
  })

  scheduleOperationalSync('da conferência administrativa do caixa')
  tellPresence('após conferência do caixa')
  // Read again after writing, because the difference, status and verified cash of the session have
  // changed.
  const reviewed = cashSessionSummary(session.id)!
  syncLocalDataInBackground()
  return reviewed
}

/**
 * What the caller knows beyond the request: who reviews, and the sentence to show when the cash
 * amount is unusable.
 */
type Review = Omit<ReviewRequest, 'sessionId'> & {
  reviewedBy: string
  reviewedById: number | string | null
  invalidCash: string
}

/** A cent of difference makes a closing divergent, whatever was asked for. */
export function storeReview(session: CashSession, review: Review) {
  // Checked before anything is written, so one bad amount refuses the whole review.
  const methods = safeReviewMethods(review.methods ?? {})
  const summary = cashSessionSummary(session.id)!
  const reportedCash = summary.operatorReportedCash ?? 0
  const sent = review.correctedCashAmount
  // Without a new amount an earlier verified one stays in force, and failing that the operator's
  // own count. A 0 is not empty: it states that the drawer held nothing.
  const confirmed = isEmpty(sent) ? (summary.verifiedCash ?? reportedCash) : cashAmount(sent)
  if (confirmed === null) throw new Error(review.invalidCash)

  const verifiedCash = roundCurrency(confirmed)
  // Negative when cash is missing: 95 found where 100 was expected gives -5.
  const difference = roundCurrency(verifiedCash - summary.expected)
  // Compared in whole cents, so that float remainders do not count. A request for "divergent" is
  // kept even when the difference is 0.
  const status: ReviewStatus = review.status === 'divergent' || toCents(difference) !== 0 ? 'divergent' : 'reviewed'
  // Measured against the operator's count, not the expected cash. If 95 was reported and 95
  // confirmed where 100 was expected, the closing is divergent but not corrected.
  const corrected = toCents(verifiedCash) !== toCents(reportedCash)
  const note = String(review.note ?? '').trim()
  const at = now()
  // The values are bound by position. The spread fills four places in either case, so a review
  // without a correction also clears the marks of an earlier one.
  statement(
    state.db,
    `UPDATE cash_sessions SET review_status = ?, reviewed_at = ?, reviewed_by = ?, reviewed_by_id = ?, review_note = ?,
       review_methods_json = ?, verified_closing_amount = ?, difference = ?, closing_corrected_at = ?,
       closing_corrected_by = ?, closing_corrected_by_id = ?, closing_correction_note = ?
     WHERE id = ?`,
  ).run(
    status,
    at,
    review.reviewedBy,
    review.reviewedById,
    note,
    JSON.stringify(methods),
    verifiedCash,
    difference,
    ...(corrected ? [at, review.reviewedBy, review.reviewedById, note] : [null, '', null, '']),
    session.id,
  )
  return { status, methods, note, reportedCash, verifiedCash, difference, corrected }
}

export type BulkReviewRequest = { sessionIds: (number | string)[]; status?: ReviewStatus; note?: string }

/** Takes many closings as they were counted; all of them or none. */
export function reviewManyCash({ sessionIds, status: asked, note: typed }: BulkReviewRequest) {
  const operator = reviewer('conferir ou editar fechamentos')
  // Converted to numbers before the Set, so that "7" and 7 are one session. Fractions, NaN and ids
  // below 1 are dropped, and of the rest the first 200 are taken.
  const ids = [...new Set((Array.isArray(sessionIds) ? sessionIds : []).map(Number))]
    .filter(id => Number.isSafeInteger(id) && id > 0)
    .slice(0, 200)
  if (!ids.length) throw new Error('Selecione ao menos um fechamento.')
  const status: ReviewStatus = asked === 'divergent' ? 'divergent' : 'reviewed'
  const note = String(typed ?? '').trim()
  // Ids that closedSession does not find drop out silently. Sessions already marked as reviewed
  // are skipped and keep their reviewer and note; divergent ones can be marked again.
  const sessions = ids
    .flatMap(id => closedSession(id) ?? [])
    .filter(({ review_status }) => review_status !== 'reviewed')
  if (!sessions.length) throw new Error('Nenhum fechamento válido foi encontrado.')

  const { db } = state
  durably(db, () => {
    for (const session of sessions) {
      // The amounts of the closing become those of the review, with an empty object where the
      // closing has none. Verified cash and difference are left as they stand.
      statement(
        db,
        `UPDATE cash_sessions SET review_status = ?, reviewed_at = ?, reviewed_by = ?, reviewed_by_id = ?,
           review_note = ?, review_methods_json = COALESCE(NULLIF(closing_methods_json, ''), '{}') WHERE id = ?`,
      ).run(status, now(), operator.name, operator.id, note, session.id)
      audit(operator.id, 'cash.review.bulk', { sessionId: session.id, status, note, operatorId: session.operator_id })
    }
  })
  // The count in the answer is that of the sessions written, which can be smaller than the number
  // of ids sent.
  const rows = sessions.map(({ id }) => cashSessionSummary(id)!)
  syncLocalDataInBackground()
  return { ok: true as const, count: rows.length, rows }
}

/**
 * The action completes the sentence of the refusal, so it has to be a Portuguese infinitive
 * phrase.
 */
function reviewer(action: string): OperatorView {
  if (!state.currentOperator) throw new Error('Operador não autenticado')
  if (!currentOperatorIsOwnerAdmin()) throw new Error(`Somente o proprietário ou administrador pode ${action}.`)
  return state.currentOperator
}

/**
 * The fingerprints are bound as one JSON list that json_each unfolds, so sessions of several
 * registers can belong here. An id that is no number becomes 0.
 */
const closedSession = (id: unknown): CashSession | undefined =>
  statement<CashSession>(
    state.db,
    `SELECT * FROM cash_sessions WHERE id = ? AND device_fingerprint IN (SELECT value FROM json_each(?))
       AND status <> 'open'`,
  ).get(Number(id) || 0, ownFingerprints())

/**
 * 0 and "0" count as amounts; a plain truth test would lose them.
 */
const isEmpty = (value: unknown): value is null | undefined | '' =>
  value === null || value === undefined || value === ''

/** The amounts noted per method; empty fields are left out. */
function safeReviewMethods(given: ReviewedAmounts | null | undefined): CountedMethods {
  const safe: CountedMethods = {}
  // Walks the known methods rather than the keys sent, so unknown keys on this level are ignored.
  for (const method of countedMethods) {
    const amount = given?.[method]
    if (!isEmpty(amount)) safe[method] = reviewedAmount(amount)
  }
  const byMethod = given?.byMethod
  if (!byMethod || typeof byMethod !== 'object' || Array.isArray(byMethod)) return safe

  const entries = Object.entries(byMethod).slice(0, 200)
  // One unusable code refuses the whole request, before any amount in byMethod is looked at.
  if (entries.some(([code]) => !code || code.length > 120 || unsafeKeys.includes(code)))
    throw new Error('Forma de pagamento inválida.')
  safe.byMethod = Object.fromEntries(
    entries.flatMap(([code, amount]) => (isEmpty(amount) ? [] : [[code, reviewedAmount(amount)]])),
  )
  return safe
}

/**
 * These names have a meaning of their own on JavaScript objects and are not accepted as method
 * codes.
 */
const unsafeKeys = ['__proto__', 'constructor', 'prototype']

function reviewedAmount(value: unknown): number {
  // Other types are turned away first because Number(true) would pass as 1. Text needs a decimal
  // point: "12,50" becomes NaN and is refused.
  const amount = typeof value === 'string' || typeof value === 'number' ? Number(value) : Number.NaN
  if (!Number.isFinite(amount) || amount < 0 || amount > 999_999_999)
    throw new Error('Informe valores válidos para a conferência.')
  return roundCurrency(amount)
}
