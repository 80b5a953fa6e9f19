import { digitsOf } from '../../../common/text'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { nameKey, phoneEnd, type Signs } from '../known'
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

/** What a sheet tells people apart by. */
export const signsIn = ({ external_code, document, name, whatsapp }: SheetValues): Signs => ({
  code: external_code ?? '',
  document: (document && String(sheetColumns.document.read(document) ?? '')) || '',
  name: nameKey(name),
  phone: phoneEnd(digitsOf(whatsapp)),
})

const signs = ['code', 'document', 'name', 'phone'] as const
/** No family is larger: many lists have one number for all who gave none. */
const mostOnPhone = 10

/** All customers, archived ones too, as the rows of a sheet change them: a row sees what the rows before it did. */
export class KnownCustomers {
  readonly #by = {
    code: new Map<string, KnownCustomer[]>(),
    document: new Map<string, KnownCustomer[]>(),
    name: new Map<string, KnownCustomer[]>(),
    phone: new Map<string, KnownCustomer[]>(),
  }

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

  /** Those who share a sign with these values. */
  like(values: SheetValues): readonly KnownCustomer[] {
    const wanted = signsIn(values)
    const found = signs.map(sign => (wanted[sign] && this.#by[sign].get(wanted[sign])) || [])
    return [...new Set(found.filter((people, at) => signs[at] !== 'phone' || people.length <= mostOnPhone).flat())]
  }

  add(customer: KnownCustomer): void {
    const now = signsIn(customer.now)
    for (const sign of signs) this.#file(sign, now[sign], customer)
  }

  change(customer: KnownCustomer, news: SheetValues): void {
    const before = signsIn(customer.now)
    customer.now = { ...customer.now, ...news }
    const now = signsIn(customer.now)
    for (const sign of signs) {
      const old = before[sign]
      if (old === now[sign]) continue
      const index = this.#by[sign]
      if (old)
        index.set(
          old,
          index.get(old)!.filter(one => one !== customer),
        )
      this.#file(sign, now[sign], customer)
    }
  }

  #file(sign: (typeof signs)[number], value: string, customer: KnownCustomer): void {
    const same = this.#by[sign].get(value)
    if (same) same.push(customer)
    else if (value) this.#by[sign].set(value, [customer])
  }
}
