import { type Fields, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import type { Db } from '../database/connection'
import { statement } from '../database/statements'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'

/** Which local record stands for the Host's, by table and by the Host's id. */
export type HostIdMap = { readonly [table: string]: { readonly [hostId: string]: number } }

/** By which number the Host calls a record that it sent. */
export const hostIdOf = (row: Fields): string => textOf(row.sourceMasterId) || textOf(row.id)

const key = 'host_master_local_id_map'
const read = new WeakMap<Db, { bytes: number; map: HostIdMap }>()
const spelled = new WeakMap<Db, Record<string, string>>()

/** Asked for every list of entries, with tens of thousands of records in it: it is read anew only when it changed. */
export function hostIdMap(): HostIdMap {
  const { db } = state
  const bytes = storedBytes(db)
  const known = read.get(db)
  if (known?.bytes === bytes) return known.map
  const map = storedRecord<HostIdMap>(getSetting(key)) as HostIdMap
  // What a transaction wrote may still be taken back.
  if (!db.inTransaction) read.set(db, { bytes, map })
  spelled.delete(db)
  return map
}

const storedBytes = (db: Db): number =>
  statement<{ bytes: number }>(db, 'SELECT octet_length(value) AS bytes FROM settings WHERE key = ?').get(key)?.bytes ??
  0

/** The local id of a record that the Host names by its own id; null where this computer doesn't have it. */
export const localIdOf = (ids: HostIdMap, table: string, hostId: unknown): number | null =>
  ids[table]?.[textOf(hostId)] ?? null

/** Takes over one table's part; the others stay. Part of the caller's transaction, so nothing of it is remembered yet. */
export function saveHostIds(table: string, ids: HostIdMap[string]): void {
  const text = JSON.stringify(ids)
  if (text === JSON.stringify(hostIdMap()[table] ?? {})) return
  store(table, ids, text)
  read.delete(state.db)
}

function store(table: string, ids: HostIdMap[string], text: string): void {
  const { db } = state
  const map = { ...hostIdMap(), [table]: ids }
  // The parts of the other tables are texts already: one new customer doesn't spell out every entry of the ledger.
  const parts = { ...spelled.get(db), [table]: text }
  for (const name of Object.keys(map)) parts[name] ??= JSON.stringify(map[name])
  setSetting(key, `{${Object.keys(map).map(name => `${JSON.stringify(name)}:${parts[name]}`)}}`)
  read.set(db, { bytes: storedBytes(db), map })
  spelled.set(db, parts)
}

const pageIds = 4000

/** One table's ids while rows are taken over: what changes is kept apart, and written in the end. */
export class HostIds {
  readonly #table: string
  readonly #stored: HostIdMap[string]
  readonly #news = new Map<string, number | undefined>()

  constructor(table: string) {
    this.#table = table
    this.#stored = hostIdMap()[table] ?? {}
    const unsaved = statement<{ host_id: string; local_id: number }>(
      state.db,
      'SELECT host_id, local_id FROM host_master_new_ids WHERE kind = ?',
    ).all(table)
    for (const { host_id, local_id } of unsaved) this.#news.set(host_id, local_id)
  }

  get(hostId: string): number | undefined {
    return this.#news.has(hostId) ? this.#news.get(hostId) : this.#stored[hostId]
  }
  set(hostId: string, id: number): void {
    if (this.get(hostId) !== id) this.#news.set(hostId, id)
  }
  /** A record that was made for the Host's just now. Part of the caller's transaction. */
  made(hostId: string, id: number): void {
    statement(state.db, 'INSERT INTO host_master_new_ids (kind, host_id, local_id) VALUES (?, ?, ?)').run(
      this.#table,
      hostId,
      id,
    )
    this.#news.set(hostId, id)
  }
  forget(hostId: string): void {
    if (this.get(hostId) !== undefined) this.#news.set(hostId, undefined)
  }

  /** As they are now, with a turn for others now and then. */
  *all(): Generator<void, [hostId: string, id: number][]> {
    const ids: [string, number][] = []
    for (const hostId in this.#stored) {
      if (!this.#news.has(hostId)) ids.push([hostId, this.#stored[hostId]!])
      if (ids.length % pageIds === 0) yield
    }
    for (const [hostId, id] of this.#news) if (id !== undefined) ids.push([hostId, id])
    return ids
  }

  /** Records here that stand for one of the Host's: for any, or for one of those named. */
  *records(named?: ReadonlySet<string>): Generator<void, Set<number>> {
    const records = new Set<number>()
    for (const [at, [hostId, id]] of (yield* this.all()).entries()) {
      if (at % pageIds === 0) yield
      if (!named || named.has(hostId)) records.add(id)
    }
    return records
  }

  *save(): Generator<void, void> {
    if (!this.#news.size) return
    const all = yield* this.all()
    const ids: Record<string, number> = {}
    const texts: string[] = []
    for (let from = 0; from < all.length; from += pageIds) {
      const page = all.slice(from, from + pageIds)
      for (const [hostId, id] of page) ids[hostId] = id
      texts.push(page.map(([hostId, id]) => `${JSON.stringify(hostId)}:${id}`).join())
      yield
    }
    state.db
      .transaction(() => {
        store(this.#table, ids, `{${texts}}`)
        statement(state.db, 'DELETE FROM host_master_new_ids WHERE kind = ?').run(this.#table)
      })
      .immediate()
  }
}

/**
 * Of a list that grows all day, such as a pet shop's agenda, each id is a row of its own: one more record spells out no
 * map. The local record that stands for the Host's, or null.
 */
export const keptHostId = (table: string, hostId: string): number | null =>
  statement<number>(state.db, 'SELECT local_id FROM host_master_new_ids WHERE kind = ? AND host_id = ?')
    .pluck()
    .get(table, hostId) ?? null

export function keepHostId(table: string, hostId: string, id: number): void {
  const { db } = state
  if (keptHostId(table, hostId) === id) return
  statement(db, 'DELETE FROM host_master_new_ids WHERE kind = ? AND host_id = ?').run(table, hostId)
  statement(db, 'INSERT INTO host_master_new_ids (kind, host_id, local_id) VALUES (?, ?, ?)').run(table, hostId, id)
}

/** Its numbers mean nothing any more: this computer is the Host, or another one is and counts anew. */
export function forgetHostIds(): void {
  setSetting(key, '{}')
  statement(state.db, 'DELETE FROM host_master_new_ids').run()
  setSetting('host_master_supplier_products', '[]')
  setSetting('host_master_pets_waiting', '{}')
  setSetting('host_master_former_records', '')
  setSetting('host_master_numbered_by', '')
}

/** Lists of the Host's copy beside whose records this computer has its own. Filled at the start. */
export const sharedLists: { section: string; table: string }[] = []

/** By table, the records that stood in the former Host's books. */
type FormerRecords = { [table: string]: number[] }

const allFormerRecords = () => storedRecord<FormerRecords>(getSetting('host_master_former_records')) as FormerRecords

/**
 * Another computer is the Host from now on. What the former one had is noted, also where this was the one itself: the new
 * Host's first copy tells what of it is gone.
 */
export function awaitOtherHost(): void {
  const { db } = state
  const former = allFormerRecords()
  const ids = hostIdMap()
  for (const { section, table } of sharedLists) {
    const sent = statement<{ id: number }>(
      db,
      `SELECT CAST(source_id AS INTEGER) AS id FROM host_master_sent_rows WHERE section = @section
       UNION SELECT local_id FROM host_master_new_ids WHERE kind = @table`,
    ).all({ section, table })
    former[table] = [...(former[table] ?? []), ...Object.values(ids[table] ?? {}), ...sent.map(({ id }) => id)]
  }
  statement(db, 'DELETE FROM host_master_sent_rows').run()
  setSetting('host_master_row_state', '')
  forgetHostIds()
  setSetting('host_master_former_records', JSON.stringify(former))
}

/** Until another Host's first copy is here, what stood in the former one's books is its own. */
export const formerRecords = (table: string): readonly number[] => allFormerRecords()[table] ?? []

/** Those of one table, once. */
export function takeFormerRecords(table: string): number[] {
  const { [table]: ids = [], ...others } = allFormerRecords()
  if (ids.length) setSetting('host_master_former_records', JSON.stringify(others))
  return ids
}
