import { closeSync, fstatSync, openSync, readSync } from 'node:fs'
import { isWiped, pointersOn, readValue, type StoredValue, sizeOf, varint } from './page-bytes'

/*
 * SQLite gives up a table at the first page that contradicts it, and where the page lies that leads to others, it finds
 * none of them. Their rows are still there: they are read here from the pages themselves.
 */

export type DamagedTable = {
  name: string
  /** Where its pages begin. */
  root: number
  /** One of them may be the row's number itself. */
  columns: readonly { isText: boolean; isNumber: boolean }[]
  /** How many columns each row has at least: those that were added later may be missing. */
  least: number
  /** No row has a higher number. */
  last: number
}

export type FoundRow = { number: number; values: StoredValue[] }

/** What cannot be read is told in its place. */
export const hole = Symbol('hole')

type Leaf = { page: number; numbers: number[]; afterHole: boolean }

const [innerPage, leafPage] = [5, 13]

export class TablePages {
  readonly #file: number
  readonly #size: number
  readonly #count: number
  /** Leaves that a page of some table leads to. */
  readonly #owned = new Set<number>()
  readonly #leaves = new Map<string, { leaves: Leaf[]; endsInHole: boolean }>()

  /** `others` are the roots of all other tables in the file. */
  constructor(path: string, tables: readonly DamagedTable[], others: readonly number[]) {
    this.#file = openSync(path, 'r')
    const head = Buffer.alloc(65_536)
    readSync(this.#file, head, 0, head.length, 0)
    const said = head.readUInt16BE(16)
    this.#size = said === 1 ? 65_536 : said
    this.#count = Math.ceil(fstatSync(this.#file).size / this.#size)
    for (const root of others) this.#walk(root)
    for (const table of tables) this.#leaves.set(table.name, this.#leavesOf(table))
    this.#walkList(head.subarray(0, this.#size))
    this.#adoptLost(tables, this.#freePages(head))
  }

  close(): void {
    closeSync(this.#file)
  }

  /** In the order of their numbers. A number that contradicts those around it was not written by SQLite. */
  *rows(table: DamagedTable): Generator<FoundRow | typeof hole> {
    const { leaves, endsInHole } = this.#leaves.get(table.name)!
    const ascending = longestAscending(leaves.flatMap(({ numbers }) => numbers))
    let at = 0
    for (const { page, afterHole } of leaves) {
      if (afterHole) yield hole
      for (const row of this.#rowsOn(page, table)) {
        if (row && ascending.has(at)) yield row
        else yield hole
        if (row) at++
      }
    }
    if (endsInHole) yield hole
  }

  hasLostSector(root: number): boolean {
    return this.#walk(root).some(page => {
      const bytes = page ? this.#read(page) : null
      return bytes !== null && pointersOn(bytes, 8).some(at => at > 0 && this.#isTorn(bytes, at))
    })
  }

  #isTorn(page: Buffer, at: number): boolean {
    const [length, afterLength] = varint(page, at)
    const [, start] = varint(page, afterLength)
    return !this.#payload(page, start, length) || isWiped(page, at, Math.min(start + length, page.length))
  }

  #read(page: number): Buffer | null {
    if (page < 2 || page > this.#count) return null
    const bytes = Buffer.alloc(this.#size)
    return readSync(this.#file, bytes, 0, this.#size, (page - 1) * this.#size) ? bytes : null
  }

  /** The leaves below a page in their order; 0 stands for what cannot be followed. */
  #walk(page: number, seen = new Set<number>()): number[] {
    const bytes = seen.has(page) || this.#owned.has(page) ? null : this.#read(page)
    seen.add(page)
    if (bytes?.[0] === leafPage) {
      this.#owned.add(page)
      return [page]
    }
    if (bytes?.[0] !== innerPage || isWiped(bytes, 0, 12)) return [0]
    const below = pointersOn(bytes, 12).map(at =>
      at && !isWiped(bytes, at, at + 4) && at + 4 <= bytes.length ? bytes.readUInt32BE(at) : 0,
    )
    return [...below, bytes.readUInt32BE(8)].flatMap(child => (child ? this.#walk(child, seen) : [0]))
  }

  /** The list of all tables is one itself. It begins behind the file's own head. */
  #walkList(first: Buffer): void {
    if (first[100] !== innerPage) return
    const count = Math.min(first.readUInt16BE(103), (first.length - 112) >> 1)
    for (let at = 0; at < count; at++) {
      const place = first.readUInt16BE(112 + at * 2)
      if (place + 4 <= first.length) this.#walk(first.readUInt32BE(place))
    }
    this.#walk(first.readUInt32BE(108))
  }

  #leavesOf(table: DamagedTable) {
    const leaves: Leaf[] = []
    let endsInHole = false
    for (const page of this.#walk(table.root)) {
      // A table without rows lacks none.
      if (page && !pointersOn(this.#read(page)!, 8).length) continue
      const leaf = page ? this.#leaf(page, table) : null
      if (leaf) leaves.push({ ...leaf, afterHole: endsInHole })
      endsInHole = !leaf
    }
    return { leaves, endsInHole }
  }

  #leaf(page: number, table: DamagedTable): Omit<Leaf, 'afterHole'> | null {
    const numbers = [...this.#rowsOn(page, table)].flatMap(row => (row ? [row.number] : []))
    return numbers.length ? { page, numbers } : null
  }

  /** Each row of a leaf, or null where there is none any more. */
  *#rowsOn(page: number, table: DamagedTable): Generator<FoundRow | null> {
    const bytes = this.#read(page)!
    for (const at of pointersOn(bytes, 8)) {
      let row: FoundRow | null = null
      try {
        row = at ? this.#row(bytes, at, table) : null
      } catch (error) {
        // It leads out of its page, or is no text.
        if (!(error instanceof RangeError || error instanceof TypeError)) throw error
      }
      yield row
    }
  }

  #row(page: Buffer, at: number, { columns, least, last }: DamagedTable): FoundRow | null {
    const [length, afterLength] = varint(page, at)
    const [number, start] = varint(page, afterLength)
    if (number < 1 || number > last || length > this.#count * this.#size) return null
    const payload = this.#payload(page, start, length)
    if (!payload || isWiped(page, at, Math.min(start + length, page.length))) return null

    const [headLength, first] = varint(payload, 0)
    const values: StoredValue[] = []
    let [kindAt, valueAt] = [first, headLength]
    while (kindAt < headLength) {
      const [kind, next] = varint(payload, kindAt)
      const size = sizeOf(kind)
      const column = columns[values.length]
      // A text column holds no figures, whatever was put into it.
      if (!column || valueAt + size > length || (column.isText && kind > 0 && kind < 12)) return null
      values.push(readValue(payload.subarray(valueAt, valueAt + size), kind))
      kindAt = next
      valueAt += size
    }
    return kindAt === headLength && valueAt === length && values.length >= least ? { number, values } : null
  }

  /** What does not fit into the page goes on in others. */
  #payload(page: Buffer, start: number, length: number): Buffer | null {
    const most = page.length - 35
    if (length <= most) return start + length <= page.length ? page.subarray(start, start + length) : null
    const least = Math.floor(((page.length - 12) * 32) / 255) - 23
    const fitting = least + ((length - least) % (page.length - 4))
    const here = fitting <= most ? fitting : least
    const parts = [page.subarray(start, start + here)]
    let next = page.readUInt32BE(start + here)
    for (let left = length - here; left > 0; left -= page.length - 4) {
      const more = this.#read(next)
      if (!more || isWiped(more, 0, Math.min(left + 4, more.length))) return null
      parts.push(more.subarray(4, 4 + left))
      next = more.readUInt32BE(0)
    }
    return Buffer.concat(parts)
  }

  /** Pages that wait to be used again still hold rows, which somebody deleted. Null when they cannot be told apart. */
  #freePages(head: Buffer): Set<number> | null {
    const free = new Set<number>()
    let trunk = head.readUInt32BE(32)
    while (trunk) {
      const bytes = free.has(trunk) ? null : this.#read(trunk)
      const count = bytes?.readUInt32BE(4) ?? 0
      if (!bytes || count > bytes.length / 4 - 2) return null
      free.add(trunk)
      for (let at = 0; at < count; at++) free.add(bytes.readUInt32BE(8 + at * 4))
      trunk = bytes.readUInt32BE(0)
    }
    return free.size === head.readUInt32BE(36) ? free : null
  }

  /** Leaves that no page leads to any more go back to the only table that they can be from, into one of its holes. */
  #adoptLost(tables: readonly DamagedTable[], free: Set<number> | null): void {
    const torn = tables.filter(({ name }) => {
      const { leaves, endsInHole } = this.#leaves.get(name)!
      return endsInHole || leaves.some(({ afterHole }) => afterHole)
    })
    if (!torn.length || !free) return
    const kind = Buffer.alloc(1)
    const adopted = new Map<string, Leaf[]>()
    for (let page = 2; page <= this.#count; page++) {
      readSync(this.#file, kind, 0, 1, (page - 1) * this.#size)
      if (kind[0] !== leafPage || free.has(page) || this.#owned.has(page)) continue
      const claims = torn.flatMap(table => {
        const leaf = this.#leaf(page, table)
        return leaf && this.#fitsHole(table, leaf.numbers) ? [{ name: table.name, leaf }] : []
      })
      const [claim] = claims
      if (!claim || claims.length > 1) continue
      adopted.set(claim.name, [...(adopted.get(claim.name) ?? []), { ...claim.leaf, afterHole: true }])
    }
    for (const [name, found] of adopted) {
      const known = this.#leaves.get(name)!
      known.leaves = [...known.leaves, ...found].sort((a, b) => middle(a.numbers) - middle(b.numbers))
    }
  }

  #fitsHole({ name }: DamagedTable, numbers: readonly number[]): boolean {
    const { leaves, endsInHole } = this.#leaves.get(name)!
    const number = middle(numbers)
    const next = leaves.findIndex(leaf => middle(leaf.numbers) > number)
    return next < 0 ? endsInHole : leaves[next]!.afterHole
  }
}

/** Whether a sector was lost within a row of these tables. SQLite takes what stands there now for what was written. */
export function hasLostSector(path: string, roots: readonly number[]): boolean {
  const pages = new TablePages(path, [], [])
  try {
    return roots.some(root => pages.hasLostSector(root))
  } finally {
    pages.close()
  }
}

const middle = (numbers: readonly number[]): number => numbers[numbers.length >> 1]!

/** The places of the most numbers that ascend. */
function longestAscending(numbers: readonly number[]): Set<number> {
  const before = new Int32Array(numbers.length)
  /** Where the lowest number stands that ends a row of this length. */
  const ends: number[] = []
  for (const [at, number] of numbers.entries()) {
    let [low, high] = [0, ends.length]
    while (low < high) {
      const between = (low + high) >> 1
      if (numbers[ends[between]!]! < number) low = between + 1
      else high = between
    }
    before[at] = low ? ends[low - 1]! : -1
    ends[low] = at
  }
  const places = new Set<number>()
  for (let at = ends.at(-1) ?? -1; at >= 0; at = before[at]!) places.add(at)
  return places
}
