/*
 * Refreshes names and photos of the catalog by barcode in three steps: read the rows, look them up
 * one by one, write what was chosen. One job in memory ties the steps together by its token and
 * holds the rows, the position and the previews. It is valid only for the database and company it
 * began with, and each step checks that, again after waiting. Writing compares each row with its
 * state at the time of reading and skips what has changed.
 */
import { randomUUID } from 'node:crypto'
import { validBarcode } from '../../../common/catalog/gtin'
import { idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { afterCatalogChange } from '../after-change'
import { findProductNameConflict } from '../conflicts'
import { type BarcodeLookup, type FoundPhoto, lookupBarcodeProduct } from './lookup'
import { addAttribution, currentEntry, type Entry, type EntryValues, storeFound } from './store-found'

type Row = Entry & EntryValues & { key: string; attributes_json: string }

export type RefreshPreview = {
  key: string
  id: number
  name: string
  barcode: string
  image_path: string
  titles: { name: string; source: string }[]
  photos: FoundPhoto[]
  found: boolean
  message: string
  sources: BarcodeLookup['sources']
  attribution: string
}

/**
 * index is the next row to look up, and equals the number done. results holds the previews not yet
 * applied, by row key. busy is set while rows are read or a lookup runs, and keeps the other steps
 * out.
 */
type Job = {
  token: string
  db: Db
  identity: string
  rows: Row[]
  index: number
  results: Map<string, { row: Row; preview: RefreshPreview }>
  busy: boolean
}

/** One at a time: a new start replaces the former. */
let job: Job | null = null

const identity = () => JSON.stringify(tenantRequestContext())

/**
 * Compares the object, not just the token: a later start or a close makes the older job invalid
 * even while it is still reading or waiting.
 */
const stillValid = (one: Job) => one === job && state.databaseOpen && state.db === one.db && identity() === one.identity

const expired = 'A prévia expirou ou a empresa mudou. Consulte novamente.'

function currentJob(token: string): Job {
  if (!job || job.token !== token || !stillValid(job)) throw new Error(expired)
  return job
}

/** Begins to look names and photos up by barcode: for chosen products, or for the whole catalog. */
export async function startCatalogRefresh({ ids = [] }: { ids?: number[] } = {}) {
  const token = randomUUID()
  // Busy from the start, because the rows are read over several turns and a lookup in between
  // would see a partial list.
  const started: Job = { token, db: state.db, identity: identity(), rows: [], index: 0, results: new Map(), busy: true }
  job = started
  const ignored = await inTurns(readRows(started, ids))
  started.busy = false
  return { token, total: started.rows.length, ignored }
}

const atOnce = 500
/**
 * The prefixes p: and v: keep product 7 and variant 7 apart in one list. Paging goes by id and not
 * by offset, so rows deleted between two pages shift nothing.
 */
const productRows = `SELECT 'p:' || id AS key, 'product' AS kind, id, id AS productId, name,
    TRIM(COALESCE(barcode, '')) AS barcode, TRIM(COALESCE(image_path, '')) AS image_path, '' AS attributes_json
  FROM products WHERE COALESCE(deleted_at, '') = '' AND COALESCE(product_type, '') <> 'service' AND id > ?
  ORDER BY id LIMIT ${atOnce}`
const variantRows = `SELECT 'v:' || v.id AS key, 'variant' AS kind, v.id, p.id AS productId, v.name,
    TRIM(COALESCE(v.barcode, '')) AS barcode, TRIM(COALESCE(v.image_path, '')) AS image_path, v.attributes_json
  FROM product_variants v JOIN products p ON p.id = v.product_id WHERE COALESCE(p.deleted_at, '') = '' AND v.id > ?
  ORDER BY v.id LIMIT ${atOnce}`

/** A few rows at a time, so that the till goes on selling. Counts those that no catalog can know by their code. */
function* readRows(started: Job, ids: readonly number[]): Generator<void, number> {
  const chosen = new Set(ids.map(idOf))
  let ignored = 0
  for (const sql of [productRows, variantRows])
    for (let last = 0, full = true; full; ) {
      // Checked before each page, as the company or the job may have changed during the pause
      // after the last one.
      if (!stillValid(started)) throw new Error(expired)
      const some = statement<Row>(started.db, sql).all(last)
      for (const row of some) {
        // An empty list of ids means the whole catalog. For variants the parent's id is compared,
        // so choosing a product brings its variants along.
        if (ids.length && !chosen.has(row.productId)) continue
        if (validBarcode(row.barcode)) started.rows.push(row)
        else ignored++
      }
      last = some.at(-1)?.id ?? 0
      // A full page may have a successor: 1200 products are read as 500, 500 and 200, while
      // exactly 500 cost one more, empty read.
      full = some.length === atOnce
      yield
    }
  // Products come before variants. The keys are compared as text, so p:10 stands before p:2.
  started.rows.sort((one, other) => (one.key < other.key ? -1 : 1))
  return ignored
}

/** Looks one row up. The page asks again and again, so it can pause after any of them. */
export async function nextCatalogRefresh({ token }: { token: string }) {
  const current = currentJob(token)
  if (current.busy) throw new Error('Uma consulta já está em andamento.')
  const { rows } = current
  const row = rows[current.index]
  // Asking again after the end changes nothing; an empty job is done at once with 0 of 0.
  if (!row) return { done: true, completed: current.index, total: rows.length }
  current.busy = true
  try {
    let answer: Partial<BarcodeLookup>
    try {
      answer = await lookupBarcodeProduct(row)
    } catch (error) {
      // A failed lookup becomes a preview with a message and found false. The row counts as done,
      // so one bad answer does not hold up the rest.
      answer = { message: messageOf(error) }
    }
    // Thrown before the preview is stored and the index moves on.
    if (!stillValid(current)) throw new Error('Empresa alterada; consulta interrompida.')
    const preview = previewOf(row, answer)
    current.results.set(row.key, { row, preview })
    current.index++
    return { row: preview, completed: current.index, total: rows.length, done: current.index === rows.length }
  } finally {
    current.busy = false
  }
}

function previewOf(row: Row, answer: Partial<BarcodeLookup>): RefreshPreview {
  const { key, id, name, barcode, image_path } = row
  const { existing, found = false, message = '', product, titles = [], photos = [], sources = [] } = answer
  // The base knows the article, not which variant the shop means: “Chá Verde” for a variant with
  // size M and colour Verde is offered as “Chá Verde • M / Verde”.
  const suffix = row.kind === 'variant' ? ` • ${variantLabel(row)}` : ''
  return {
    key,
    id,
    name,
    barcode,
    image_path,
    titles: titles.map(title => ({ ...title, name: title.name + suffix })),
    photos,
    found,
    message: existing ? `Código também cadastrado em ${existing.name}. Corrija a duplicidade.` : message,
    sources,
    attribution: product?.attribution ?? '',
  }
}

function variantLabel({ name, attributes_json }: Row): string {
  const attributes = storedRecord(attributes_json)
  const label = [attributes.size || attributes.Tamanho, attributes.color || attributes.Cor].map(textOf).filter(Boolean)
  // Without a size or colour the variant's own name serves as its label.
  return label.join(' / ') || name
}

/** Indexes into the preview's lists; -1 keeps what the product has. */
export type RefreshChoice = { key: string; title: number; photo: number }
type Change = { key: string; barcode: string; before: Names; after: Names; attribution: string }
type Names = Pick<EntryValues, 'name' | 'image_path'>

/** Writes the chosen names and photos, all or none. Each preview serves once, so a later edit is never overwritten. */
export function applyCatalogRefresh({ token, choices = [] }: { token: string; choices?: RefreshChoice[] }) {
  const { busy, db, results } = currentJob(token)
  if (busy) throw new Error('Pause a consulta antes de aplicar.')
  const byKey = new Map<string, RefreshChoice>()
  // If a key is sent twice, its first choice counts.
  for (const choice of choices) if (!byKey.has(choice.key)) byKey.set(choice.key, choice)
  const skipped: { key: string; reason: string }[] = []
  const changes: Change[] = []
  const productIds = new Set<number>()

  db.transaction(() => {
    const stamp = now()
    for (const [key, choice] of byKey) {
      const result = results.get(key)
      // Covers unknown keys, rows not looked up yet, previews already used and lookups without a
      // record.
      if (!result?.preview.found) {
        skipped.push({ key, reason: 'Sem resultado confirmado.' })
        continue
      }
      const { row, preview } = result
      const entry = currentEntry(db, row)
      if (!entry || entry.barcode !== row.barcode || entry.name !== row.name || entry.image_path !== row.image_path) {
        skipped.push({ key, reason: 'Produto alterado desde a consulta. Consulte novamente.' })
        continue
      }
      const before = { name: entry.name, image_path: entry.image_path }
      // An index of -1, or one beyond the list, gives undefined and so leaves the name as it is;
      // the photo below works the same way.
      const name = preview.titles[choice.title]?.name ?? before.name
      // The base may call all flavours alike; their own names tell them apart.
      const namesake = row.kind === 'product' && name !== before.name && findProductNameConflict(name, row.id)
      if (namesake) skipped.push({ key, reason: `O nome “${name}” já é de outro produto. O nome atual foi mantido.` })
      const after = {
        name: namesake ? before.name : name,
        image_path: preview.photos[choice.photo]?.image_path ?? before.image_path,
      }
      // Nothing to write, so the row is neither counted as updated nor audited. A refused name can
      // still go on with a new photo.
      if (after.name === before.name && after.image_path === before.image_path) continue
      storeFound(db, row, entry, after, stamp)
      if (row.kind === 'product') addAttribution(db, row.productId, preview.attribution)
      productIds.add(row.productId)
      changes.push({ key, barcode: row.barcode, before, after, attribution: preview.attribution })
    }
    // Within the transaction, so an audit that throws undoes the changes as well.
    if (changes.length) audit(null, 'products.barcode_catalog_refresh', changes)
  }).immediate()

  // After the commit: if the transaction throws, the previews remain and the same choices can be
  // sent again.
  for (const key of byKey.keys()) results.delete(key)
  if (changes.length)
    afterCatalogChange({
      ids: [...productIds],
      reason: 'dos nomes e fotos atualizados por código de barras',
      source: 'products-barcode-refresh',
    })
  return {
    ok: true as const,
    updated: changes.length,
    updatedPhotos: changes.filter(({ before, after }) => before.image_path !== after.image_path).length,
    updatedNames: changes.filter(({ before, after }) => before.name !== after.name).length,
    skipped,
  }
}

export function closeCatalogRefresh({ token }: { token: string }) {
  // A token of an older job leaves the present one alone. A lookup still under way finds its job
  // gone and is dropped.
  if (job?.token === token) job = null
  return { ok: true as const }
}
