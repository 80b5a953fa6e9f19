/*
 * Handles what the Host asks of a cash session and what the registers tell of it; the dashboard
 * itself is built elsewhere and just returned here. Requests look a session up with sessionOf,
 * which refuses unknown ones, while reports go through sessionFor, which creates them. A Host
 * decision changes the session's details right away and leaves the id of its command on the
 * session. keepSession uses that id to decide whether a push may overwrite the decision.
 */
import { roundCurrency, toCents } from '../../../common/money'
import { isReviewedClosing } from '../../../common/selling/cash'
import { type CompanyAsk, type CompanyRoutes, now, number, Refusal, record, records, text } from '../../ask'
import { hostOnly } from '../../devices'
import type { CashSession, Company, Device, Json } from '../../state'
import { deliveryOf, sendCommand, sendOnce } from '../commands'
import { dashboard } from './dashboard'

/** The Host's view of every register, and what it may ask of them. */
export const cashRoutes: CompanyRoutes = {
  'GET /api/sync/host-operations': ask => {
    hostOnly(ask)
    return { ok: true, dashboard: dashboard(ask) }
  },
  'POST /api/sync/host-operations/cash-close': ask => {
    hostOnly(ask)
    const { company, body } = ask
    const session = sessionOf(company, body)
    if (session.details.status !== 'open') throw new Refusal(409, 'Este caixa já está fechado.')
    const { note, requestedBy, requestedById } = body
    const payload = { cashSessionId: number(session.localId), note, requestedBy, requestedById }
    // The id must be kept on the session: without it keepSession couldn't tell that the close is
    // pending and would let the next push reopen it.
    session.closeCommand = sendOnce(company, session.deviceId, 'cash.force_close', payload).id
    session.closeAskedAt = now()
    // It counts as closed from now on, with what its drawer should hold: the register may be switched off for days.
    const { expected } = session.details
    const closing = { status: 'closed', closedAt: session.closeAskedAt, counted: expected, difference: 0 }
    Object.assign(session.details, closing, { reviewStatus: 'pending_review' })
    // The session ends here for the Host's copy too, so one of its sales is sent round again
    // without waiting for the register.
    tellHistory(company, session)
    return { ok: true, message: 'Fechamento enviado ao caixa.' }
  },
  'POST /api/sync/host-operations/cash-review': ask => {
    hostOnly(ask)
    return { ok: true, message: 'Conferência enviada ao caixa.', review: review(ask, ask.body) }
  },
  'POST /api/sync/host-operations/cash-review-bulk': ask => {
    hostOnly(ask)
    const { sessions, ...same } = ask.body
    // sessions is taken out of the body first, and what remains applies to each entry, overriding
    // a field of the same name there.
    const reviews = records(sessions).map(session => review(ask, { ...session, ...same }))
    return { ok: true, message: `${reviews.length} fechamento(s) conferido(s).`, count: reviews.length, reviews }
  },
  'POST /api/sync/host-operations/device-alias': ask => {
    hostOnly(ask)
    const device = ask.company.devices.find(one => one.id === text(ask.body.targetDeviceId))
    if (!device) throw new Refusal(422, 'Este caixa não pertence à empresa.')
    device.alias = text(ask.body.alias)
    return { ok: true }
  },
}

/** A cash session as the register's push tells it. */
export function keepSession(company: Company, device: Device, details: Json): void {
  // Takes its snapshot of the old details before merging. Afterwards it would hold the register's
  // values, and there would be nothing left to restore.
  const session = sessionFor(company, device, text(details.localId))
  const { status, closedAt, counted, difference } = session.details
  const { reviewStatus, reviewNote, reviewedBy, reviewedAt, verifiedCash } = session.details
  if (text(details.closedAt) !== text(closedAt)) tellHistory(company, session)
  session.details = { ...session.details, ...details }
  // What the Host decided and the register doesn't know yet would be undone on every screen.
  const isOnItsWay = (command: number) => deliveryOf(company, command).status === 'pending'
  // Other pushed fields, such as saleCount, are accepted even while the close is pending. Once it
  // no longer is, the register's status and count apply as pushed.
  if (isOnItsWay(session.closeCommand))
    Object.assign(session.details, { status, closedAt, counted, difference, reviewStatus })
  // Restores the verified amount and the difference together, as the one was worked out from the
  // other.
  if (isOnItsWay(session.reviewCommand))
    Object.assign(session.details, { reviewStatus, reviewNote, reviewedBy, reviewedAt, verifiedCash, difference })
}

/** A closing that is told ahead of the next push. One forced from afar carries no figures and must not wipe any. */
export function keepClosure(company: Company, device: Device, closure: Json): void {
  const session = sessionFor(company, device, text(closure.localId) || text(closure.sessionId))
  const { cashSummary, ...rest } = closure
  const { status, reviewStatus, ...figures } = record(cashSummary)
  const { difference } = session.details
  // Compares with the old status, so it must run before the new details are set. A closing
  // repeated with the same status raises no revision.
  if (session.details.status !== status) tellHistory(company, session)
  const reviewed = isReviewedClosing(session.details.reviewStatus)
  // Later spreads win. If counted is null, the figures only fill in what the session lacks; with a
  // count they replace what it holds. Status follows the closing either way, but a finished review
  // keeps its reviewStatus and difference.
  session.details = {
    ...(figures.counted === null ? { ...figures, ...session.details } : { ...session.details, ...figures }),
    ...rest,
    status,
    ...(reviewed ? { reviewStatus: session.details.reviewStatus, difference } : { reviewStatus }),
  }
}

/** The Host's copy learns from its sales that a session has ended: one of them comes again. */
function tellHistory(company: Company, { deviceId, localId }: CashSession): void {
  // Searches from the end, so among several sales of the session the one stored last is picked.
  const sold = [...company.sales.values()].findLast(
    sale => sale.deviceId === deviceId && text(sale.record.cashSessionLocalId) === localId,
  )
  if (sold) sold.revision = ++company.saleRevision
}

/**
 * The new entry is stored at once and the same object returned, so callers can change it without
 * storing it again.
 */
function sessionFor(company: Company, device: Device, localId: string): CashSession {
  const key = `${device.id}:${localId}`
  const session = company.cashSessions.get(key) ?? {
    deviceId: device.id,
    localId,
    details: {},
    closeCommand: 0,
    closeAskedAt: '',
    reviewCommand: 0,
  }
  company.cashSessions.set(key, session)
  return session
}

function sessionOf(company: Company, { targetDeviceId, cashSessionId }: Json): CashSession {
  const session = company.cashSessions.get(`${text(targetDeviceId)}:${text(cashSessionId)}`)
  if (!session) throw new Refusal(422, 'Sessão de caixa não encontrada.')
  return session
}

/**
 * The session must no longer be open, because the review measures the closing count against the
 * expected amount. That includes one closed by a command which the register hasn't carried out
 * yet.
 */
function review({ company }: CompanyAsk, asked: Json) {
  const session = sessionOf(company, asked)
  if (session.details.status === 'open') throw new Refusal(409, 'Feche o caixa antes da conferência.')
  const { reviewStatus = 'reviewed', note = '', correctedCashAmount, methods, reviewedById } = asked
  const reviewedBy = text(asked.reviewedBy) || 'Host'
  const reviewedAt = now()
  const payload = {
    cashSessionId: number(session.localId),
    reviewStatus,
    note,
    reviewedBy,
    reviewedById,
    correctedCashAmount,
    methods,
  }
  session.reviewCommand = sendCommand(company, session.deviceId, 'cash.force_review', payload).id
  // A correction, even one of 0, goes before the count. With 80 expected and 85 counted, the
  // difference is 5; corrected to 80, it is 0.
  const verifiedCash = number(correctedCashAmount ?? session.details.counted)
  const difference = roundCurrency(verifiedCash - number(session.details.expected))
  const result = { reviewStatus, reviewNote: note, reviewedBy, reviewedAt, verifiedCash, difference }
  Object.assign(session.details, result)
  return {
    deviceId: session.deviceId,
    cashSessionId: session.localId,
    reviewStatus,
    reviewedAt,
    reviewedBy,
    verifiedCash,
    differenceCents: toCents(difference),
    pendingDeviceAck: true,
  }
}
