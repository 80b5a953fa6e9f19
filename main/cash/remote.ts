/*
 * Carries out a closing or a review that the Host orders for a cash session of this computer. Both
 * functions get the session through ownSession, which refuses one that belongs to another
 * computer, and do their reading and writing inside one durably call. A session must be closed
 * before it can be reviewed. The audit entries carry no local operator; who asked is noted in
 * their details.
 */
import type { CashSession } from '../../common/selling/cash'
import { durably } from '../database/durable'
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { deviceFingerprint } from '../frame/settings'
import { state } from '../frame/state'
import { markClosed } from './close'
import { queueCashClosureSignal } from './closure-signals'
import { type ReviewRequest, type ReviewStatus, storeReview } from './review'
import { cashSessionSummary } from './summary'

type RemoteClose = { cashSessionId?: number | string; note?: string; requestedBy?: string }

/** The Host closes a session that was left open here. Nobody counts, so the drawer closes at what it should hold. */
export function forceCloseCash({ cashSessionId, note, requestedBy }: RemoteClose) {
  const { db } = state
  return durably(db, () => {
    const session = ownSession(cashSessionId)
    // An order that is repeated gets an answer and no error, and it writes no second signal or
    // audit entry.
    if (session.status !== 'open')
      return { cashSessionId: session.id, alreadyClosed: true as const, status: session.status }

    const { expected, pix, debit, credit, fiado } = cashSessionSummary(session.id)!
    const closedAt = now()
    // With nobody counting, the gross totals of the other methods are taken as counted too, which
    // is why every difference below is 0.
    const amounts = { cash: expected, pix: pix.gross, debit: debit.gross, credit: credit.gross, fiado: fiado.gross }
    const closed = markClosed(session.id, {
      closedAt,
      counted: expected,
      expected,
      difference: 0,
      methods: { ...amounts, other: 0, differences: { cash: 0, pix: 0, debit: 0, credit: 0, fiado: 0, other: 0 } },
      note: note || 'Fechamento remoto pelo Host',
      closedBy: 'Host',
    })
    // Thrown before the signal and the audit entry, so neither reports a closing that did not
    // happen.
    if (!closed) throw new Error('O caixa mudou de estado durante o fechamento remoto. Atualize a Central do Host.')
    queueCashClosureSignal(session, closedAt)
    audit(null, 'cash.remote_close', { cashSessionId: session.id, expected, requestedBy: requestedBy || 'Host' })
    // An override that pointed here would go on naming a closed session. One that points at
    // another session is left alone.
    if (state.activeCashSessionOverrideId === session.id) state.activeCashSessionOverrideId = null
    return { cashSessionId: session.id, closed: true as const, expected }
  })
}

/**
 * The first three fields go to storeReview as they are; the others are renamed or given a default
 * first.
 */
type RemoteReview = Pick<ReviewRequest, 'methods' | 'correctedCashAmount' | 'note'> & {
  cashSessionId?: number | string
  reviewStatus?: ReviewStatus
  reviewedBy?: string
  reviewedById?: number | string | null
}

/** The Host's review of a closing of this computer. */
export function forceReviewCash({ cashSessionId, reviewStatus, reviewedBy, reviewedById, ...review }: RemoteReview) {
  const { db } = state
  return durably(db, () => {
    const session = ownSession(cashSessionId)
    // Only an open session is refused, since it has no closing that could be reviewed.
    if (session.status === 'open') throw new Error('Feche o caixa antes da conferência.')
    // The status may be left out. A corrected amount of 79.99 where 80.00 was expected is then
    // stored as divergent. A blank reviewer id becomes null, while a missing name becomes 'Host'.
    const stored = storeReview(session, {
      ...review,
      status: reviewStatus,
      reviewedBy: reviewedBy || 'Host',
      reviewedById: String(reviewedById ?? '').trim() || null,
      invalidCash: 'O Host informou um valor real de dinheiro inválido.',
    })
    // Records what storeReview returned, not what was requested, so the audit shows the status
    // that was really stored.
    audit(null, 'cash.remote_review', {
      cashSessionId: session.id,
      reviewStatus: stored.status,
      reviewedBy: reviewedBy || 'Host',
      reportedCash: stored.reportedCash,
      verifiedCash: stored.verifiedCash,
      difference: stored.difference,
      methods: stored.methods,
      changed: stored.corrected,
    })
    return { cashSessionId: session.id, reviewed: true as const, reviewStatus: stored.status }
  })
}

/**
 * A missing id, 0 or a text that is no number fails first. The query asks for the id and this
 * computer's fingerprint together, so an unknown id and a session of another computer end in the
 * same error.
 */
function ownSession(id: unknown): CashSession {
  if (!Number(id)) throw new Error('Sessão de caixa não informada.')
  const session = statement<CashSession>(
    state.db,
    'SELECT * FROM cash_sessions WHERE id = ? AND device_fingerprint = ?',
  ).get(Number(id), deviceFingerprint())
  if (!session) throw new Error('A sessão de caixa não pertence a este computador.')
  return session
}
