import { foldSearchText } from '../../../common/text'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { columnNames, type SheetValues, sheetColumns } from './columns'

/** A customer as the database has them, and as the rows of a sheet leave them. */
export type KnownCustomer = {
  /** 0 until the customer is stored. */
  id: number
  wasArchived: boolean
  isArchived: boolean
  /** Null for one whom the sheet brings. */
  stored: SheetValues | null
  now: SheetValues
}

/** One number stands for both: a sheet has no more. */
const storedColumns = columnNames.map(column =>
  column === 'whatsapp' ? "COALESCE(NULLIF(whatsapp, ''), phone) AS whatsapp" : column,
)

type StoredRow = [id: number, deletedAt: string | null, ...values: (string | number | null)[]]

const pageSize = 250

/** What customers can be found by, each as the key under which it is kept. */
const keys = {
  code: ({ external_code }: SheetValues) => external_code ?? '',
  document: ({ document }: SheetValues) => (document && String(sheetColumns.document.read(document) ?? '')) || '',
  name: ({ name }: SheetValues) => foldSearchText(name).replace(/\s+/g, ' '),
}
type Key = keyof typeof keys

/** All customers, archived ones too, as the rows of a sheet change them: a row sees what the rows before it did. */
export class KnownCustomers {
  readonly #by: Record<Key, Map<string, KnownCustomer[]>> = { code: new Map(), document: new Map(), name: new Map() }

  static *read(): Generator<void, KnownCustomers> {
    const known = new KnownCustomers()
    for (let last = 0; ; ) {
      // As bare lists: for thousands of wide rows that takes a third of the time.
      const rows = statement<StoredRow>(
        state.db,
        `SELECT id, deleted_at, ${storedColumns.join(', ')} FROM customers WHERE id > ? ORDER BY id LIMIT ${pageSize}`,
      )
        .raw()
        .all(last) as unknown as StoredRow[]
      if (!rows.length) return known
      for (const row of rows) {
        const stored: Record<string, string | number | null> = {}
        for (let at = 0; at < columnNames.length; at++) stored[columnNames[at]!] = row[at + 2]!
        const archived = Boolean(row[1])
        known.add({ id: row[0], wasArchived: archived, isArchived: archived, stored, now: stored })
      }
      last = rows.at(-1)![0]
      yield
    }
  }

  /** Those who share what these values name them by. */
  with(key: Key, values: SheetValues): readonly KnownCustomer[] {
    const wanted = keys[key](values)
    return (wanted && this.#by[key].get(wanted)) || []
  }

  add(customer: KnownCustomer): void {
    for (const key in keys) this.#file(key as Key, customer)
  }

  change(customer: KnownCustomer, news: SheetValues): void {
    const before = customer.now
    customer.now = { ...before, ...news }
    for (const key in keys) {
      const old = keys[key as Key](before)
      if (old === keys[key as Key](customer.now)) continue
      const index = this.#by[key as Key]
      if (old)
        index.set(
          old,
          index.get(old)!.filter(one => one !== customer),
        )
      this.#file(key as Key, customer)
    }
  }

  #file(key: Key, customer: KnownCustomer): void {
    const value = keys[key](customer.now)
    const same = this.#by[key].get(value)
    if (same) same.push(customer)
    else if (value) this.#by[key].set(value, [customer])
  }
}

/** Whether two customers could be one by what is known of this: it is the same, or one of them has none. */
export const agree = (key: Key, one: SheetValues, other: SheetValues): boolean => {
  const [first, second] = [keys[key](one), keys[key](other)]
  return !first || !second || first === second
}
