/*
 * Runs one round of the background exchange and tells the caller how soon to come back. A round
 * first joins an exchange that is already under way; otherwise it chooses between a light catalog
 * look while somebody is served, a push when something waits or was asked for, and a calm look at
 * what others changed. Module variables carry what must outlast a round: when each question was
 * last asked, which reasons were put off, and which sales a push could not move. The company's
 * context is checked after the waits, so a change of company ends the round with an error.
 */
import { presenceState } from '../../access/till/presence'
import { refreshLinkedCombos } from '../../catalog/combos'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import type { SyncReason } from '../../changes/reasons'
import { classifySyncReasons, reasonsForFullSnapshot } from '../../changes/reasons'
import { backgroundMutationRevision, requestBackgroundSync } from '../../changes/schedule'
import { historySyncEnabled } from '../../computer/history-sync'
import { deviceRoleState } from '../../computer/role'
import { pullGlobalFiscalModeInBackground } from '../../fiscal/mode/pull'
import { Failure } from '../../frame/failure'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { missingRoute } from '../../server/answer'
import { type CatalogPull, pullSharedCatalogChanges } from '../catalog/download/pull'
import { auditHostCatalogImages } from '../catalog/photos/audit'
import { scheduleCatalogImageRepair } from '../catalog/photos/repair'
import { runningSharedCatalogSync, syncSharedCatalog } from '../catalog/upload/sync'
import { catalogWaitsForUpload } from '../catalog/upload/waiting'
import { pullAndApplyRemoteCommands } from '../commands/pull'
import { runningHostMasterSync } from '../people/host-master'
import { pullHostMasterChangesInBackground } from '../people/priority'
import { exchangeReturns } from '../push/before'
import { type LocalPush, runningLocalDataSync, syncLocalData } from '../push/local-data'
import { pendingCounts } from '../push/pending'
import type { RunResult } from './controller'
import { hasNewHostCopy } from './first-copy'
import { finishHostCopy } from './pin-login'

const idleMs = 1200
const changedMs = 120
const catalogScopes = ['products', 'stock', 'variations', 'combos']

/** How often each question is asked while nothing happens. A failed one waits its whole time too. */
const everyMs = {
  ...{ commands: 3000, master: 10_000, catalog: 1000, fiscalMode: 15_000, returns: 60_000 },
  // A catalog that doesn't agree with the Host's is read whole again.
  hostCopy: 300_000,
}
/**
 * A question without an entry counts as asked at time 0, so it is due in the first round.
 */
let askedAt: Partial<Record<keyof typeof everyMs, number>> = {}

/** What waits until the customer at the till is served. */
let deferred = new Set<SyncReason>()

/** Sales that a refused product holds back. Nothing here can move them, so they alone are no reason to push. */
let heldBack = { sales: 0, since: 0 }
const heldBackMs = 30_000

/**
 * Puts the module's memory back to its start: all questions are due, nothing is put off and no
 * sale is held back.
 */
export function forgetCycle(): void {
  askedAt = {}
  deferred = new Set()
  heldBack = { sales: 0, since: 0 }
}

/**
 * Answers and books the time in one step, so ask only where the question really follows. With
 * commands last asked at 8000, the answer at 10,000 is no; at 11,000 it is yes, and 11,000 is
 * stored.
 */
function isDue(question: keyof typeof everyMs, at: number): boolean {
  // A clock that was set back must not keep a question waiting.
  if (Math.abs(at - (askedAt[question] ?? 0)) < everyMs[question]) return false
  // Booked before the question is put, which is why a failure uses up the interval as well.
  askedAt[question] = at
  return true
}

type PushSummary = LocalPush['summary']
type Counts = ReturnType<typeof pendingCounts>

/**
 * Returns that are not exchanged would never leave the queue and would make each round a push.
 * Both the count before a push and the one after it come from here, so they stay comparable.
 */
function countOutboxes(): Counts {
  const counts = pendingCounts()
  return historySyncEnabled() ? counts : { ...counts, returns: 0 }
}

const anyOf = ({ sales, returns, stockMovements }: Counts): boolean => sales + returns + stockMovements > 0

/**
 * One round of the exchange with the cloud. Selling comes first: with goods in the cart only prices and stock are looked
 * at, unless stock or money must travel.
 */
export async function runBackgroundSyncCycle(request: { reasons: SyncReason[] }): Promise<RunResult> {
  if (!getSetting('auth_token')) return { ok: true, skipped: true, reason: 'not_authenticated', nextDelayMs: 3000 }
  refreshLinkedCombos()
  // Both know by themselves when it is their turn, and rest while somebody is served.
  auditHostCatalogImages()
  scheduleCatalogImageRepair()
  const selling = presenceState().isSelling
  const joined = await joinRunning(request.reasons)
  if (joined) return joined

  // The set drops a reason that was put off and has now been asked for again.
  const reasons = [...new Set([...deferred, ...request.reasons])]
  const why = classifySyncReasons(reasons)
  const at = Date.now()
  const waiting = countOutboxes()
  // For 30 seconds after a push the sales it left blocked do not count: with three waiting and two
  // held back, one is left as a reason to push. The floor of zero covers a queue that has shrunk
  // since.
  const pendingBefore =
    Math.abs(at - heldBack.since) < heldBackMs
      ? { ...waiting, sales: Math.max(0, waiting.sales - heldBack.sales) }
      : waiting
  if (selling && !why.criticalInventory && !anyOf(pendingBefore)) {
    // One reason that asks for a push keeps the whole set for later; a set without any is dropped.
    // The set already includes what was put off before, so replacing it loses nothing.
    deferred = new Set(why.requestedPush ? reasons : [])
    return { ...(await pullWhileSelling(at)), pendingBefore }
  }

  const context = tenantRequestContext()
  const commands = isDue('commands', at) ? await pullAndApplyRemoteCommands() : undefined
  assertTenantRequestContext(context)
  const commanded = (commands?.applied ?? 0) > 0
  // The queues were counted before the commands ran, so whatever these left to send is picked up
  // by an extra round 100 ms later.
  if (commanded) requestBackgroundSync('remote-command-applied', { delayMs: 100 })

  // The push gets the full counts, held-back sales included, because it measures its progress
  // against a fresh full count.
  const round = why.requestedPush || anyOf(pendingBefore) ? await pushRound(reasons, waiting) : await calmRound(at)
  assertTenantRequestContext(context)

  const fiscalMode = isDue('fiscalMode', at) ? await pullGlobalFiscalModeInBackground() : undefined
  const changed = commanded || round.changed || fiscalMode?.changed === true
  // The changed field must stay below the spread of the round, or the round's own value would hide
  // a command or a new fiscal mode.
  return {
    ok: true,
    ...round,
    commands,
    fiscalMode: fiscalMode && { ok: fiscalMode.ok, changed: fiscalMode.changed },
    changed,
    pendingBefore,
    nextDelayMs: changed ? changedMs : idleMs,
    idleDelayMs: idleMs,
  }
}

/** Whatever already exchanges is waited for, never doubled. What it may not have taken along is asked for again. */
async function joinRunning(reasons: SyncReason[]): Promise<RunResult | null> {
  // One running exchange is enough to wait for, and a push comes first because only it knows the
  // revision it started from.
  const push = runningLocalDataSync()
  const running = push?.promise ?? runningSharedCatalogSync() ?? runningHostMasterSync()
  if (!running) return null
  const context = tenantRequestContext()
  // If the running exchange fails, this round fails with it, and the reasons are not asked for
  // again here.
  const { ok } = await running
  assertTenantRequestContext(context)
  // A catalog or master exchange has no starting revision. The -1 then makes any revision from 0
  // up count as missed, so all reasons are asked for again.
  const missed = backgroundMutationRevision() > (push?.startedRevision ?? -1)
  // When the push began after the last change, it took the reasons of critical inventory along,
  // and only the others come back.
  const again = missed ? reasons : reasons.filter(reason => !classifySyncReasons([reason]).criticalInventory)
  for (const reason of again) requestBackgroundSync(reason, { delayMs: 25 })
  return { ok: true, joinedExistingSync: true, joined: { ok }, nextDelayMs: 200 }
}

async function pullWhileSelling(at: number): Promise<RunResult> {
  // Undefined when the catalog is switched off or was asked less than a second ago; the round then
  // reports no change and comes back in 900 ms.
  const catalog = await pullCatalog(at)
  const changed = !!catalog && catalog.applied + catalog.stockOnlyApplied + catalog.removedLocalExtras > 0
  if (changed) tellCatalog('checkout-catalog-pull', catalog, { stockOnlyApplied: catalog.stockOnlyApplied })
  const reason = 'checkout_lightweight_catalog'
  return { ok: true, changed, catalog, reason, nextDelayMs: changed ? changedMs : 900 }
}

async function pullCatalog(at: number): Promise<CatalogPull | undefined> {
  // The setting is tested first, so that a catalog that is switched off does not book a time.
  if (getSetting('catalog_shared_enabled') === '0' || !isDue('catalog', at)) return undefined
  const context = tenantRequestContext()
  const pulled = await pullSharedCatalogChanges({ forceFull: false })
  assertTenantRequestContext(context)
  // Local versions that the pull left standing still have to go up, so another round is asked for
  // soon.
  if (pulled.preserved > 0) requestBackgroundSync('catalog-rebase-after-conflict', { delayMs: 50 })
  return pulled
}

const tellCatalog = (source: string, pulled: CatalogPull, more: object = {}) =>
  emitSyncedDataUpdated({
    source,
    applied: pulled.applied,
    removedLocalExtras: pulled.removedLocalExtras,
    catalogRevision: pulled.currentRevision,
    scopes: catalogScopes,
    ...more,
  })

async function pushHostCatalog() {
  const context = tenantRequestContext()
  const catalog = await syncSharedCatalog()
  assertTenantRequestContext(context)
  // An answer that leaves these counts out reads as zero, that is, no change and no further round.
  const { pushed = 0, uploadedPhotos = 0, applied = 0, pendingUploads = 0 } = catalog
  // One upload need not send everything. Each round that leaves a rest asks for the next, until
  // nothing is pending.
  if (pendingUploads > 0) requestBackgroundSync('catalog-upload-continue', { delayMs: 120 })
  return { catalog, changed: pushed + uploadedPhotos + applied > 0 }
}

async function pushRound(reasons: SyncReason[], before: Counts) {
  const why = classifySyncReasons(reasons)
  const context = tenantRequestContext()
  // An edited product goes up before the local data. If the upload throws, the local data are not
  // sent in this round.
  const upload = why.catalogMutation ? await pushHostCatalog() : undefined
  const pushed = await syncLocalData({ forceFullSnapshot: why.forceFullSnapshot })
  assertTenantRequestContext(context)

  const { summary } = pushed
  const after = countOutboxes()
  // The cloud's count of blocked sales can be higher than what is still in the queue, and no more
  // than that may be held back.
  const held = Math.min(after.sales, summary?.catalogBlockedSales ?? 0)
  // Stored before the check that may throw, so the next round knows of the blocked sales even
  // after a failure.
  heldBack = { sales: held, since: Date.now() }
  // On a busy till as many new ones may have joined the queue as the cloud confirmed.
  const confirmed = (summary?.accepted ?? 0) + (summary?.stockMovementsAccepted ?? 0)
  // With five sales before, three confirmed and three new ones, the queue still holds five, yet
  // the three confirmations count as progress.
  const progress =
    confirmed > 0 ||
    after.sales < before.sales ||
    after.returns < before.returns ||
    after.stockMovements < before.stockMovements
  // Two sales before and two after, one of them blocked, leaves one that should have moved, and
  // the round fails. With both blocked there is nothing left to wait for and it passes.
  if (anyOf(before) && !progress && anyOf({ ...after, sales: after.sales - held }))
    throw new Failure(
      'BACKGROUND_OUTBOX_PENDING',
      'O Cloud ainda não confirmou a fila local; os dados foram preservados e serão reenviados com recuo automático.',
      { retryAfterMs: 3000 },
    )

  // Cleared only after the check above, so a push that fails keeps what was put off for the next
  // round.
  deferred = new Set()
  for (const reason of reasonsForFullSnapshot(reasons)) requestBackgroundSync(reason, { delayMs: changedMs })
  const changed = why.requestedPush || progress || upload?.changed === true || catalogWork(summary) > 0
  // The answer itself holds what the page has no business with: the company's people and its fiscal set-up.
  return { full: { ok: pushed.ok, summary }, catalog: upload?.catalog, changed }
}

function catalogWork(summary: PushSummary): number {
  // The summary or its catalog part may be absent, and each missing count then adds zero.
  const { before, after } = summary?.catalog ?? {}
  return [before?.pushed, before?.applied, after?.applied].reduce<number>((sum, count) => sum + (count ?? 0), 0)
}

/** Nothing is to be sent: a look at what the others did. */
async function calmRound(at: number) {
  const context = tenantRequestContext()
  // The Host sends a waiting catalog even if no reason named it. The pull further down is left out
  // in such a round.
  const upload = deviceRoleState().isHost && catalogWaitsForUpload() ? await pushHostCatalog() : undefined
  const master = isDue('master', at) ? await pullHostMasterChangesInBackground() : undefined
  assertTenantRequestContext(context)
  // A till that sells nothing hears of the others' vouchers and containers, too.
  if (isDue('returns', at)) await exchangeReturns(historySyncEnabled(), context)
  assertTenantRequestContext(context)
  const catalog = upload ? undefined : await pullCatalogCalmly(at)
  assertTenantRequestContext(context)
  // The copy is looked for first, so that the five minutes start only when there is one to finish.
  // A failed attempt is tried again after that time.
  if (hasNewHostCopy() && isDue('hostCopy', at)) await finishHostCopy()
  return {
    catalog: upload?.catalog ?? catalog?.result,
    master: master && { ok: master.ok, changed: master.changed },
    changed: upload?.changed === true || (master?.changed ?? 0) > 0 || catalog?.changed === true,
  }
}

async function pullCatalogCalmly(at: number) {
  const context = tenantRequestContext()
  let pulled: CatalogPull | undefined
  try {
    pulled = await pullCatalog(at)
  } catch (error) {
    assertTenantRequestContext(context)
    // A cloud that lacks this route is no failure of the round: it is noted in the settings and
    // reported as skipped. Any other error ends the round.
    if (!missingRoute(error)) throw error
    setSetting('catalog_sync_supported', '0')
    return { changed: false, result: { ok: false, skipped: true, reason: 'cloud_update_required' } }
  }
  // Only leaves a mark in the settings; no photo is fetched at this point, and the pull's result
  // does not wait for one.
  if (pulled?.imageChangesSeen) setSetting('background_catalog_image_repair_pending', '1')
  const changed = !!pulled && pulled.applied + pulled.removedLocalExtras > 0
  if (changed) tellCatalog('background-catalog-pull', pulled!)
  return { changed, result: pulled }
}
