import { type Fields, listOf, textOf } from '../../../../common/fields'
import { isRecord, storedList, storedRecord } from '../../../../common/json'
import {
  type HostIdMap,
  hostIdMap,
  hostIdOf,
  keepHostId,
  keptHostId,
  localIdOf,
} from '../../../../main/computer/host-ids'
import type { Db } from '../../../../main/database/connection'
import { inPieces, type Work } from '../../../../main/database/in-pieces'
import type { RowOf, Table } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { differs, type StoredColumns, storedColumns } from '../../../../main/database/stored-columns'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { forgetPets } from '../../../../main/finance/purge/pets'
import { now } from '../../../../main/frame/clock'
import { messageOf } from '../../../../main/frame/failure'
import { push } from '../../../../main/frame/push'
import { appendRuntimeLog } from '../../../../main/frame/runtime-log'
import { getSetting, setSetting } from '../../../../main/frame/settings'
import { state } from '../../../../main/frame/state'
import type { OwnLists } from '../../../../main/sync/people/master/travel'
import { recountCredits } from '../plans/balance'
import { type PetList, petSections, references } from './lists'

type Figures = { applied: number; pending: number; total: number; exact: boolean }
type Waiting = Record<string, Fields[]>

/**
 * How a till takes over the Host's animals, plans and appointments. A record that names another one which isn't here yet is
 * kept, and tried again with each copy: the Host sends it only once.
 */
export const petLists: OwnLists = {
  *takeOver(copy, { exact, removed }) {
    const { db } = state
    // Read before the first transaction, in which nothing of it is remembered.
    const people = hostIdMap()
    const stored = getSetting('host_master_pets_waiting')
    const before = storedRecord<Waiting>(stored)
    const waiting: Waiting = {}
    const sections: Record<string, Figures> = {}
    let changed = yield* forgetWithHost(db, copy.customers, people)
    let movesCredits = false
    for (const list of petSections) {
      const { section } = list
      const sent = copy[section]
      const rows = stillSent(before[section], sent, { exact, removed: removed[section] })
      const left: Fields[] = []
      let applied = 0
      yield* inPieces(db, rows, row => {
        const outcome = takeRow(db, list, row, people)
        if (outcome === 'waits') left.push(row)
        if (outcome === 'written' || outcome === 'known') applied += 1
        if (outcome === 'written') changed += 1
      })
      // Also of rows that are here already: what brought them may have ended before their sum was made.
      if (rows.length && list.movesCredits) movesCredits = true
      if (left.length) waiting[section] = left
      if (Array.isArray(sent)) sections[section] = { applied, pending: left.length, total: rows.length, exact }
      yield
    }
    const text = JSON.stringify(waiting)
    if (text !== (stored || '{}')) setSetting('host_master_pets_waiting', text)
    // What this till has used itself counts, too.
    if (movesCredits) recountCredits()
    if (changed) push('petshop:changed', { source: 'host-master', at: now(), applied: changed })
    const sumOf = (figure: 'applied' | 'pending') => Object.values(sections).reduce((sum, one) => sum + one[figure], 0)
    return { petshop: { applied: sumOf('applied'), pending: sumOf('pending'), sections } }
  },
}

/** Customers whom the Host has cleared away keep their row without a name; animals and papers go here as they did there. */
function* forgetWithHost(db: Db, customers: unknown, people: HostIdMap): Work<number> {
  const hasPets = statement(db, 'SELECT 1 FROM customer_pets WHERE customer_id = ?')
  const ids = listOf(customers)
    .filter(({ active, name }) => !active && textOf(name).startsWith('Cliente removido #'))
    .map(row => localIdOf(people, 'customers', hostIdOf(row)))
    .filter(id => hasPets.get(id))
  yield* inPieces(db, ids, id => forgetPets('customer_id = ?', id))
  return ids.length
}

/** Those that waited and those that came. A whole list holds the former ones anew. */
function stillSent(
  waiting: readonly Fields[] = [],
  sent: unknown,
  { exact, removed }: { exact: boolean; removed: unknown },
): readonly Fields[] {
  if (!Array.isArray(sent)) return waiting
  const news: Fields[] = sent.filter(isRecord)
  if (exact || !waiting.length) return news
  const replaced = new Set([...news.map(hostIdOf), ...(Array.isArray(removed) ? removed.map(textOf) : [])])
  return [...waiting.filter(row => !replaced.has(hostIdOf(row))), ...news]
}

/** Tables that others name by the Host's numbers. */
const isNamed = new Set(Object.values(references).map(({ table }) => table))

/** "dropped" is what belongs to a sale that this till doesn't have. */
type Outcome = 'written' | 'known' | 'waits' | 'dropped'

function takeRow(db: Db, list: PetList, row: Fields, people: HostIdMap): Outcome {
  const { table } = list
  // Without the name by which all computers know it, it would be another one with each copy.
  if ('sync_uuid' in table.columns && !textOf(row.sync_uuid)) return 'waits'
  const current = recordLike(db, table, row)
  const names = namedHere(db, list, row, current, people)
  if (typeof names === 'string') return names
  const values: StoredColumns = { ...storedColumns(table, row), ...names, ...filesHere(table, current) }
  if (list.unique) keepUnique(db, table, list.unique, values, current)
  // It is what the contract's movements sum up to.
  if (current) delete values.credits_used
  try {
    const id = current ? Number(current.id) : insertRow(db, table, values as Partial<RowOf<Table>>)
    if (isNamed.has(table.name)) keepHostId(table.name, hostIdOf(row), id)
    if (current && (isFinishedHere(table, current, values, row) || !differs(current, values))) return 'known'
    if (current) updateRow(db, table, id, values as Partial<RowOf<Table>>)
    return 'written'
  } catch (error) {
    if (!String((error as { code?: unknown }).code).startsWith('SQLITE_CONSTRAINT')) throw error
    // One record that this computer cannot hold must not keep all others away.
    appendRuntimeLog(`Pet Shop ${table.name} ${hostIdOf(row)} do Host não aplicado: ${messageOf(error)}`)
    return 'dropped'
  }
}

/** A record is found by what it is: after a backup was put back, the Host's numbers may mean others. */
function recordLike(db: Db, { name, columns }: Table, row: Fields): StoredColumns | undefined {
  const sign = 'sync_uuid' in columns ? 'sync_uuid' : 'event_code'
  return statement<StoredColumns>(db, `SELECT * FROM ${name} WHERE ${sign} = ?`).get(textOf(row[sign]))
}

/** This till's numbers of everything that a record names. */
function namedHere(
  db: Db,
  { table: { name, columns }, optional }: PetList,
  row: Fields,
  current: StoredColumns | undefined,
  people: HostIdMap,
): StoredColumns | 'waits' | 'dropped' {
  const recordOfHost = (table: string, hostId: string): number | null =>
    table === 'customers' || table === 'users' ? localIdOf(people, table, hostId) : keptHostId(table, hostId)
  const values: StoredColumns = {}
  for (const [column, { table, source, required }] of Object.entries(references)) {
    if (!(column in columns)) continue
    const hostId = (source && textOf(row[source])) || textOf(row[column])
    const id = hostId ? recordOfHost(table, hostId) : null
    if (hostId && !id && required && column !== optional) return 'waits'
    values[column] = id
  }
  if ('product_id' in columns)
    values.product_id = idFound(db, 'products', 'cloud_sync_key', textOf(row.sourceProductCatalogKey).toLowerCase())
  if ('sale_id' in columns) {
    const sale = idFound(db, 'sales', 'sync_uuid', textOf(row.sourceSaleSyncUuid))
    if (!sale && columns.sale_id!.includes('NOT NULL')) return 'dropped'
    // A sale of this till, of which the Host knows nothing, stays with its record.
    values.sale_id = sale ?? current?.sale_id ?? null
    if ('sale_item_id' in columns) {
      const item = statement<number>(db, 'SELECT id FROM sale_items WHERE sale_id = ? ORDER BY id LIMIT 1 OFFSET ?')
        .pluck()
        .get(sale, Number(row.sourceSaleItemIndex) || 0)
      if (!item || textOf(row.sourceSaleItemIndex) === '') return 'dropped'
      values.sale_item_id = item
    }
  }
  if (name === 'petshop_plan_contracts') {
    const pets = storedList(row.pet_ids_json).map(id => recordOfHost('customer_pets', textOf(id)))
    // Without one of its pets the list would let others in: an empty one admits them all.
    if (pets.includes(null)) return 'waits'
    values.pet_ids_json = JSON.stringify(pets)
  }
  return values
}

const idFound = (db: Db, table: string, column: string, value: string): number | null =>
  value
    ? (statement<number>(db, `SELECT id FROM ${table} WHERE ${column} = ? AND COALESCE(${column}, '') <> ''`)
        .pluck()
        .get(value) ?? null)
    : null

/** Files stay on their computer: what this one has of a record is its own. */
const filesHere = ({ columns }: Table, current: StoredColumns | undefined): StoredColumns =>
  Object.fromEntries(
    ['pdf_path', 'file_path', 'photo_path']
      .filter(column => column in columns)
      .map(column => [column, current?.[column] ?? '']),
  )

/** Numbers are made of the time, and two computers may have met in one moment. */
function keepUnique(
  db: Db,
  { name }: Table,
  column: string,
  values: StoredColumns,
  current: StoredColumns | undefined,
): void {
  const other = statement(db, `SELECT 1 FROM ${name} WHERE ${column} = ? AND id <> ?`)
  if (other.get(values[column], current?.id ?? 0)) values[column] = `${values[column]}-H`
}

const reached = ['sent', 'delivered', 'read']

/** What was finished here isn't open again because the Host has not heard of it: a tutor who was told, a bath that was paid. */
function isFinishedHere({ name }: Table, current: StoredColumns, values: StoredColumns, row: Fields): boolean {
  const [here, there] = [String(current.status), String(values.status)]
  if (name === 'petshop_notifications') return reached.includes(here) && !reached.includes(there)
  if (name !== 'petshop_appointments') return false
  const isOwnSale = current.sale_id !== null && !textOf(row.sourceSaleSyncUuid)
  return isOwnSale && here === 'completed' && there !== here
}
