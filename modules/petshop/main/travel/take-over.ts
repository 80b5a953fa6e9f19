import { type Fields, listOf, textOf } from '../../../../common/fields'
import { isRecord, storedRecord } from '../../../../common/json'
import { type HostIdMap, hostIdMap, hostIdOf, localIdOf } from '../../../../main/computer/host-ids'
import type { Db } from '../../../../main/database/connection'
import { inPieces, type Work } from '../../../../main/database/in-pieces'
import { statement } from '../../../../main/database/statements'
import { forgetPets } from '../../../../main/finance/purge/pets'
import { now } from '../../../../main/frame/clock'
import { push } from '../../../../main/frame/push'
import { getSetting, setSetting } from '../../../../main/frame/settings'
import { state } from '../../../../main/frame/state'
import type { OwnLists } from '../../../../main/sync/people/master/travel'
import { recountCredits } from '../plans/balance'
import { type PetList, petSections } from './lists'
import { takeRecord } from './take-record'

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
      const rows = stillSent(before[section], copy[section], { exact, removed: removed[section] })
      const { applied, written, left } = yield* takeAll(db, list, rows, people)
      changed += written
      // Also of rows that are here already: what brought them may have ended before their sum was made.
      if (rows.length && list.movesCredits) movesCredits = true
      if (left.length) waiting[section] = left
      if (Array.isArray(copy[section])) sections[section] = { applied, pending: left.length, total: rows.length, exact }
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

/** How many records are here now, how many of them were written, and those that go on waiting. */
function* takeAll(
  db: Db,
  list: PetList,
  rows: readonly Fields[],
  people: HostIdMap,
): Work<{ applied: number; written: number; left: Fields[] }> {
  const left: Fields[] = []
  const count = { written: 0, known: 0, dropped: 0, waits: 0 }
  yield* inPieces(db, rows, row => {
    const outcome = takeRecord(db, list, row, people)
    count[outcome] += 1
    if (outcome === 'waits') left.push(row)
  })
  return { applied: count.written + count.known, written: count.written, left }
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
