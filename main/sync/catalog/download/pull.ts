/*
 * Fetches the company's catalog changes page by page and stores them in the open database. Pulls
 * on the same database run one after another; each one decides where to begin, reads until the
 * cloud has no more, and only then settles its flags and counts. The place reached is kept in the
 * setting catalog_cloud_revision, which moves after each stored page. Database and company are
 * fixed when a pull is asked for and checked again around its waits, so a late answer doesn't end
 * up with another company.
 */
import { stockRebase } from '../../../changes/stock-rebase'
import { deviceRoleState } from '../../../computer/role'
import type { Db } from '../../../database/connection'
import { WriteAheadLog } from '../../../database/write-ahead-log'
import { deviceFingerprint, getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { type TenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../../frame/tenant-context'
import { inTurns, withCheck } from '../../../frame/turns'
import { serverRequest } from '../../../server/request'
import { awaitsFirstHostCopy } from '../../cycle/first-copy'
import { emitPinLoginSyncState } from '../../cycle/login-state'
import { rememberUnsentSales } from '../../push/sales/unsent'
import { noteStockRead } from '../../push/stock/read-again'
import { sharedCatalogLocalStats } from '../upload/stats'
import { beginHostCopy, noteSeen, retireExtras, sawWholeCatalog } from './host-copy'
import { bringsPhotos, type CatalogPage, readPage } from './page'
import { neutralizeTerminalLegacyProductUniqueIdentifiers } from './product/unique-columns'
import { type AppliedRows, applySharedCatalogRows, type RowsOptions } from './rows'

export type PullOptions = {
  /** From the beginning; on a terminal, what the Host no longer has goes. */
  forceFull?: boolean
  /** The cloud's stock replaces the one here, newer or not. */
  authoritativeStock?: boolean
}

export type CatalogPull = {
  ok: true
  applied: number
  preserved: number
  stockOnlyApplied: number
  pages: number
  /**
   * True in every result: a pull that doesn't reach the last page throws instead.
   */
  complete: boolean
  /**
   * Can be above 0 only after a full reading on a terminal.
   */
  removedLocalExtras: number
  currentRevision: number
  totalCount: number
  activeCount: number
  catalogSignature: string
  imageChangesSeen: boolean
}

/**
 * That is 100,000 products on a terminal and 200,000 elsewhere. Beyond it the pull throws, but the
 * place is noted, so the next ordinary pull goes on from there.
 */
const mostPages = 200

/** The last pull of each company's file. The next one begins where it ended. */
const tails = new WeakMap<Db, Promise<unknown>>()

const isCurrent = (db: Db, context: TenantRequestContext) =>
  state.databaseOpen && state.db === db && !tenantContextChanged(context)

/** Fetches what changed in the company's catalog and stores it here. One pull at a time, each with its own options. */
export async function pullSharedCatalogChanges(options: PullOptions = {}): Promise<CatalogPull> {
  // Taken before the wait, so that a pull in the line belongs to the company that was open when it
  // was asked for.
  const { db } = state
  const context = tenantRequestContext()
  const before = tails.get(db) ?? Promise.resolve()
  // A failed pull must not fail the next one in the line, so its error is swallowed here; its own
  // caller still gets it.
  const pull = before
    .catch(() => {})
    .then(() => {
      if (!isCurrent(db, context)) throw new Error('Empresa alterada; sincronização anterior interrompida.')
      return pullNow(options, db, context)
    })
  // Nothing is awaited before this line, so two calls made right after each other line up instead
  // of both starting.
  tails.set(db, pull)
  return pull
}

/**
 * A missing or unreadable setting gives 0, which means reading from the beginning.
 */
const cursor = () => Math.max(0, Number(getSetting('catalog_cloud_revision')) || 0)

async function pullNow(options: PullOptions, db: Db, context: TenantRequestContext): Promise<CatalogPull> {
  const assertCurrent = () => {
    if (!isCurrent(db, context)) throw new Error('Empresa alterada; resposta do catálogo anterior descartada.')
  }
  const rebase = stockRebase.start()
  const terminal = deviceRoleState().role === 'terminal'
  // A whole reading that is due is done by whoever reads first: nobody waits at a new till while it is done twice.
  const forceFull = options.forceFull === true || (terminal && getSetting('catalog_force_reconcile') === '1')
  const hostCopy = forceFull && terminal
  // A pending rebase may reach further back than the cursor: with the cursor at 900 and a rebase
  // from 700 reading begins at 700, without one at 900.
  const since = forceFull ? 0 : Math.max(0, Math.min(cursor(), rebase?.from ?? Number.POSITIVE_INFINITY))
  noteStockRead(since)
  await inTurns(rememberUnsentSales())
  assertCurrent()
  // Reset before the first request: if that one fails, the next ordinary pull still reads
  // everything instead of going on from the old place.
  if (forceFull) setSetting('catalog_cloud_revision', 0)
  if (hostCopy) {
    // Both have to come before the first page: old unique columns could refuse its products, and
    // noteSeen adds to the copy that is begun here.
    neutralizeTerminalLegacyProductUniqueIdentifiers()
    beginHostCopy()
  }

  const rowsOptions = {
    authoritativeStock: options.authoritativeStock === true || rebase !== null,
    // On a till the Host's products have the codes that the Host says, or none.
    preserveExistingBarcodes: forceFull && !terminal,
  }
  const read = await readPages(since, hostCopy, rowsOptions, assertCurrent)
  const { last, stored } = read
  let removedLocalExtras = 0
  // Products are removed only after the whole catalog was seen, since a short answer would
  // otherwise make everything it left out look like an extra.
  if (hostCopy && sawWholeCatalog(last)) {
    removedLocalExtras = await inTurns(withCheck(retireExtras(), assertCurrent))
    // The extras took their codes with them, so the empty call gives products that waited for one
    // another turn. Its counts go into the sums below.
    if (removedLocalExtras) stored.push(await applySharedCatalogRows([], undefined, rowsOptions))
    assertCurrent()
    tellGate(last, true)
  }
  const currentRevision = Math.max(read.since, last.currentRevision)
  setSetting('catalog_cloud_revision', currentRevision)
  // Cleared only after everything is stored. Any earlier failure leaves the request in place, and
  // the next pull on a terminal reads from the beginning again.
  if (forceFull) setSetting('catalog_force_reconcile', '0')
  stockRebase.complete(rebase)
  if (last.signature) setSetting('catalog_remote_signature', last.signature)
  // Null means that the cloud gave no count and keeps the former one; 0 is a count and is stored.
  if (last.activeCount !== null) setSetting('catalog_remote_active_count', last.activeCount)
  if (last.totalCount !== null) setSetting('catalog_remote_total_count', last.totalCount)
  if (read.imageChangesSeen && terminal) setSetting('background_catalog_image_repair_pending', '1')
  const sum = (name: 'applied' | 'preserved' | 'stockOnlyApplied') => stored.reduce((all, rows) => all + rows[name], 0)
  return {
    ok: true,
    applied: sum('applied'),
    preserved: sum('preserved'),
    stockOnlyApplied: sum('stockOnlyApplied'),
    pages: read.pages,
    complete: true,
    removedLocalExtras,
    currentRevision,
    totalCount: last.totalCount ?? 0,
    activeCount: last.activeCount ?? 0,
    catalogSignature: last.signature,
    imageChangesSeen: read.imageChangesSeen,
  }
}

/** Each page is stored before the next one is asked for, and the place reached is noted: a cut line costs one page. */
async function readPages(since: number, hostCopy: boolean, options: RowsOptions, assertCurrent: () => void) {
  const stored: AppliedRows[] = []
  let imageChangesSeen = false
  let log: WriteAheadLog | null = null
  let moved: Promise<void> | undefined
  try {
    for (let pages = 1; pages <= mostPages; pages++) {
      const page = readPage(await fetchPage(since), since)
      // The move started after the previous page has to be finished before this page is written.
      await moved
      assertCurrent()
      imageChangesSeen ||= bringsPhotos(page)
      if (hostCopy) noteSeen(page)
      // Only a reading of more than one page gets a log of its own.
      if (page.hasMore) log ??= new WriteAheadLog(state.db)
      const rows = await applySharedCatalogRows(page.rows, undefined, options)
      assertCurrent()
      stored.push(rows)
      // Without a next place from the cloud, the highest revision of the rows counts. The maximum
      // keeps the cursor from going back.
      since = Math.max(since, page.nextSince || rows.maxRevision)
      // Noted only after the rows are stored: a break in between repeats a page but doesn't skip
      // one.
      setSetting('catalog_cloud_revision', since)
      tellGate(page)
      if (!page.hasMore) return { since, last: page, stored, pages, imageChangesSeen }
      // Beside the next request.
      moved = log?.move()
    }
  } finally {
    await log?.end()
  }
  throw new Error(
    'O catálogo é maior que o limite seguro desta sincronização. A continuação será feita sem perder a posição atual.',
  )
}

function fetchPage(since: number) {
  const limit = deviceRoleState().role === 'terminal' ? 500 : 1000
  const computer = encodeURIComponent(deviceFingerprint())
  return serverRequest(`/api/sync/catalog/pull?fingerprint=${computer}&since=${since}&limit=${limit}`, {
    timeout: 60_000,
    retries: 1,
    cacheTtl: 0,
  })
}

/** Whoever waits at a new till's PIN screen sees the products arrive. */
function tellGate({ activeCount, totalCount }: CatalogPage, received = false): void {
  if (!awaitsFirstHostCopy()) return
  const here = sharedCatalogLocalStats().cloudBoundActive
  const expected = activeCount || totalCount || Number(getSetting('host_master_expected_product_count')) || 0
  // Products that were here before can exceed the expected number, so the count is capped while
  // pages arrive: 600 of 500 shows as 500. At the end the real number is told.
  const current = expected && !received ? Math.min(expected, here) : here
  const total = expected || current
  // 500 of 1200 gives 42 percent. With no expected number it stays at 0 until the catalog is
  // received.
  emitPinLoginSyncState({
    status: 'syncing',
    message: received
      ? `Catalogo do Host recebido: ${current} de ${total}.`
      : `Baixando produtos do Host: ${current} de ${total}...`,
    progress: {
      stage: 'products_download',
      current,
      total,
      percent: expected ? Math.min(100, Math.round((current / expected) * 100)) : received ? 100 : 0,
    },
  })
}
