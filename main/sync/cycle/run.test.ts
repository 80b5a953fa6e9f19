/*
 * Drives single rounds of the background cycle in a test shop, with the exchanges themselves
 * replaced by mocks. Which mock was called, and with what, shows the path a round took: a push, a
 * calm look at what others did, the light look while selling, or waiting for a push that already
 * runs. The last test leaves the cycle aside and follows local changes through the scheduler into
 * a real controller.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { updatePresence } from '../../access/till/presence'
import type { SyncReason } from '../../changes/reasons'
import { attendChanges, scheduleOperationalSync } from '../../changes/schedule'
import { pullSharedCatalogChanges } from '../catalog/download/pull'
import { syncSharedCatalog } from '../catalog/upload/sync'
import { pullAndApplyRemoteCommands } from '../commands/pull'
import { exchangeReturns } from '../push/before'
import { type LocalPush, runningLocalDataSync, syncLocalData } from '../push/local-data'
import { pendingCounts } from '../push/pending'
import { BackgroundSyncController } from './controller'
import { forgetCycle, runBackgroundSyncCycle } from './run'

vi.mock('../catalog/download/pull')
vi.mock('../catalog/upload/sync')
vi.mock('../commands/pull')
vi.mock('../people/priority')
vi.mock('../push/before')
vi.mock('../push/local-data')
vi.mock('../push/pending')

const none = { sales: 0, returns: 0, stockMovements: 0 }
const nothingNew = { ok: true as const, applied: 0, preserved: 0, stockOnlyApplied: 0, pages: 1, complete: true }
const pulled = { ...nothingNew, removedLocalExtras: 0, currentRevision: 1, totalCount: 0, activeCount: 0 }

let shop: Shop
const asked: string[] = []
beforeEach(async () => {
  shop = await openShop({ settings: { auth_token: 'token' } })
  vi.clearAllMocks()
  vi.mocked(pendingCounts).mockReturnValue(none)
  vi.mocked(runningLocalDataSync).mockReturnValue(null)
  vi.mocked(pullAndApplyRemoteCommands).mockResolvedValue({ ok: true, applied: 0 })
  vi.mocked(pullSharedCatalogChanges).mockResolvedValue({ ...pulled, catalogSignature: '', imageChangesSeen: false })
  vi.mocked(syncSharedCatalog).mockResolvedValue({ ok: true })
  vi.mocked(syncLocalData).mockResolvedValue({ ok: true })
  asked.length = 0
  // The length that the array's push returns is at least 1, so this listener answers true to each
  // request and keeps its reason for the tests to read.
  attendChanges({ background: reason => !!asked.push(reason), priority: () => {}, push: async () => {} })
  // The cycle keeps its question times, deferred reasons and held-back sales in module variables.
  // Without this call they would pass from one test to the next.
  forgetCycle()
  updatePresence({ isSelling: false })
})
afterEach(() => shop.close())

const run = (...reasons: SyncReason[]) => runBackgroundSyncCycle({ reasons })
/**
 * The cycle counts once before a push and once after it. The first number answers the first count,
 * the second all later ones; with one argument the queue does not move.
 */
const waiting = (sales: number, then = sales) =>
  vi
    .mocked(pendingCounts)
    .mockReturnValueOnce({ ...none, sales })
    .mockReturnValue({ ...none, sales: then })

// The columns say whether the catalog goes up in the round and whether the local data are sent as
// a full snapshot.
test.each([
  ['da edição do produto', true, false],
  ['do fechamento do caixa', false, true],
  ['da venda', false, false],
] as const)('%s', async (reason, catalogFirst, forceFullSnapshot) => {
  expect(await run(reason)).toMatchObject({ changed: true, nextDelayMs: 120 })
  expect(vi.mocked(syncSharedCatalog).mock.calls.length > 0).toBe(catalogFirst)
  expect(vi.mocked(syncLocalData).mock.calls).toEqual([[{ forceFullSnapshot }]])
})

test('with goods in the cart only the catalog is looked at; what was asked for follows when the customer is served', async () => {
  updatePresence({ isSelling: true })
  expect(await run('do fechamento do caixa')).toMatchObject({
    reason: 'checkout_lightweight_catalog',
    nextDelayMs: 900,
  })
  expect([syncLocalData, pullAndApplyRemoteCommands].map(call => vi.mocked(call).mock.calls.length)).toEqual([0, 0])
  expect(pullSharedCatalogChanges).toHaveBeenCalledOnce()

  updatePresence({ isSelling: false })
  // This round brings no reason of its own, so the full snapshot can only come from the one that
  // was put off while the cart was full.
  await run()
  expect(syncLocalData).toHaveBeenCalledWith({ forceFullSnapshot: true })
})

test('a sale that waits travels at once, whoever is served', async () => {
  updatePresence({ isSelling: true })
  waiting(1, 0)
  await run()
  expect(syncLocalData).toHaveBeenCalledOnce()
})

test('a till that sells nothing hears of the others’ returns once a minute', async () => {
  await run()
  await run()
  expect(exchangeReturns).toHaveBeenCalledOnce()
})

test('a clock that was set back keeps no question waiting', async () => {
  await run()
  // An hour back makes the difference about minus 3,600,000, below every interval if its sign
  // counted. Its absolute value is beyond the longest interval, so all questions are due. Only
  // Date is faked, which leaves real timers running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
  try {
    await run()
  } finally {
    vi.useRealTimers()
  }
  for (const question of [pullAndApplyRemoteCommands, pullSharedCatalogChanges, exchangeReturns])
    expect(question).toHaveBeenCalledTimes(2)
})

test('a queue that the cloud does not confirm is a failure, as long as none of it moves', async () => {
  // Two sales before and two after is no progress and throws; two before and one after is
  // progress, although one still waits.
  waiting(2)
  await expect(run('da venda')).rejects.toMatchObject({ code: 'BACKGROUND_OUTBOX_PENDING', retryAfterMs: 3000 })
  waiting(2, 1)
  expect(await run('da venda')).toMatchObject({ changed: true })
})

test('a sale that a refused product holds back slows down nothing else', async () => {
  // The first round pushes and learns that its one sale is blocked. The second subtracts it, finds
  // an empty queue and looks at the catalog instead. The third pushes again because an edited
  // product asks for it.
  vi.mocked(syncLocalData).mockResolvedValue({ ok: true, summary: { catalogBlockedSales: 1 } } as LocalPush)
  waiting(1)
  expect(await run()).toMatchObject({ ok: true, changed: false, nextDelayMs: 1200 })
  await run()
  expect(syncLocalData).toHaveBeenCalledOnce()
  expect(pullSharedCatalogChanges).toHaveBeenCalledOnce()
  await run('da edição do produto')
  expect(syncLocalData).toHaveBeenCalledTimes(2)
})

test.each([
  ['operational_sync_enabled', '0'],
  ['subscription_cache', '{"privacy":{"operationalSyncEnabled":false}}'],
])('returns that the shop keeps to itself are no queue (%s)', async (key, value) => {
  // Either row switches the history exchange off, so the one waiting return is counted as zero and
  // no push follows.
  shop.db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(key, value)
  vi.mocked(pendingCounts).mockReturnValue({ ...none, returns: 1 })
  expect(await run()).toMatchObject({ ok: true, changed: false })
  expect(syncLocalData).not.toHaveBeenCalled()
})

test('a push that runs is waited for, and what changed since is asked for again', async () => {
  // The largest integer stands for a push that started after every change, so nothing was missed.
  // The -1 below stands for one that started before them all, and the sale has to be asked for
  // again.
  const running = { promise: Promise.resolve({ ok: true }), startedRevision: Number.MAX_SAFE_INTEGER }
  vi.mocked(runningLocalDataSync).mockReturnValue(running)
  expect(await run('da venda')).toMatchObject({ joinedExistingSync: true, nextDelayMs: 200 })
  expect(asked).toEqual([])
  vi.mocked(runningLocalDataSync).mockReturnValue({ ...running, startedRevision: -1 })
  await run('da venda')
  expect(asked).toEqual(['da venda'])
  expect(syncLocalData).not.toHaveBeenCalled()
})

test('changes in quick succession are one request with all their reasons; without a controller they are pushed', async () => {
  vi.useFakeTimers()
  // The long delay keeps the controller's first run out of the way, so its pending reasons can be
  // read without a round taking them.
  const controller = new BackgroundSyncController({ run: () => ({}) }).start({ delayMs: 60_000 })
  const push = vi.fn(async () => {})
  const priority = vi.fn()
  attendChanges({ background: (reason, delayMs) => controller.request(reason, { delayMs }), priority, push })
  scheduleOperationalSync('da venda')
  // The second change comes at 200 ms and starts the wait of 300 ms anew: at 499 ms nothing has
  // been handed over, at 500 ms both reasons go together.
  vi.advanceTimersByTime(200)
  scheduleOperationalSync('do fechamento do caixa')
  vi.advanceTimersByTime(299)
  expect(controller.snapshot().pendingReasons).toEqual(['startup'])
  vi.advanceTimersByTime(1)
  expect(controller.snapshot().pendingReasons).toEqual(['startup', 'da venda', 'do fechamento do caixa'])
  // The priority listener hears of each change at once, not of the bundle, hence two calls.
  expect([priority.mock.calls.length, push.mock.calls.length]).toEqual([2, 0])
  // A stopped controller does not take the request, and the same change must then reach the push
  // listener.
  controller.stop()
  scheduleOperationalSync('da venda')
  vi.advanceTimersByTime(300)
  expect(push).toHaveBeenCalledOnce()
})
