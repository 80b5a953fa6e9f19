import { digitsOf } from '../../../../common/text'
import { isAnothers, marksOf, meantBy, nameKey, type Signs, signsOf } from '../../../customers/known'
import { saveCustomer } from '../../../customers/save'
import { customers } from '../../../database/schema/customers'
import { suppliers } from '../../../database/schema/stock'
import { statement } from '../../../database/statements'
import { insertRow, updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { isNobody } from '../../ledger/customers'
import { documentIn } from '../reading/party'
import type { PartyKind, SheetParty } from '../types'

type Known = { id: number; name: string; document: string; code: string; phone: string; isArchived: boolean }

type Resolved = {
  /** Null where a name stands for nobody, for several people or for somebody who was deleted. */
  id: number | null
  created: boolean
}

const signsOfKnown = ({ name, document, code, phone }: Known): Signs => ({ document, code, phone, name: nameKey(name) })

/** All customers or all suppliers, deleted ones too: who was deleted isn't made anew. Read once for a whole sheet. */
export class KnownParties {
  /** Suppliers have the same columns, but for their code. */
  readonly #table: typeof customers
  readonly #by = {
    document: new Map<string, Known[]>(),
    code: new Map<string, Known[]>(),
    name: new Map<string, Known[]>(),
  }

  constructor(
    kind: PartyKind,
    /** What the customers of the sheet are told apart by. */
    private readonly marksOfRows: ReadonlySet<string>,
  ) {
    this.#table = kind === 'customer' ? customers : (suppliers as unknown as typeof customers)
    const code = 'external_code' in this.#table.columns ? 'external_code' : "''"
    const rows = statement<[number, string, string | null, string | null, string | null, string | null]>(
      state.db,
      `SELECT id, name, document, ${code}, phone, deleted_at FROM ${this.#table.name}`,
    ).raw()
    for (const [id, name, document, code, phone, deletedAt] of rows.iterate())
      this.#add({
        id,
        name,
        document: documentIn(document ?? ''),
        code: code ?? '',
        phone: digitsOf(phone),
        isArchived: Boolean(deletedAt),
      })
  }

  /**
   * Whom a sheet means: by document, by code or by a name that fits. What the record doesn't say yet is filled in, what it
   * says stays. Who isn't known is stored.
   */
  resolve(party: SheetParty, stamp: string): Resolved {
    const { name, document } = party
    if (isNobody(name)) return { id: null, created: false }
    const signs = signsOf(party)
    const marks = marksOf(signs)
    const alike = new Set([
      ...(this.#by.document.get(signs.document) ?? []),
      ...(this.#by.code.get(signs.code) ?? []),
      ...(this.#by.name.get(signs.name) ?? []),
    ])
    // Of somebody's bills only the first may say more than the name.
    const isMarked = this.#table === customers && marks.some(Boolean)
    const possible = [...alike].filter(
      known => !isMarked || !isAnothers(marksOf(signsOfKnown(known)), marks, this.marksOfRows),
    )
    const { people } = meantBy({ ...signs, phone: '' }, possible, known => ({ ...signsOfKnown(known), phone: '' }))
    const sure = people.filter(known => marksOf(signsOfKnown(known)).some((mark, at) => mark && mark === marks[at]))
    const [found, ...others] = sure.length ? sure : people
    if (!found) return { id: this.#store(party, stamp), created: true }
    const isOther = document && found.document && found.document !== document
    if (others.length || found.isArchived || isOther) return { id: null, created: false }
    this.#complete(found, party, stamp)
    return { id: found.id, created: false }
  }

  #store(party: SheetParty, stamp: string): number {
    const values = { ...this.#told(party), updated_at: stamp }
    const id = this.#save(values)
    const { name, document, external_code, phone } = party
    const code = 'external_code' in values ? external_code : ''
    this.#add({ id, name, document, code, phone: digitsOf(phone), isArchived: false })
    return id
  }

  #save(
    values: Partial<SheetParty> & { updated_at: string },
    stored?: Record<string, unknown> & { id: number },
  ): number {
    if (this.#table === customers) return saveCustomer(values, stored, { asTold: true })
    if (!stored) return insertRow(state.db, suppliers, { ...values, active: 1, created_at: values.updated_at })
    updateRow(state.db, suppliers, stored.id, values)
    return stored.id
  }

  #complete(known: Known, party: SheetParty, stamp: string): void {
    const stored = statement<Record<string, unknown> & { id: number }>(
      state.db,
      `SELECT * FROM ${this.#table.name} WHERE id = ?`,
    ).get(known.id)!
    const missing = Object.entries(this.#told(party)).filter(([column]) => !String(stored[column] ?? '').trim())
    if (!missing.length) return
    const news: Partial<SheetParty> = Object.fromEntries(missing)
    this.#save({ ...news, updated_at: stamp }, stored)
    known.document ||= news.document ?? ''
    known.code ||= news.external_code ?? ''
    known.phone ||= digitsOf(news.phone)
    this.#file('document', news.document, known)
    this.#file('code', news.external_code, known)
  }

  /** What a sheet says of somebody, as far as there is a place for it. */
  #told(party: SheetParty): Partial<SheetParty> {
    return Object.fromEntries(Object.entries(party).filter(([column, text]) => text && column in this.#table.columns))
  }

  #add(known: Known): void {
    this.#file('document', known.document, known)
    this.#file('code', known.code, known)
    this.#file('name', nameKey(known.name), known)
  }

  #file(key: 'document' | 'code' | 'name', value: string | undefined, known: Known): void {
    if (!value) return
    const same = this.#by[key].get(value)
    if (same) same.push(known)
    else this.#by[key].set(value, [known])
  }
}
