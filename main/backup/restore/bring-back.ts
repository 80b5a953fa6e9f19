import { failureCode } from '../../frame/failure'
import { type Copy, type Row, source } from './copy'
import { callsForRecord, comesAlone, type Link, linksOf, parts, registered } from './records'

/** What became of a record of the copy: its number here, or why it has none. */
type Found = number | 'missing' | 'other'

/** The number of one of its rows means something else here. Nothing of it is copied. */
class InUse extends Error {}

const partsOf = new Map(parts.map(({ record }) => [record, parts.filter(part => part.record === record)]))

type Waiting = { table: string; id: number; column: string; record: string; theirs: number }

/** How a row is written that people registered: its codes may belong to others by now. */
export type WriteNew = (table: string, row: Row) => number

/**
 * Brings records back that are missing here, each whole or not at all: with its parts, and with whatever it cannot stand
 * without. Part of the caller's transaction, in which foreign keys are not looked at.
 */
export class BringBack {
  /** By table: their number, and the one that it has here. */
  readonly brought = new Map<string, Map<number, number>>()
  /** Records of which nothing came, because their numbers are in use. */
  readonly leftOut = new Set<string>()
  readonly #found = new Map<string, Map<number, Found>>()
  readonly #taken = new Set<string>()
  readonly #links = new Map<string, Link[]>()
  #waiting: Waiting[] = []
  #journal: [table: string, id: number][] = []

  constructor(
    readonly copy: Copy,
    readonly writeNew: WriteNew,
  ) {}

  /** What a table of a chosen group lacks here. */
  missingOf(table: string): void {
    const owners = parts.filter(({ part }) => part === table)
    const free = comesAlone.has(table) ? [] : owners.map(({ column }) => `s.${column} IS NULL`)
    // An installment's entry in the ledger is the debt's.
    if (table === 'accounts' && this.copy.tables.has('credit_installments'))
      free.push(`NOT EXISTS (SELECT 1 FROM ${source}.credit_installments i WHERE i.account_id = s.id)`)
    for (const id of this.copy.notHere(table, free.join(' AND ') || 'TRUE'))
      if (!comesAlone.has(table) || this.#itsRecordIsHere(table, id)) this.bring(table, id)
    if (!callsForRecord.has(table)) return
    for (const { column, record } of owners)
      for (const id of this.copy.notHere(table, `s.${column} IS NOT NULL`)) {
        const named = this.copy.theirs(table, id)?.[column]
        if (this.locate(record, Number(named)) !== Number(named)) this.bring(record, Number(named))
      }
  }

  #itsRecordIsHere(table: string, id: number): boolean {
    const row = this.copy.theirs(table, id)!
    return this.#linksOf(table)
      .filter(
        ({ column, missing }) => missing === 'brought' && parts.some(p => p.part === table && p.column === column),
      )
      .every(({ column, table: record }) => typeof this.locate(record, Number(row[column])) === 'number')
  }

  bring(table: string, id: number): void {
    if (!this.leftOut.has(`${table}:${id}`)) this.whole(table, id, () => this.#take(table, id))
  }

  /** Writes the copy's row over the one that is here, or brings it where there is none. */
  renew(table: string, id: number): void {
    const here = this.locate(table, id)
    if (typeof here !== 'number') this.bring(table, id)
    else
      this.whole(table, id, () => {
        const { id: _, ...row } = this.linked(table, id, this.copy.theirs(table, id)!)
        this.copy.update(table, here, row)
      })
  }

  /** What one record takes, with all that it needs, or nothing of it. */
  whole(table: string, id: number, work: () => void): void {
    const name = `${table}:${id}`
    const waiting = this.#waiting.length
    this.#journal = []
    try {
      this.copy.db.transaction(work)()
    } catch (error) {
      if (!(error instanceof InUse) && !failureCode(error).startsWith('SQLITE_CONSTRAINT')) throw error
      for (const [part, number] of this.#journal) this.brought.get(part)?.delete(number)
      this.#waiting.length = waiting
      this.leftOut.add(name)
    }
  }

  /** Where a record of the copy is here. It is found by what it is: a number may have changed hands. */
  locate(table: string, id: number): Found {
    const came = this.brought.get(table)?.get(id)
    if (came !== undefined) return came
    const known = this.#found.get(table) ?? new Map<number, Found>()
    this.#found.set(table, known)
    const found = known.get(id) ?? this.#look(table, id)
    known.set(id, found)
    return found
  }

  #look(table: string, id: number): Found {
    const theirs = this.copy.outline(table, id)
    const ours = this.copy.hasNumber(table) ? this.copy.ours(table, id) : undefined
    if (!theirs) return ours ? id : 'missing'
    const isLinked = this.copy.signsOf(table).some(sign => sign.some(column => column.endsWith('_id')))
    const row = isLinked ? this.#inOurNumbers(table, theirs) : theirs
    if (ours && this.#bears(table, row, ours)) return id
    // Customers of one list came in the same moment, and some share a name: each stands for one.
    const alike = this.copy.alike(table, row).find(other => !this.#standsFor(table, other))
    if (alike !== undefined) {
      this.#taken.add(`${table}:${alike}`)
      return alike
    }
    if (!ours) return 'missing'
    return ours.created_at === theirs.created_at ? id : 'other'
  }

  #bears = (table: string, row: Row, ours: Row): boolean =>
    this.copy
      .signsOf(table)
      .some(sign => row[sign[0]!] && sign.every(column => (row[column] ?? null) === (ours[column] ?? null)))

  /** Whether a row here is already known as another one of the copy. */
  #standsFor(table: string, here: number): boolean {
    if (this.#taken.has(`${table}:${here}`)) return true
    const theirs = this.copy.hasNumber(table) && this.copy.theirs(table, here)
    return !!theirs && this.#bears(table, theirs, this.copy.ours(table, here)!)
  }

  #linksOf(table: string): Link[] {
    const known = this.#links.get(table) ?? linksOf(table).filter(link => this.copy.tables.has(link.table))
    this.#links.set(table, known)
    return known
  }

  /** The row with its links as far as their records are here. */
  #inOurNumbers(table: string, row: Row): Row {
    const mapped = { ...row }
    for (const { column, table: record } of this.#linksOf(table)) {
      const found = row[column] ? this.locate(record, Number(row[column])) : 'missing'
      if (typeof found === 'number') mapped[column] = found
    }
    return mapped
  }

  #take(table: string, id: number): number {
    const found = this.locate(table, id)
    if (typeof found === 'number') return found
    const isRegistered = registered.has(table)
    const theirs = isRegistered ? this.copy.theirs(table, id) : this.copy.outline(table, id)
    if (!theirs || (found === 'other' && !this.copy.takesNewNumber(table))) throw new InUse()

    // Told before its links are followed: some of them lead back to it.
    const numbers = this.brought.get(table) ?? new Map<number, number>()
    this.brought.set(table, numbers)
    numbers.set(id, id)
    this.#journal.push([table, id])
    const row = this.linked(table, id, theirs)
    const here = isRegistered
      ? this.writeNew(table, row)
      : this.copy.take(table, id, row, found === 'missing' && this.copy.hasNumber(table))
    numbers.set(id, here)
    if (this.copy.signsOf(table).length) this.#taken.add(`${table}:${here}`)
    for (const { part, column, key } of partsOf.get(table) ?? [])
      if (this.copy.tables.has(part))
        for (const one of this.copy.among(part, column, theirs[key] ?? null)) this.#take(part, one)
    return here
  }

  /** The row as it can stand here: its links lead to the same records as in the copy, or nowhere. */
  linked(table: string, id: number, row: Row): Row {
    const linked = { ...row }
    for (const { column, table: record, missing } of this.#linksOf(table)) {
      const theirs = Number(row[column])
      if (!theirs) continue
      const found = this.locate(record, theirs)
      if (typeof found === 'number') linked[column] = found
      else if (missing === 'brought' && this.copy.theirs(record, theirs)) linked[column] = this.#take(record, theirs)
      else if (missing === 'emptied') {
        linked[column] = null
        this.#waiting.push({ table, id, column, record, theirs })
      }
    }
    return linked
  }

  /** Links whose record came later after all. */
  join(): void {
    for (const { table, id, column, record, theirs } of this.#waiting) {
      const here = this.locate(table, id)
      const found = this.brought.get(record)?.get(theirs)
      if (found !== undefined && typeof here === 'number') this.copy.update(table, here, { [column]: found })
    }
    this.#waiting = []
  }

  /** Their numbers here. */
  numbersOf = (table: string): number[] => [...(this.brought.get(table)?.values() ?? [])]
}
