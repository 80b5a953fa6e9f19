/*
 * Copies customers, suppliers and products from a linked company into the one that is open. A long
 * copy begins with `planCopy`, which finds the ids, and goes on with calls of `copyBatch`, where a
 * refused record is reported and the others stay; `copyTogether` takes a chosen list as a whole or
 * not at all. All three get their two sides from `sidesOf`, which checks the link anew on each
 * call. Writes go to `state.db`, and the other parts of the program hear of them after the commit.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { audit } from '../../../../main/frame/audit'
import { state } from '../../../../main/frame/state'
import { type Company, companyOf, faultOf } from '../hub/books'
import { ownCompany } from '../hub/companies'
import { assertLinked } from '../links/links'
import { recordsCopied } from './changed'
import { type Copied, copyPerson, copyProduct } from './copy'
import type { RecordKind, Sides } from './match'
import { isLive, movableProduct, rowOf } from './products'
import { foundIds, kindOf } from './search'
import { snapshotOf } from './snapshot'

type Refused = { id: number; name: string; error: string }
type Tally = { created: number; reused: number }

export type CopyPlan = { ids: number[]; total: number; source: string; destination: string; kind: RecordKind }
export type CopiedBatch = Tally & { rows: (Copied & { sourceId: number })[]; errors: Refused[] }

/** From whom, what, and to whom: always the company that is open. */
function sidesOf({ source, kind: named }: Fields, refusal: string): { sides: Sides; kind: RecordKind } {
  const own = ownCompany()
  if (sameTenant(source, own)) throw new Error(refusal)
  // Asked before `companyOf` gets the source, so nothing of the other company is read without an
  // active link.
  assertLinked(own, textOf(source))
  const kind = kindOf(named)
  if (!kind) throw new Error('Tipo de cadastro inválido.')
  return { sides: { from: companyOf(textOf(source)), to: companyOf(own) }, kind }
}

export function planCopy(request: Fields): CopyPlan {
  const { sides, kind } = sidesOf(request, 'Escolha outra loja para copiar os cadastros.')
  const { search, category } = request
  // With scope 'all' a search or category left in the request is ignored.
  const ids = foundIds(sides.from, kind, request.scope === 'all' ? {} : { search, category })
  return { ids, total: ids.length, source: sides.from.tenantId, destination: sides.to.tenantId, kind }
}

/** The record as it is copied; products as they travel. */
function readSource(from: Company, kind: RecordKind, id: number): Fields {
  // Read again for each copy: between the plan and a later batch the record may have been removed
  // or made inactive.
  const record = rowOf(from, kind, id)
  if (!record || !isLive(record)) throw new Error('Cadastro removido ou inativo na origem.')
  return kind === 'products' ? snapshotOf(from, movableProduct(from, id)) : record
}

const copyOne = (sides: Sides, kind: RecordKind, record: Fields): Copied =>
  kind === 'products' ? copyProduct(sides, record as ReturnType<typeof snapshotOf>) : copyPerson(sides, kind, record)

/**
 * Wants a real number: '5' fails here, as do 0 and 1.5. `copyTogether` therefore converts its ids
 * first, while `copyBatch` takes them as they come.
 */
const isId = (value: unknown): boolean => Number.isSafeInteger(value) && Number(value) >= 1

const tallyOf = (rows: readonly Copied[]): Tally => {
  const created = rows.filter(row => row.created).length
  return { created, reused: rows.length - created }
}

/** Until when the next batch of a long copy may be expected. */
let copyingUntil = 0

/** Whoever closes the program now would end a copy in its middle. */
export const isCopying = (): boolean => Date.now() < copyingUntil

/**
 * Time allowed between two batches. If none follows, `isCopying` turns false by itself after 5
 * seconds.
 */
const longestPauseMs = 5000

/** One batch of a long copy. What is refused stays behind alone, with its reason. */
export function copyBatch(request: Fields): CopiedBatch {
  const { sides, kind } = sidesOf(request, 'Escolha outra loja.')
  const { ids } = request
  if (!Array.isArray(ids) || ids.length < 1 || ids.length > 50 || !ids.every(isId))
    throw new Error('Copie de 1 a 50 cadastros por lote.')
  const rows: CopiedBatch['rows'] = []
  const errors: Refused[] = []
  // Called inside the outer transaction, this one becomes a savepoint: a refusal undoes what that
  // record had written, such as a supplier made for it, and leaves the earlier ones. The row is
  // pushed last, so a failed copy never appears in `rows`.
  const copy = state.db.transaction((id: number) => {
    const copied = copyOne(sides, kind, readSource(sides.from, kind, id))
    noteCopy({ source: sides.from.tenantId, kind, sourceId: id, result: [copied] })
    rows.push({ ...copied, sourceId: id })
  })
  const copyEach = () => {
    // A repeated id is copied once: [4, 4, 9] makes two copies, though the limit of 50 has counted
    // three.
    for (const id of new Set<number>(ids))
      try {
        copy(id)
      } catch (error) {
        // A full disk ends them all.
        if (!state.db.inTransaction) throw error
        // The name is looked up for the message alone; a record that is gone is shown by its
        // number.
        const name = textOf(rowOf(sides.from, kind, id)?.name) || `Cadastro ${id}`
        errors.push({ id, name, error: faultOf(error) })
      }
  }
  // Stored together, for each commit takes as long as the copy itself.
  state.db.transaction(copyEach).immediate()
  // Told after the commit, so that nobody is sent to look for records that could still be rolled
  // back.
  if (rows.length) recordsCopied(kind, rows)
  // Set again by each batch that gets through: `goesOn` holds the program for the next one, and
  // the last batch lets go at once.
  copyingUntil = request.goesOn === true ? Date.now() + longestPauseMs : 0
  return { rows, errors, ...tallyOf(rows) }
}

const noteCopy = (details: Fields) => audit(state.currentOperator?.id, 'branches.catalog-copy', details)

/** All of them or none. */
export function copyTogether(request: Fields): { ok: true; rows: Copied[] } & Tally {
  const { sides, kind } = sidesOf(request, 'Selecione outra empresa.')
  // Duplicates go before the count, so 201 ids with one repeated still pass. A request without a
  // list becomes an empty one and is refused.
  const ids = [...new Set(Array.isArray(request.ids) ? request.ids.map(Number) : [])]
  if (ids.length < 1 || ids.length > 200 || !ids.every(isId)) throw new Error('Selecione de 1 a 200 cadastros.')
  // Everything is read before the transaction begins: one removed record refuses the whole list
  // while nothing has been written and no write lock is held.
  const records = ids.map(id => {
    const record = rowOf(sides.from, kind, id)
    if (!record || !isLive(record)) throw new Error('Um cadastro foi removido na origem. Atualize a consulta.')
    return readSource(sides.from, kind, id)
  })
  // An error in any record leaves the transaction and takes back the ones before it. `immediate`
  // takes the write lock at the start instead of at the first write.
  const rows = state.db
    .transaction(() => {
      const result = records.map(record => copyOne(sides, kind, record))
      noteCopy({ source: sides.from.tenantId, kind, result })
      return result
    })
    .immediate()
  recordsCopied(kind, rows)
  return { ok: true, rows, ...tallyOf(rows) }
}
