/*
 * Serves the Host's requests about cash sessions and takes in what the registers report of them.
 * Both sides write to the same records in company.cashSessions: a forced close or a review goes to
 * the register as a command and is written into the session's details at once, without waiting for
 * an answer. Reports that arrive later are merged into those details, and while a command is
 * pending the Host's values are put back on top. The dashboard is worked out anew from sessions,
 * devices and sales on each request and stores nothing.
 */
import { businessTimestampParts } from '../../common/dates'
import { roundCurrency, toCents } from '../../common/money'
import { isReviewedClosing } from '../../common/selling/cash'
import { type CompanyAsk, type CompanyRoutes, now, number, pageOf, Refusal, record, records, text } from '../ask'
import type { CashSession, Company, Device, Json, Sale } from '../state'
import { deliveryOf, sendCommand, sendOnce } from './commands'
import { hostOnly, isOnline } from './devices'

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
    // A session whose details hold no status yet is refused here as well, not just a closed one.
    if (session.details.status !== 'open') throw new Refusal(409, 'Este caixa já está fechado.')
    const { note, requestedBy, requestedById } = body
    const payload = { cashSessionId: number(session.localId), note, requestedBy, requestedById }
    // keepSession looks this id up again: while the command is pending, a push that still calls
    // the session open can't reopen it.
    session.closeCommand = sendOnce(company, session.deviceId, 'cash.force_close', payload).id
    session.closeAskedAt = now()
    // It counts as closed from now on, with what its drawer should hold: the register may be switched off for days.
    const { expected } = session.details
    // With 350 expected, counted becomes 350 too and the difference 0, until the register's own
    // figures or a review replace them.
    const closing = { status: 'closed', closedAt: session.closeAskedAt, counted: expected, difference: 0 }
    Object.assign(session.details, closing, { reviewStatus: 'pending_review' })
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
    // The shared fields are spread last and win over those of a single entry: a note in the body
    // replaces the note of each session.
    const reviews = records(sessions).map(session => review(ask, { ...session, ...same }))
    return { ok: true, message: `${reviews.length} fechamento(s) conferido(s).`, count: reviews.length, reviews }
  },
  'POST /api/sync/host-operations/device-alias': ask => {
    hostOnly(ask)
    const device = ask.company.devices.find(one => one.id === text(ask.body.targetDeviceId))
    if (!device) throw new Refusal(422, 'Este caixa não pertence à empresa.')
    // With an empty alias the views fall back to the device's own name.
    device.alias = text(ask.body.alias)
    return { ok: true }
  },
}

/** A cash session as the register's push tells it. */
export function keepSession(company: Company, device: Device, details: Json): void {
  // The old values must be read before the merge below, as they serve twice: closedAt shows
  // whether the closing changed, and the others are put back if a command is still pending. Fields
  // that the push leaves out keep their old value.
  const session = sessionFor(company, device, text(details.localId))
  const { status, closedAt, counted, difference } = session.details
  const { reviewStatus, reviewNote, reviewedBy, reviewedAt, verifiedCash } = session.details
  if (text(details.closedAt) !== text(closedAt)) tellHistory(company, session)
  session.details = { ...session.details, ...details }
  // What the Host decided and the register doesn't know yet would be undone on every screen.
  const isOnItsWay = (command: number) => deliveryOf(company, command).status === 'pending'
  // If the Host has closed the session and the register still pushes status 'open', these five
  // fields return to what they were, while others, such as totalSales, stay as pushed.
  if (isOnItsWay(session.closeCommand))
    Object.assign(session.details, { status, closedAt, counted, difference, reviewStatus })
  // Both commands can be pending at once. The two steps restore from the same earlier values, so
  // they can't contradict each other. Status is not restored here, since a review closes nothing.
  if (isOnItsWay(session.reviewCommand))
    Object.assign(session.details, { reviewStatus, reviewNote, reviewedBy, reviewedAt, verifiedCash, difference })
}

/** A closing that is told ahead of the next push. One forced from afar carries no figures and must not wipe any. */
export function keepClosure(company: Company, device: Device, closure: Json): void {
  const session = sessionFor(company, device, text(closure.localId) || text(closure.sessionId))
  const { cashSummary, ...rest } = closure
  const { status, reviewStatus, ...figures } = record(cashSummary)
  const { difference } = session.details
  // This has to come before the details are replaced, or the old status would be gone and no
  // change could be seen.
  if (session.details.status !== status) tellHistory(company, session)
  const reviewed = isReviewedClosing(session.details.reviewStatus)
  // The order of the spreads decides who wins. With counted null the figures go underneath: an
  // expected amount of 200 already held stays, and only keys the session lacks are filled in.
  // Otherwise the figures go on top. A session that was already reviewed keeps its reviewStatus
  // and difference, so that a closing told late doesn't send it back to be reviewed.
  session.details = {
    ...(figures.counted === null ? { ...figures, ...session.details } : { ...session.details, ...figures }),
    ...rest,
    status,
    ...(reviewed ? { reviewStatus: session.details.reviewStatus, difference } : { reviewStatus }),
  }
}

/** The Host's copy learns from its sales that a session has ended: one of them comes again. */
function tellHistory(company: Company, { deviceId, localId }: CashSession): void {
  // A Map yields its values in the order they were first inserted, so this finds the session's
  // sale that entered last. A session without sales changes no revision.
  const sold = [...company.sales.values()].findLast(
    sale => sale.deviceId === deviceId && text(sale.record.cashSessionLocalId) === localId,
  )
  // Nothing in the sale's record changes, it just takes the next number: with saleRevision at 41,
  // both the company and the sale go to 42.
  if (sold) sold.revision = ++company.saleRevision
}

/**
 * Finds the session or creates it on first mention, so reports may arrive in any order. The device
 * id is part of the key because a local id is unique within its register alone: session 7 of two
 * registers makes two entries. A command id of 0 means that nothing was asked yet.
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

/**
 * Unlike sessionFor this creates nothing: an unknown id from the Host is refused instead of
 * leaving an empty session behind.
 */
function sessionOf(company: Company, { targetDeviceId, cashSessionId }: Json): CashSession {
  const session = company.cashSessions.get(`${text(targetDeviceId)}:${text(cashSessionId)}`)
  if (!session) throw new Refusal(422, 'Sessão de caixa não encontrada.')
  return session
}

/**
 * Carries out one review, for the single route and the bulk route alike. The checks come first, so
 * a refused review sends no command. The result is then stored without waiting for the register,
 * which is why the answer says that its acknowledgement is pending.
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
  // Because of ??, a corrected amount of 0 counts as a real amount. With 200 expected and 195
  // counted, no correction gives 195 verified and a difference of -5; a correction to 200 gives 0.
  // A shortage is thus negative, and counted itself stays as it was.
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

/**
 * Keeps "not counted" apart from "counted nothing": a missing value gives null, an amount of 0
 * gives 0.
 */
const centsOrNone = (value: unknown) => (value === undefined || value === null ? null : toCents(value))

function viewOfSession(company: Company, session: CashSession) {
  const { details, deviceId, localId } = session
  // Relies on the session's device still being in company.devices; if it were gone, reading its
  // alias below would throw for the whole dashboard.
  const device = company.devices.find(one => one.id === deviceId)!
  const [closing, reviewing] = [deliveryOf(company, session.closeCommand), deliveryOf(company, session.reviewCommand)]
  return {
    device_id: deviceId,
    local_cash_session_id: localId,
    device_name: device.alias || device.name,
    computer_name: device.name,
    register_code: text(details.registerCode),
    register_alias: device.alias,
    operator_name: details.operatorName,
    operator_role: details.operatorRole,
    online: isOnline(device),
    shift_label: details.workShiftLabel,
    opened_at: text(details.openedAt),
    closed_at: text(details.closedAt),
    cash_status: text(details.status),
    review_status: text(details.reviewStatus),
    reviewed_by: details.reviewedBy,
    reviewed_at: details.reviewedAt,
    total_sales_cents: toCents(details.totalSales),
    sale_count: number(details.saleCount),
    expected_cents: toCents(details.expected),
    counted_cents: centsOrNone(details.counted),
    verified_closing_cents: centsOrNone(details.verifiedCash),
    difference_cents: toCents(details.difference),
    close_cloud_confirmed_at: session.closeAskedAt,
    close_pending_device_ack: closing.status === 'pending',
    close_device_ack_status: closing.status,
    close_device_ack_error: closing.error,
    review_pending_device_ack: reviewing.status === 'pending',
    review_device_ack_status: reviewing.status === 'pending' ? 'waiting' : reviewing.status,
    review_device_ack_error: reviewing.error,
    details,
  }
}

type SessionView = ReturnType<typeof viewOfSession>

/**
 * The names by which a register can be picked in the filter. Empty ones are dropped, so they don't
 * become a choice.
 */
const registerNames = ({ register_alias, register_code, computer_name }: SessionView): string[] =>
  [register_alias, register_code, computer_name].filter(Boolean)

function viewOfDevice(company: Company, device: Device) {
  const { presence } = device
  const dayOf = (moment: string | Date) => businessTimestampParts(moment, company.branding.timezone).date
  // A register that was switched off yesterday still tells of yesterday.
  const today = dayOf(device.seenAt) === dayOf(new Date()) ? presence : {}
  // The stored session corrects the register's own word: once the Host has closed it, cash_open is
  // false even if presence still says open. Without a stored session, presence alone decides.
  const session = company.cashSessions.get(`${device.id}:${text(presence.cashSessionId)}`)
  return {
    device_id: device.id,
    device_name: device.alias || device.name,
    computer_name: device.name,
    register_code: text(presence.registerCode),
    register_alias: device.alias,
    online: isOnline(device),
    cash_open: presence.cashOpen === true && session?.details.status !== 'closed',
    cash_session_id: text(presence.cashSessionId),
    cash_opened_at: text(presence.cashOpenedAt),
    cash_expected_cents: toCents(session?.details.expected),
    operator_name: text(presence.operatorName),
    today_gross_cents: toCents(today.todaySalesTotal),
    today_sale_count: number(today.todaySalesCount),
  }
}

function dashboard({ company, query }: CompanyAsk) {
  const asked = Object.fromEntries(query)
  const day = (moment: string) => businessTimestampParts(moment, company.branding.timezone).date
  // Without dateFrom the period starts 30 days back, or as many as asked; 0 days also means 30. On
  // 31 March that gives 1 March, which itself still belongs to the period.
  const from = asked.dateFrom ?? day(new Date(Date.now() - (number(asked.days) || 30) * 86_400_000).toISOString())
  // Days are compared as text, and '9999' sorts after any date that starts with a present-day
  // year, so the period has no end.
  const until = asked.dateTo || '9999'
  const all = [...company.cashSessions.values()]
    .map(session => viewOfSession(company, session))
    .sort((one, other) => other.opened_at.localeCompare(one.opened_at))
  // One end of the session within the period is enough: opened on 28 February and closed on 2
  // March, it shows in a period starting on 1 March. An open session is judged by its opening
  // alone, and one without a moment is kept.
  const sessions = all.filter(({ opened_at, closed_at }) =>
    [opened_at, closed_at || opened_at].some(moment => !moment || (day(moment) >= from && day(moment) <= until)),
  )

  const isOpen = (session: SessionView) => session.cash_status === 'open'
  const isReviewed = (session: SessionView) => isReviewedClosing(session.review_status)
  const isPending = (session: SessionView) => !isOpen(session) && !isReviewed(session)
  // Any other value finds no filter here, and all sessions of the period are shown.
  const reviewFilter = { open: isOpen, reviewed: isReviewed, pending: isPending }[asked.review ?? '']
  const shown = sessions
    .filter(session => !asked.register || asked.register === 'all' || registerNames(session).includes(asked.register))
    .filter(reviewFilter ?? (() => true))
  const { rows, page, pages } = pageOf(shown, query)
  // What still has to be looked into does not go away with its month.
  const pending = all.filter(isPending)
  // A shortage of a single cent is let pass; it counts from two cents on. Differences of -250 and
  // -100 make two shortages and a positive sum of 350.
  const short = pending.filter(session => session.difference_cents < -1)

  const sold = salesKnown(company)
  // With no known sales, sold.length is 0 and spreading it adds no keys, so the period fields are
  // absent instead of zero.
  const devices = company.devices.map(device => ({
    ...viewOfDevice(company, device),
    ...(sold.length && periodOf(sold, device, from, until)),
  }))
  const online = devices.filter(device => device.online).length
  const open = devices.filter(device => device.cash_open).length
  // These counts cover the chosen period, before the register and review filters, whereas
  // pendingReviewCount below covers all sessions.
  const counts = { pending: sessions.filter(isPending).length, reviewed: sessions.filter(isReviewed).length }
  return {
    devices,
    cashSessions: rows,
    cashPagination: { page, pages, total: shown.length, complete: true, counts },
    cashOverview: {
      shortages: short.length,
      shortageCents: short.reduce((sum, session) => sum - session.difference_cents, 0),
    },
    cashFacets: { registers: [...new Set(all.flatMap(registerNames))] },
    pendingReviewCount: pending.length,
    connectedCount: online,
    onlineCount: online,
    authorizedCount: devices.length,
    totalDevices: devices.length,
    cashOpenCount: open,
    openCashCount: open,
    todayGrossCents: devices.reduce((sum, device) => sum + device.today_gross_cents, 0),
    ...(sold.length && { todayProfitCents: todayProfit(company, sold) }),
  }
}

/** As long as no register sends its sales, the cloud leaves out what they earned: it isn't nothing. */
const salesKnown = (company: Company): Sale[] => [...company.sales.values()].filter(({ record }) => record.syncUuid)

/**
 * Both ends belong to the period, so passing the same day twice selects that one day.
 */
const completedIn = (sold: readonly Sale[], from: string, until: string) =>
  sold.filter(({ record }) => {
    const date = text(record.businessDate)
    return record.status === 'completed' && from <= date && date <= until
  })

const profitOf = (sold: readonly Sale[]) => sold.reduce((sum, { record }) => sum + toCents(record.profit), 0)

/**
 * Sales that name no cash session still count as sales but not towards the sessions: four sales
 * with sessions 4, 4, 5 and none give two sessions and four sales.
 */
function periodOf(sold: readonly Sale[], device: Device, from: string, until: string) {
  const own = completedIn(sold, from, until).filter(({ deviceId }) => deviceId === device.id)
  return {
    period_cash_sessions: new Set(own.map(({ record }) => text(record.cashSessionId)).filter(Boolean)).size,
    period_sale_count: own.length,
    period_gross_cents: own.reduce((sum, { record }) => sum + toCents(record.total), 0),
    period_profit_cents: profitOf(own),
  }
}

/**
 * Comes from the sales the cloud holds, while todayGrossCents adds up what the registers' presence
 * tells, so the two can cover different sales.
 */
function todayProfit(company: Company, sold: readonly Sale[]): number {
  const today = businessTimestampParts(new Date(), company.branding.timezone).date
  return profitOf(completedIn(sold, today, today))
}
