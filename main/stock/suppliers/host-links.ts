/*
 * Keeps this computer's links between suppliers and products in step with the Host's. The received
 * rows are merged into a list held in one setting, each row is matched to a local supplier and
 * product, and the pairs found are written to supplier_products. Rows without a match wait in the
 * list for a later call. The work is a generator that yields between portions, and what the last
 * full run saw is remembered to skip needless ones.
 */
import { documentOf } from '../../../common/documents'
import { type Fields, positive, textOf } from '../../../common/fields'
import { isRecord, storedList } from '../../../common/json'
import { type HostIdMap, hostIdMap, hostIdOf, localIdOf } from '../../computer/host-ids'
import { hasDocument } from '../../customers/schema'
import type { Db } from '../../database/connection'
import { inPieces, type Work } from '../../database/in-pieces'
import { supplierProducts } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { differs, type StoredColumns } from '../../database/stored-columns'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'

export type SupplierLinks = { applied: number; pending: number; total: number }
type Received = { exact?: boolean; removed?: unknown }

/** What was tried last, and which goods there were. Nothing new can come of trying it again. */
let tried = { list: '', goods: '', result: { applied: 0, pending: 0, total: 0 } }

/**
 * Which supplier sells which product, as the Host has it. The list is kept: a product may come over after its supplier's
 * row, and then the link is made without the Host sending it again.
 */
export function* linkSupplierProducts(
  rows: unknown = [],
  { exact = false, removed }: Received = {},
): Work<SupplierLinks> {
  const { db } = state
  const stored = getSetting('host_master_supplier_products')
  const news = Array.isArray(rows) ? rows.filter(isRecord) : []
  const gone = Array.isArray(removed) ? removed.map(textOf) : []
  const goods = goodsHere(db)
  // The remembered stamp starts empty, which goodsHere does not return, so the first call after a
  // start does the full work.
  if (!exact && !news.length && !gone.length && tried.list === stored && tried.goods === goods) return tried.result

  const ids = hostIdMap()
  // An exact delivery starts from an empty list and so replaces the stored one; otherwise news is
  // merged into it by Host id.
  const list = new Map((exact ? [] : storedList<Fields>(stored)).map(row => [hostIdOf(row), row]))
  // The link has to end before its row leaves the list, because the row is what leads to the local
  // pair.
  for (const hostId of gone) {
    const link = list.get(hostId)
    const pair = link && pairOf(db, ids, link)
    if (pair) endLink(db, pair)
    list.delete(hostId)
  }
  for (const [index, row] of news.entries()) {
    if (index % pageRows === 0) yield
    if (hostIdOf(row)) list.set(hostIdOf(row), kept(row))
  }
  const text = yield* spelledOut([...list.values()])
  // Saved before any link is made: if the work stops later, the rows are still there for the next
  // call.
  setSetting('host_master_supplier_products', text)
  yield

  const present = new Set<string>()
  yield* inPieces(db, [...list.values()], row => {
    const pair = pairOf(db, ids, row)
    if (!pair) return
    present.add(`${pair.supplier_id}:${pair.product_id}`)
    storeLink(db, pair, row)
  })
  // An exact list is complete, so an active link that it did not confirm is ended.
  if (exact) {
    const links = statement<Pair>(db, 'SELECT supplier_id, product_id FROM supplier_products WHERE active <> 0').all()
    const ended = links.filter(({ supplier_id, product_id }) => !present.has(`${supplier_id}:${product_id}`))
    yield* inPieces(db, ended, pair => endLink(db, pair))
  }
  // Two rows that lead to the same pair count once as applied: 10 rows on 7 pairs give 3 pending.
  const result = { applied: present.size, pending: list.size - present.size, total: list.size }
  // The goods are read again because new links change the count in the stamp; the earlier one
  // would not match next time.
  tried = { list: text, goods: goodsHere(db), result }
  return result
}

const pageRows = 500

/** As JSON, a few at a time. */
function* spelledOut(rows: readonly Fields[]): Work<string> {
  const texts: string[] = []
  for (let from = 0; from < rows.length; from += pageRows) {
    // Cuts the brackets off each portion, so that the portions joined by commas form one array
    // again.
    texts.push(JSON.stringify(rows.slice(from, from + pageRows)).slice(1, -1))
    yield
  }
  return `[${texts}]`
}

type Pair = { supplier_id: number; product_id: number }

/** Thousands of them lie in one setting: only what is read of a row stays. */
const columns = [
  'sourceMasterId',
  'sourceSupplierId',
  'supplierName',
  'supplierDocument',
  'catalogKey',
  'productBarcode',
  'productSku',
  'productName',
  'supplier_code',
  'unit_cost',
  'min_order_quantity',
  'last_purchase_at',
  'note',
  'active',
  'created_at',
  'updated_at',
]
/**
 * Empty values are dropped, but 0 and false stay, since an active of 0 must survive.
 */
const kept = (row: Fields): Fields =>
  Object.fromEntries(
    [...columns.map(column => [column, row[column]]), ['sourceMasterId', hostIdOf(row)]].filter(
      ([, value]) => value !== undefined && value !== null && value !== '',
    ),
  )

const goodsHere = (db: Db): string =>
  statement<{ stamp: string }>(
    db,
    `SELECT concat_ws(':', (SELECT MAX(id) FROM products), (SELECT MAX(id) FROM suppliers),
       (SELECT COUNT(*) FROM supplier_products)) AS stamp`,
  ).get()!.stamp

/**
 * The product is looked up once a supplier is found; without both, the row stays pending.
 */
function pairOf(db: Db, ids: HostIdMap, row: Fields): Pair | undefined {
  const supplier_id = localIdOf(ids, 'suppliers', row.sourceSupplierId) ?? supplierLike(db, row)
  const product_id = supplier_id && productLike(db, row)
  return supplier_id && product_id ? { supplier_id, product_id } : undefined
}

const idFound = (db: Db, sql: string, value: string): number | undefined =>
  value ? statement<{ id: number }>(db, `${sql} ORDER BY id LIMIT 1`).get(value)?.id : undefined

const supplierWith = (db: Db, document: string): number | undefined =>
  statement<{ id: number }>(
    db,
    `SELECT id FROM suppliers WHERE @document <> '' AND ${hasDocument} ORDER BY id LIMIT 1`,
  ).get({ document })?.id

const supplierLike = (db: Db, { supplierDocument, supplierName }: Fields) =>
  supplierWith(db, documentOf(supplierDocument)) ??
  idFound(db, 'SELECT id FROM suppliers WHERE name = ? COLLATE NOCASE', textOf(supplierName))

/**
 * Goes from the surest mark to the weakest: key, barcode, SKU, then name. A key that is not 64 hex
 * digits is passed over, and the lowest id wins among equals.
 */
function productLike(db: Db, { catalogKey, productBarcode, productSku, productName }: Fields): number | undefined {
  const key = textOf(catalogKey).toLowerCase()
  return (
    idFound(
      db,
      "SELECT id FROM products WHERE cloud_sync_key = ? AND COALESCE(cloud_sync_key, '') <> ''",
      /^[0-9a-f]{64}$/.test(key) ? key : '',
    ) ??
    idFound(db, 'SELECT id FROM products WHERE barcode = ?', textOf(productBarcode)) ??
    idFound(
      db,
      "SELECT id FROM products WHERE sku = ? COLLATE NOCASE AND trim(COALESCE(sku, '')) <> ''",
      textOf(productSku),
    ) ??
    idFound(db, 'SELECT id FROM products WHERE lower(trim(name)) = lower(?)', textOf(productName))
  )
}

/**
 * A missing active counts as active. A minimum quantity of 0 becomes 1, and 0.0001 is raised to
 * 0.001. A stored link that already agrees is not written, so its updated_at stays.
 */
function storeLink(db: Db, pair: Pair, row: Fields): void {
  const wanted = {
    supplier_code: textOf(row.supplier_code),
    unit_cost: positive(row.unit_cost),
    min_order_quantity: Math.max(0.001, positive(row.min_order_quantity) || 1),
    last_purchase_at: textOf(row.last_purchase_at) || null,
    note: textOf(row.note),
    active: row.active === 0 || row.active === false ? 0 : 1,
  }
  const stored = statement<StoredColumns & { id: number }>(
    db,
    'SELECT * FROM supplier_products WHERE supplier_id = ? AND product_id = ?',
  ).get(pair.supplier_id, pair.product_id)
  const updated_at = textOf(row.updated_at) || now()
  if (!stored)
    insertRow(db, supplierProducts, { ...pair, ...wanted, created_at: textOf(row.created_at) || now(), updated_at })
  else if (differs(stored, wanted)) updateRow(db, supplierProducts, stored.id, { ...wanted, updated_at })
}

/**
 * A link that has ended already is left alone and keeps the time of its ending.
 */
const endLink = (db: Db, { supplier_id, product_id }: Pair) =>
  statement(
    db,
    'UPDATE supplier_products SET active = 0, updated_at = ? WHERE supplier_id = ? AND product_id = ? AND active <> 0',
  ).run(now(), supplier_id, product_id)
