/*
 * Checks the session helpers and the bulk review without a screen or a real backend. Small
 * builders make closings and pages, and the request functions are passed in as fakes, so each test
 * decides what the answers are.
 */
import { expect, test, vi } from 'vitest'
import type { HostCashSession, HostOperationsView } from '../../../common/selling/cash-host'
import { reviewMany } from './review-many'
import { applyHostReviews, cashOf, isShort, loadShortages } from './sessions'

/**
 * A closed, unreviewed session with 90 reais counted. `rest` is spread last, so a test can
 * override any of these fields.
 */
const closing = (id: number, rest: Partial<HostCashSession> = {}): HostCashSession => ({
  device_id: 'till',
  local_cash_session_id: id,
  cash_status: 'closed',
  review_status: 'pending_review',
  counted_cents: 9000,
  ...rest,
})
/**
 * Page number and page count are `unknown` so that broken values can be passed too.
 */
const page = (cashSessions: HostCashSession[], number: unknown, pages: unknown) =>
  ({ dashboard: { cashSessions, cashPagination: { page: number, pages } } }) as HostOperationsView

// The review names session `'1'` as text while the session holds the number 1; they still meet,
// because both become the key `till:1`.
test('a saved review is seen before the register answers', () => {
  const view: HostOperationsView = {
    dashboard: {
      cashSessions: [closing(1), closing(2)],
      pendingReviewCount: 2,
      cashPagination: { counts: { pending: 2, reviewed: 0 } },
    },
  }
  const { dashboard } = applyHostReviews(
    view,
    [{ deviceId: 'till', cashSessionId: '1', reviewStatus: 'divergent', verifiedCash: 89.99 }],
    'Rita',
  )
  // One of two pending closings was reviewed, so pending drops from 2 to 1 and reviewed rises to
  // 1. The 89.99 reais become 8999 cents, and without word of the device the status is `waiting`.
  expect(dashboard).toMatchObject({
    pendingReviewCount: 1,
    cashPagination: { counts: { pending: 1, reviewed: 1 } },
    cashSessions: [
      {
        review_status: 'divergent',
        reviewed_by: 'Rita',
        verified_closing_cents: 8999,
        review_device_ack_status: 'waiting',
        details: { verifiedCash: 89.99 },
      },
      { review_status: 'pending_review' },
    ],
  })
})

// First the 9000 counted cents serve as both informed and real amount. Then the values in
// `details` win over them.
test('a review begins at the last amount that is known', () => {
  expect(cashOf(closing(1, { expected_cents: 9500 }))).toEqual({ expected: 95, informed: 90, real: 90 })
  expect(cashOf(closing(1, { details: { expected: 95, operatorReportedCash: 91, verifiedCash: 92 } }))).toEqual({
    expected: 95,
    informed: 91,
    real: 92,
  })
})

// The second closing comes on both pages yet is listed once, and the one missing a single cent is
// left out.
test('lists what misses more than a cent, on every page', async () => {
  const one = closing(1, { difference_cents: -1 })
  const two = closing(2, { difference_cents: -2 })
  expect([one, two].map(isShort)).toEqual([false, true])
  const ask = vi
    .fn()
    .mockResolvedValueOnce(page([one, two], 1, 2))
    .mockResolvedValueOnce(page([two], 2, 2))
  expect(await loadShortages(ask)).toEqual([two])
})

// Page 1 is requested each time. The answers are page 2, a count of 1.5 pages, and an empty page 1
// of 2.
test.each([
  ['another page comes', page([closing(1)], 2, 2), 'lista completa'],
  ['the count of pages is broken', page([closing(1)], 1, 1.5), 'lista completa'],
  ['a page before the last is empty', page([], 1, 2), 'mudou durante a consulta'],
])('shows no list when %s', async (_, answer, message) => {
  await expect(loadShortages(async () => answer)).rejects.toThrow(message)
})

test('reviews one by one when the register of all fails, and fails only with them all', async () => {
  // Only session 1 has an answer, so the bulk request and session 2 both fail.
  const answers: Record<string, unknown> = { 1: { review: { deviceId: 'till', cashSessionId: 1 } } }
  const invoke = vi.fn(async (channel: string, { cashSessionId }: { cashSessionId?: number }) => {
    const answer = channel === 'host:cash-review' && answers[cashSessionId!]
    if (!answer) throw new Error(`sem ${cashSessionId ?? 'todos'}`)
    return answer
  }) as unknown as Parameters<typeof reviewMany>[2]
  const review = { status: 'reviewed', note: '' } as const

  expect(await reviewMany([closing(1), closing(2)], review, invoke)).toMatchObject({ count: 1, failed: 1 })
  // The error of the single review is reported, not that of the bulk request before it.
  await expect(reviewMany([closing(2)], review, invoke)).rejects.toThrow('sem 2')
})
