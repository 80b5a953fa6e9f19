/*
 * Gives photos to products and variants that were imported without one, asking the barcode lookup
 * about each in turn. The database handle and the company are noted before the first wait and
 * compared again after each lookup, before anything is written. One result object collects the
 * counters while the search runs, and progress reports get copies of it. Products that received a
 * photo are announced together at the end, even when the search broke off, provided the same
 * company is still open.
 */
import { existsSync } from 'node:fs'
import { setImmediate as breath } from 'node:timers/promises'
import { validBarcode } from '../../../common/catalog/gtin'
import { idOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { afterCatalogChange } from '../after-change'
import { lookupBarcodeProduct } from './lookup'
import { addAttribution, currentEntry, type Entry, type EntryValues, storeFound } from './store-found'

/**
 * total is fixed before the search and counts only entries with a valid barcode and no photo;
 * checked can end below it when the search stops early.
 */
export type PhotoEnrichmentResult = {
  checked: number
  updated: number
  notFound: number
  skipped: number
  total: number
  /** The first photos found, to be shown. */
  examples: { id: number; name: string; image_path: string }[]
  warning: string
}

type Candidate = Entry & Pick<EntryValues, 'name' | 'barcode'>

const mostExamples = 12
const mostFailures = 3
const cancelled = 'Busca de fotos cancelada.'
/** Refusals that the next barcode would meet too. */
const endsSearch = /limite|aguarde|liberad|permiss|pin|acesso|empresa alterada/i

/**
 * Looks for the photos that imported products came without. The import stands whatever happens here, and whoever edits
 * a product meanwhile wins. Call it before anything else is waited for after the import: the company that is open then
 * is the one it works for. An aborted `stop` waits for no answer any more.
 */
export async function fillImportedProductPhotos(
  ids: readonly number[],
  onProgress: (soFar: PhotoEnrichmentResult) => void = () => {},
  stop: AbortSignal = new AbortController().signal,
): Promise<PhotoEnrichmentResult> {
  const { db } = state
  const context = tenantRequestContext()
  const isCurrent = () => state.databaseOpen && state.db === db && !tenantContextChanged(context)
  const candidates = withoutPhoto(ids)
  const result: PhotoEnrichmentResult = {
    checked: 0,
    updated: 0,
    notFound: 0,
    skipped: 0,
    total: candidates.length,
    examples: [],
    warning: '',
  }
  // Holds product ids for variants too, so a product that got its own photo and two for its
  // variants is announced once.
  const changed = new Set<number>()
  try {
    await search(candidates, result, changed, { isCurrent, onProgress, stop })
  } finally {
    // A search that is broken off has given photos too.
    if (changed.size && isCurrent())
      afterCatalogChange({
        ids: [...changed],
        reason: 'da importação de produtos',
        source: 'products-import-photos',
        images: true,
      })
  }
  return result
}

type Search = { isCurrent(): boolean; onProgress(soFar: PhotoEnrichmentResult): void; stop: AbortSignal }

async function search(
  candidates: readonly Candidate[],
  result: PhotoEnrichmentResult,
  changed: Set<number>,
  { isCurrent, onProgress, stop }: Search,
): Promise<void> {
  let failures = 0
  // Rejects on abort, which ends the race below at once instead of after a slow answer. A signal
  // that was aborted beforehand fires no event any more; the check at the head of the loop covers
  // that case.
  const stopped = new Promise<never>((_, refuse) => {
    stop.addEventListener('abort', () => refuse(stop.reason), { once: true })
  })
  // With no candidates no race ever listens to this promise, and a later abort would surface as an
  // unhandled rejection.
  stopped.catch(() => {})
  for (const candidate of candidates) {
    if (stop.aborted) {
      result.warning = cancelled
      break
    }
    if (!isCurrent()) {
      result.warning = 'Empresa alterada; busca de fotos interrompida.'
      break
    }
    try {
      const answer = await Promise.race([lookupBarcodeProduct(candidate), stopped])
      failures = 0
      if (!isCurrent()) {
        result.warning = 'Empresa alterada; nenhuma foto foi aplicada na outra empresa.'
        break
      }
      const image = answer.photos.find(photo => photo.image_path)?.image_path || answer.product?.image_path || ''
      result.checked++
      // A code that another product owns comes back with found false and is counted here too, like
      // a record without a photo or a file that is not on the disk.
      if (!answer.found || !image || !existsSync(image)) result.notFound++
      else if (givePhoto(candidate, image, answer.product?.attribution ?? '')) {
        result.updated++
        changed.add(candidate.productId)
        if (result.examples.length < mostExamples)
          result.examples.push({ id: candidate.productId, name: candidate.name, image_path: image })
      } else result.skipped++
    } catch (error) {
      // The lookup also throws when the company changes, so this is asked before a failure is
      // counted.
      if (!isCurrent()) {
        result.warning = 'Empresa alterada; nenhuma foto foi aplicada na outra empresa.'
        break
      }
      if (stop.aborted) {
        result.warning = cancelled
        break
      }
      failures++
      result.checked++
      result.warning = messageOf(error) || 'Consulta de fotos indisponível.'
    }
    // A copy, examples included, because result goes on changing while the receiver may still hold
    // it.
    onProgress({ ...result, examples: [...result.examples] })
    // Failures count in a row, since a success sets them back to 0. The text is tested only after
    // a failure: an older warning may still stand in result.
    if (failures === mostFailures || (failures && endsSearch.test(result.warning))) break
    await breath()
  }
}

function withoutPhoto(ids: readonly number[]): Candidate[] {
  // The ids travel as one JSON text in a single bound parameter, so a large import does not run
  // into SQLite's limit on parameters. Zeros and repeats are dropped first.
  const imported = JSON.stringify([...new Set(ids.map(idOf).filter(Boolean))])
  const among = "IN (SELECT value FROM json_each(?)) AND COALESCE(p.deleted_at, '') = ''"
  const products = statement<Candidate>(
    state.db,
    `SELECT 'product' AS kind, p.id, p.id AS productId, p.name, p.barcode FROM products p
     WHERE p.id ${among} AND COALESCE(p.image_path, '') = '' AND COALESCE(p.product_type, '') <> 'service' ORDER BY p.id`,
  ).all(imported)
  const variants = statement<Candidate>(
    state.db,
    `SELECT 'variant' AS kind, v.id, p.id AS productId, v.name, v.barcode FROM product_variants v
     JOIN products p ON p.id = v.product_id
     WHERE p.id ${among} AND COALESCE(v.image_path, '') = '' AND v.active = 1 ORDER BY v.id`,
  ).all(imported)
  return [...products, ...variants].filter(({ barcode }) => validBarcode(barcode))
}

/** False when the entry was changed by hand since the search began. */
function givePhoto(candidate: Candidate, image: string, attribution: string): boolean {
  const { db } = state
  return db
    .transaction(() => {
      const entry = currentEntry(db, candidate)
      // The entry is read anew inside the write transaction: a photo or another barcode set during
      // the lookup wins.
      if (!entry || entry.image_path || entry.barcode !== validBarcode(candidate.barcode)) return false
      if (candidate.kind === 'variant' && entry.active !== 1) return false
      storeFound(db, candidate, entry, { name: entry.name, image_path: image }, now())
      addAttribution(db, candidate.productId, attribution)
      return true
    })
    .immediate()
}
