/*
 * Finds the people a cash movement can be linked to and settles which one of them, or which typed
 * name, is its party. The search for the forms and the check of a chosen id both go through
 * lookupPeople, so they see the same active records. The kind in a request is matched against a
 * fixed list before it decides the table, and the values themselves are bound as parameters.
 */
import type { PartyKind, PersonFound } from '../../common/selling/cash'
import { foldSearchText } from '../../common/text'
import type { Db } from '../database/connection'
import { statement } from '../database/statements'
import { state } from '../frame/state'

type LinkedKind = Exclude<PartyKind, 'other'>
type Source = { table: string; reference: string; phone: boolean; label: string }

/** Who can receive or bring money. Requests name a kind, never a table. */
const sources: Record<LinkedKind, Source> = {
  customer: { table: 'customers', reference: 'document', phone: true, label: 'Cliente' },
  supplier: { table: 'suppliers', reference: 'document', phone: true, label: 'Fornecedor' },
  vendor: { table: 'vendors', reference: 'document', phone: true, label: 'Vendedor' },
  employee: { table: 'users', reference: 'username', phone: false, label: 'Funcionário' },
}
const linkedKinds = Object.keys(sources) as LinkedKind[]
/**
 * Gives false for a kind that is not listed. Checking the list first also keeps inherited property
 * names such as 'constructor' from being taken for a source.
 */
const sourceOf = (kind: unknown) => linkedKinds.includes(kind as LinkedKind) && sources[kind as LinkedKind]

/**
 * 'other' has no source of its own, so it gets the label 'Avulso', like any unknown kind.
 */
export const partyLabel = (kind: string): string => (sourceOf(kind) || { label: 'Avulso' }).label

/**
 * An id that is a number other than 0 wins, and the search text is then ignored.
 */
export type PeopleSearch = { kind: LinkedKind; search?: string; id?: number | string | null }

/** The first people of a kind whose name, reference, phone or number fits. */
function lookupPeople(db: Db, { kind, search = '', id }: PeopleSearch): PersonFound[] {
  const source = sourceOf(kind)
  if (!source) throw new Error('Tipo de cadastro inválido.')
  // Table and column names cannot be bound as parameters, so they are written into the SQL, and
  // they come only from the constants above. The active filter holds for lookups by id too, so a
  // deactivated person cannot be linked to a new movement.
  const select = `SELECT id, name, COALESCE(${source.reference}, '') AS reference FROM ${source.table} WHERE active = 1`
  if (Number(id)) return statement<PersonFound>(db, `${select} AND id = ?`).all(Number(id))

  const typed = String(search ?? '').trim()
  // Escapes the wildcards of LIKE, so a typed '50%' looks for that very text. The cut to 120
  // characters comes before escaping, as it could otherwise split a backslash from the character
  // it protects.
  const fragmentOf = (text: string) => `%${text.slice(0, 120).replace(/[\\%_]/g, '\\$&')}%`
  const columns = [source.reference, ...(source.phone ? ['phone'] : [])]
  // The number has to match as a whole: typing 12 finds id 12, but not id 120 by its number. An
  // empty search becomes '%%', which fits every name, so the first 20 people by name come back.
  return statement<PersonFound>(
    db,
    `${select} AND (pdv_fold(name) LIKE :folded ESCAPE '\\' OR CAST(id AS TEXT) = :typed
       OR ${columns.map(column => `${column} LIKE :fragment ESCAPE '\\'`).join(' OR ')})
     ORDER BY pdv_fold(name), id LIMIT 20`,
  ).all({ folded: fragmentOf(foldSearchText(typed)), fragment: fragmentOf(typed), typed })
}

/** People for the movement forms, while the operator types. */
export function searchPeople(request: PeopleSearch): { rows: PersonFound[] } {
  if (!state.currentOperator) throw new Error('Entre com seu operador para pesquisar cadastros.')
  return { rows: lookupPeople(state.db, request) }
}

export type PartyChoice = {
  customerId?: number | string | null
  supplierId?: number | string | null
  vendorId?: number | string | null
  employeeId?: number | string | null
  counterpartyName?: string
}
export type CashParty = { kind: PartyKind; id: number | null; name: string }

/** The one person, or the typed name, at the other end of a movement. */
export function resolveCashParty(db: Db, choice: PartyChoice): CashParty {
  // Null, undefined, an empty text and 0 mean that nobody was chosen for that kind. A text like
  // 'abc' becomes NaN and is kept, so that it is refused below and not silently dropped.
  const chosen = linkedKinds.flatMap(kind => {
    const sent = choice[`${kind}Id`]
    const id = Number(sent)
    return sent === null || sent === undefined || sent === '' || id === 0 ? [] : [{ kind, id }]
  })
  if (chosen.length > 1) throw new Error('Vincule apenas um destinatário à movimentação.')
  const [link] = chosen
  if (!link)
    return {
      kind: 'other',
      id: null,
      name: String(choice.counterpartyName ?? '')
        .trim()
        .slice(0, 160),
    }

  // Has to run before the lookup: lookupPeople takes NaN for no id at all and would search with an
  // empty text, so the first person of the list would become the party.
  if (!Number.isSafeInteger(link.id) || link.id < 0) throw new Error('Cadastro vinculado inválido.')
  const [person] = lookupPeople(db, link)
  if (!person) throw new Error('O cadastro escolhido não está disponível. Pesquise e selecione novamente.')
  // The name comes from the stored record; a counterpartyName sent along with a link is ignored.
  return { kind: link.kind, id: person.id, name: person.name }
}
