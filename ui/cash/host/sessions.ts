/*
 * Holds the rules about sessions that the table, the dialogs and the bulk review share: identity,
 * state, names and amounts. `applyHostReviews` lays accepted reviews over a loaded view without
 * changing the old one, and `loadShortages` collects the missing money page by page. Both join
 * their data by the key of device and local session id.
 */
import { toCents } from '../../../common/money'
import type { HostCashSession, HostOperationsView, HostReviewResult } from '../../../common/selling/cash-host'
import { isUnreviewedCashShortage } from '../../shell/words/sale/cash-labels'
import { isReviewed } from '../review/state'

/** One session among those of all registers. */
export const keyOf = (session: HostCashSession): string => `${session.device_id}:${session.local_cash_session_id}`
/**
 * A session without a cash status counts as not open, and so can be pending or short.
 */
export const isOpen = ({ cash_status }: HostCashSession): boolean => cash_status === 'open'
export const isPending = (session: HostCashSession): boolean => !isOpen(session) && !isReviewed(session)
/** Missing more than a cent. */
export const isShort = (session: HostCashSession): boolean => !isOpen(session) && (session.difference_cents ?? 0) < -1

/**
 * Empty names are skipped like missing ones, and `otherwise` is used when neither name is there.
 */
export const registerName = ({ device_name, computer_name }: HostCashSession, otherwise = 'Computador'): string =>
  device_name || computer_name || otherwise
export const targetOf = (session: HostCashSession) => ({
  targetDeviceId: session.device_id,
  cashSessionId: session.local_cash_session_id,
})

/** In reais: what should be there, what was counted, and where a review begins. */
export function cashOf({ details = {}, expected_cents = 0, counted_cents }: HostCashSession) {
  // The first amount present wins, and a reported 0 is kept. Details are in reais already; only
  // the counted cents are divided, so 9000 gives 90.
  const informed = details.operatorReportedCash ?? details.counted ?? (counted_cents ?? 0) / 100
  return { expected: details.expected ?? expected_cents / 100, informed, real: details.verifiedCash ?? informed }
}

/** The reviews that the cloud has taken, seen at once: the registers themselves answer later. */
export function applyHostReviews(
  view: HostOperationsView,
  reviews: readonly HostReviewResult[],
  reviewer: string,
): HostOperationsView {
  // Must build the same text as `keyOf`. Reviews lacking either id are dropped, and of two for one
  // session the later wins.
  const byKey = new Map(
    reviews
      .filter(({ deviceId, cashSessionId }) => deviceId && cashSessionId)
      .map(review => [`${review.deviceId}:${review.cashSessionId}`, review]),
  )
  const { dashboard } = view
  // With nothing to apply, the same object goes back, so React sees no change.
  if (!byKey.size || !dashboard) return view

  let newly = 0
  const cashSessions = (dashboard.cashSessions ?? []).map(session => {
    const review = byKey.get(keyOf(session))
    if (!review) return session
    // Asked of the old session. Correcting a closing that was already reviewed must not move the
    // counters again.
    if (!isReviewed(session)) newly++
    const { verifiedCash, reviewMethods, pendingDeviceAck } = review
    // Only an explicit `false` for the pending answer means the register has applied the review; a
    // missing value counts as waiting. Without a verified amount, the counted one is taken as
    // verified.
    return {
      ...session,
      review_status: review.reviewStatus || 'reviewed',
      reviewed_at: review.reviewedAt || new Date().toISOString(),
      reviewed_by: review.reviewedBy || reviewer || 'Host',
      verified_closing_cents: toCents(verifiedCash ?? (session.counted_cents ?? 0) / 100),
      difference_cents: review.differenceCents ?? session.difference_cents ?? 0,
      review_pending_device_ack: pendingDeviceAck !== false,
      review_device_ack_status: pendingDeviceAck === false ? 'applied' : 'waiting',
      details: {
        ...session.details,
        ...(reviewMethods && { reviewMethods }),
        ...(verifiedCash !== null && verifiedCash !== undefined && { verifiedCash }),
      },
    }
  })
  const { cashPagination, pendingReviewCount } = dashboard
  const counts = cashPagination?.counts
  // A missing count stays missing instead of turning into 0, and a known one never drops below
  // zero.
  const fewer = (count: number | undefined) => count && Math.max(0, count - newly)
  return {
    ...view,
    dashboard: {
      ...dashboard,
      cashSessions,
      pendingReviewCount: fewer(pendingReviewCount),
      cashPagination: counts
        ? {
            ...cashPagination,
            counts: { ...counts, pending: fewer(counts.pending), reviewed: (counts.reviewed ?? 0) + newly },
          }
        : cashPagination,
    },
  }
}

export type ShortagePage = {
  days: number
  dateFrom: string
  dateTo: string
  register: string
  review: string
  page: number
  pageSize: number
}

/**
 * Every closing that misses money and that nobody has checked, of all registers and all times. A list with a hole in it
 * would say that no money is missing there, so it fails instead.
 */
export async function loadShortages(
  ask: (request: ShortagePage) => Promise<HostOperationsView>,
  isCancelled: () => boolean = () => false,
): Promise<HostCashSession[] | undefined> {
  // Keyed by session, because a closing can shift to the next page between two requests and come
  // twice.
  const short = new Map<string, HostCashSession>()
  for (let page = 1; !isCancelled(); page++) {
    const request = { days: 30, dateFrom: '', dateTo: '', register: 'all', review: 'pending', page, pageSize: 100 }
    const { cashSessions, cashPagination } = (await ask(request)).dashboard ?? {}
    // Asked again after the wait, since the caller may have left meanwhile.
    if (isCancelled()) return undefined
    // A missing count becomes NaN and fails the integer test below. Zero pages fails too, so an
    // empty result has to report one page.
    const pages = Number(cashPagination?.pages)
    if (!Array.isArray(cashSessions) || cashPagination?.page !== page || !Number.isInteger(pages) || pages < page)
      throw new Error('Não foi possível confirmar a lista completa de fechamentos. Tente novamente.')
    for (const session of cashSessions) if (isUnreviewedCashShortage(session)) short.set(keyOf(session), session)
    // Stands before the test for emptiness, because the last page may be empty and only an earlier
    // one may not.
    if (page >= pages) return [...short.values()]
    if (!cashSessions.length) throw new Error('A lista de fechamentos mudou durante a consulta. Tente novamente.')
  }
  return undefined
}
