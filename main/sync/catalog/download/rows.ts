import { asConflict } from '../../../catalog/codes/identity'
import { productByCatalogKey } from '../../../catalog/product-rows'
import { Failure, failureCode, messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../../frame/tenant-context'
import { inTurns } from '../../../frame/turns'
import { clearProductPages } from '../../../sale/pos/page-cache'
import { refreshLowStockAlertsForProducts } from '../../../stock/alerts/refresh'
import { awaitsFirstHostCopy } from '../../cycle/first-copy'
import type { SentPhoto } from '../photos/confirmed-upload'
import { reconcileSharedCatalogRecipeIdentities } from '../recipes'
import { endWaiting, letWait, waitingProducts } from './conflicts'
import { linkContainers } from './containers'
import { giversTo, type MovedCodes, movedCodes, setCodesAside } from './moved-codes'
import { type Applied, type ApplyOptions, applySharedCatalogRow } from './product/apply'
import { isSuperseded } from './product/local-change'
import { Turn } from './product/turn'
import { makeWayFor } from './product/unique-columns'
import { type Entry, queueOf } from './queue'
import { type CatalogRow, rowRevision } from './row'

export type RowsOptions = Omit<ApplyOptions, 'upload'>

export type AppliedRows = {
  /** Products that are others now. What was here already counts as nothing. */
  applied: number
  preserved: number
  stockOnlyApplied: number
  maxRevision: number
  /** Products that wait for a code, and what to tell of them. */
  conflicts: number
  warning: string
}

/**
 * How many products are stored at once: between two turns somebody sells. Nobody does before a new till has its first
 * whole copy, and every transaction less spares it a good part of its writing.
 */
const turn = { most: 8, ms: 8 }
const firstCopyTurn = { most: 200, ms: 50 }

/**
 * Stores what the cloud says of products: a page of the catalog, or its answer to what was sent. A product whose code
 * somebody else has waits, and the others go on.
 */
export async function applySharedCatalogRows(
  rows: readonly CatalogRow[],
  uploads: ReadonlyMap<string, SentPhoto> = new Map(),
  options: RowsOptions = {},
): Promise<AppliedRows> {
  const { db } = state
  const context = tenantRequestContext()
  const assertCurrent = () => {
    if (!state.databaseOpen || state.db !== db || tenantContextChanged(context))
      throw new Failure('TENANT_TRANSITION', 'Empresa alterada; sincronização anterior interrompida.')
  }
  return inTurns(new Batch(uploads, options, assertCurrent).run(rows))
}

class Batch {
  readonly #turn = new Turn()
  #moved: MovedCodes = new Map()
  #results: Applied[] = []
  #done: Entry[] = []
  readonly #superseded = new Set<Entry>()

  constructor(
    private readonly uploads: ReadonlyMap<string, SentPhoto>,
    private readonly options: RowsOptions,
    private readonly assertCurrent: () => void,
  ) {}

  *run(rows: readonly CatalogRow[]): Generator<void, AppliedRows> {
    this.assertCurrent()
    const queue = queueOf(rows)
    this.#moved = yield* movedCodes(queue)
    for (let next = 0; next < queue.length; ) {
      yield
      this.assertCurrent()
      next = this.#storeSome(queue, next)
    }
    yield
    this.assertCurrent()
    const ids = this.#results.flatMap(({ applied, id }) => (applied && id ? [id] : []))
    if (ids.length) reconcileSharedCatalogRecipeIdentities()
    const linked = linkContainers()
    for (let at = 0; at < ids.length; at += 100) {
      yield
      this.assertCurrent()
      refreshLowStockAlertsForProducts(ids.slice(at, at + 100))
    }
    if (ids.length || linked) clearProductPages()
    return {
      applied: ids.length,
      preserved: this.#results.filter(result => result.localChangePreserved).length,
      stockOnlyApplied: this.#results.filter(result => result.remoteStockApplied).length,
      maxRevision: Math.max(0, ...rows.map(rowRevision)),
      ...tellOfConflicts(),
    }
  }

  /** A turn is one transaction: a kill loses whole products only. Answers where the next one begins. */
  #storeSome(queue: readonly Entry[], first: number): number {
    const { most, ms } = awaitsFirstHostCopy() ? firstCopyTurn : turn
    const end = performance.now() + ms
    let next = first
    let failure: unknown
    this.#turn.begin()
    state.db
      .transaction(() => {
        do {
          try {
            this.#store(queue[next]!)
          } catch (error) {
            failure = error
          }
          next++
        } while (!failure && next < queue.length && next - first < most && performance.now() < end)
      })
      .immediate()
    this.#turn.end()
    if (failure) throw failure
    return next
  }

  #store(entry: Entry): void {
    if (entry.at !== 'waiting') return
    entry.at = 'going'
    try {
      try {
        this.#attempt(entry)
      } catch (error) {
        if (!makeWayFor(entry.key, error)) throw error
        this.#attempt(entry)
      }
    } catch (error) {
      if (failureCode(asConflict(error)) !== 'CATALOG_IDENTITY_CONFLICT') throw error
      letWait(entry.key, entry.row, messageOf(error))
    }
    entry.at = 'done'
    this.#done.push(entry)
  }

  #attempt(entry: Entry): void {
    const before = { done: this.#done.length, results: this.#results.length }
    try {
      state.db.transaction(() => {
        for (const giver of giversTo(entry, this.#moved)) {
          if (giver.at === 'waiting') this.#store(giver)
          // Another one of them may have needed it, and stored it, meanwhile.
          else if (giver.at === 'going') this.#setCodesAside(giver)
        }
        this.#results.push(applySharedCatalogRow(entry.remote, this.#turn, this.#optionsFor(entry)))
        endWaiting(entry.key, entry.remote.revision)
      })()
    } catch (error) {
      // What was stored for its sake was taken back with it.
      for (const other of this.#done.splice(before.done)) other.at = 'waiting'
      this.#results.length = before.results
      this.#turn.forget()
      throw error
    }
  }

  /** A product that was changed on this Host and stays as it is would go without its codes. */
  #setCodesAside(giver: Entry): void {
    const stored = productByCatalogKey(giver.key)
    if (!stored || !isSuperseded(stored, giver.remote, this.#turn, this.#optionsFor(giver))) return
    setCodesAside(giver.remote, stored)
    this.#superseded.add(giver)
  }

  /** A product that waited is no answer to anything any more, and the stock that came with it is still to be taken over. */
  #optionsFor(entry: Entry): ApplyOptions {
    const { preserveExistingBarcodes } = this.options
    const options: ApplyOptions = entry.retry
      ? { authoritativeStock: true, preserveExistingBarcodes }
      : { ...this.options, upload: this.uploads.get(entry.key) }
    // Without its codes it looks changed.
    return this.#superseded.has(entry) ? { ...options, allowLocalPreservation: false } : options
  }
}

function tellOfConflicts(): Pick<AppliedRows, 'conflicts' | 'warning'> {
  const waiting = waitingProducts()
  const warning = waiting.length
    ? `${waiting.length} produto(s) aguardam correção de código duplicado. Os demais estoques e fotos continuam atualizando. ${waiting[0]!.message}`
    : ''
  const before = getSetting('catalog_conflict_warning')
  if (warning && warning !== before) appendRuntimeLog(warning)
  setSetting('catalog_conflict_warning', warning)
  // What is corrected is no error any more; another one stays.
  if (warning || getSetting('catalog_last_error') === before) setSetting('catalog_last_error', warning)
  return { conflicts: waiting.length, warning }
}
