/*
 * Builds the Host's dashboard from the sessions, devices and sales of a company, without changing
 * them. Sessions are first turned into flat views; period, register and review filters then narrow
 * the list that is paged, while the pending and shortage totals are taken from all views. Device
 * rows join what each register last told of itself with its stored session and, if sales are
 * known, with sums over them. Days are reckoned in the company's timezone throughout and compared
 * as text.
 */
import { businessTimestampParts } from '../../../common/dates'
import { toCents } from '../../../common/money'
import { isReviewedClosing } from '../../../common/selling/cash'
import { type CompanyAsk, number, pageOf, text } from '../../ask'
import { isOnline } from '../../devices'
import type { CashSession, Company, Device, Sale } from '../../state'
import { deliveryOf } from '../commands'

/** What the Host sees of every register. */

const dayAt = ({ branding }: Company, moment: string | Date) => businessTimestampParts(moment, branding.timezone).date

/**
 * null tells the Host that there is no amount, which a 0 would hide.
 */
const centsOrNone = (value: unknown) => (value === undefined || value === null ? null : toCents(value))

/**
 * Needs the session's device to be among company.devices, as its names are read without a check. A
 * pending review is reported as 'waiting', whereas a pending close keeps the word 'pending'.
 */
function viewOfSession(company: Company, session: CashSession) {
  const { details, deviceId, localId } = session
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
 * Serves both the register filter and the list of choices, so each choice offered also finds its
 * sessions.
 */
const registerNames = ({ register_alias, register_code, computer_name }: SessionView): string[] =>
  [register_alias, register_code, computer_name].filter(Boolean)

function viewOfDevice(company: Company, device: Device) {
  const { presence } = device
  // A register that was switched off yesterday still tells of yesterday.
  const today = dayAt(company, device.seenAt) === dayAt(company, new Date()) ? presence : {}
  // A session the Host has closed outweighs a presence that still calls it open. If none is
  // stored, the presence is believed.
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

/**
 * The order matters: the sorted views feed the period filter, that feeds the register and review
 * filters, and paging comes last, so the total counts all matching sessions and not just one page.
 */
export function dashboard({ company, query }: CompanyAsk) {
  const asked = Object.fromEntries(query)
  const day = (moment: string | Date) => dayAt(company, moment)
  // days counts back from now: 7 on 10 May gives 3 May, which is included. A missing or zero value
  // means 30.
  const from = asked.dateFrom ?? day(new Date(Date.now() - (number(asked.days) || 30) * 86_400_000))
  const until = asked.dateTo || '9999'
  const all = [...company.cashSessions.values()]
    .map(session => viewOfSession(company, session))
    .sort((one, other) => other.opened_at.localeCompare(one.opened_at))
  // Opening or closing within the period is enough, so a shift that runs past midnight shows on
  // both days. A session not closed yet has only its opening to go by.
  const sessions = all.filter(({ opened_at, closed_at }) =>
    [opened_at, closed_at || opened_at].some(moment => !moment || (day(moment) >= from && day(moment) <= until)),
  )

  const isOpen = (session: SessionView) => session.cash_status === 'open'
  const isReviewed = (session: SessionView) => isReviewedClosing(session.review_status)
  const isPending = (session: SessionView) => !isOpen(session) && !isReviewed(session)
  // A value other than these three gives undefined, and the fallback below then lets all sessions
  // through.
  const reviewFilter = { open: isOpen, reviewed: isReviewed, pending: isPending }[asked.review ?? '']
  const shown = sessions
    .filter(session => !asked.register || asked.register === 'all' || registerNames(session).includes(asked.register))
    .filter(reviewFilter ?? (() => true))
  const { rows, page, pages } = pageOf(shown, query)
  // What still has to be looked into does not go away with its month.
  const pending = all.filter(isPending)
  // Differences are negative when money is missing. -1 is tolerated and -2 is not; the sum further
  // down subtracts, so -2 and -30 come out as 32.
  const short = pending.filter(session => session.difference_cents < -1)

  const sold = salesKnown(company)
  // Spreading the 0 of an empty list adds nothing, so the period sums are left out entirely until
  // sales are known.
  const devices = company.devices.map(device => ({
    ...viewOfDevice(company, device),
    ...(sold.length && periodOf(sold, device, from, until)),
  }))
  const online = devices.filter(device => device.online).length
  const open = devices.filter(device => device.cash_open).length
  // Counted over the period but before the register and review filters, so choosing one of them
  // doesn't change these numbers.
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
 * Only sales with status 'completed' enter the sums; the first and last day are both included.
 */
const completedIn = (sold: readonly Sale[], from: string, until: string) =>
  sold.filter(({ record }) => {
    const date = text(record.businessDate)
    return record.status === 'completed' && from <= date && date <= until
  })

/**
 * Each profit is turned into cents before it is added, so the sum is made in cents from the start.
 */
const profitOf = (sold: readonly Sale[]) => sold.reduce((sum, { record }) => sum + toCents(record.profit), 0)

/**
 * Sales without a cash session add to the count and the amounts but not to the number of sessions;
 * sales that share one count it once.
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
 * The same day serves as both ends. Unlike the gross total of today, which the registers tell,
 * this is summed from the sales themselves.
 */
function todayProfit(company: Company, sold: readonly Sale[]): number {
  const today = dayAt(company, new Date())
  return profitOf(completedIn(sold, today, today))
}
