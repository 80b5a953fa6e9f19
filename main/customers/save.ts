import { documentOf, isValidCpfCnpj } from '../../common/documents'
import { textOf } from '../../common/fields'
import { digitsOf, foldSearchText } from '../../common/text'
import { customers } from '../database/schema/customers'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { meantBy, phoneEnd, type Signs, signsOf } from './known'
import { bareNumbers, hasDocument } from './schema'

export type CustomerRow = RowOf<typeof customers>

/**
 * The customer whom these signs mean: by document or code, else by name and number. Nobody where a document or a code is
 * shared and nothing tells its holders apart. Whoever was deleted is nobody, and who is active goes first.
 */
export function knownCustomer(given: Partial<Signs>): CustomerRow | undefined {
  const signs = signsOf({ ...given, external_code: given.code })
  const possible = statement<CustomerRow>(
    state.db,
    `SELECT * FROM customers WHERE COALESCE(deleted_at, '') = '' AND id IN (
       SELECT id FROM customers WHERE @document <> '' AND ${hasDocument}
       UNION SELECT id FROM customers WHERE @code <> '' AND external_code = @code
       UNION SELECT id FROM customers WHERE @name <> '' AND pdv_fold(name) = @name
       UNION SELECT id FROM customers WHERE @end <> '' AND instr(${bareNumbers}, @end))
     ORDER BY id`,
  ).all({ document: signs.document, code: signs.code, name: signs.name, end: phoneEnd(signs.phone) })
  const { people, identified } = meantBy(signs, possible, signsOf)
  const active = people.filter(customer => customer.active !== 0)
  const meant = active.length ? active : people
  return identified && meant.length > 1 ? undefined : meant[0]
}

export const customerById = (id: number): CustomerRow | undefined =>
  statement<CustomerRow>(state.db, 'SELECT * FROM customers WHERE id = ?').get(id)

/** What a road allows besides. By itself, a customer can be called and is the only one with their CPF or CNPJ. */
export type Allowed = {
  /** Some give only their name. */
  withoutPhone?: true
  /** A family, or a firm and its owner: whoever allows it has said so to the person who types. */
  sharedDocument?: true
  /** Told by another program or computer, which has it like this: one bad address must not stop a thousand customers. */
  asTold?: true
}

type Changes = Partial<CustomerRow>
type Stored = Changes & Pick<CustomerRow, 'id'>

/**
 * Stores a new customer, or what these fields change of one who is stored, and answers with the id. What is stored already
 * is asked nothing again: an older document that nobody would accept today keeps nobody from correcting a street.
 */
export function saveCustomer(fields: Changes, stored?: Stored, allowed: Allowed = {}): number {
  const changes = allowed.asTold ? changedOf(fields, stored) : typedChanges(fields, stored, allowed)
  if (stored?.city_code && fields.city_code === undefined && isElsewhere(changes, stored)) changes.city_code = ''
  if (!allowed.asTold) check(changes, stored, allowed)
  if (!Object.keys(changes).length && stored) return stored.id
  const stamp = fields.updated_at ?? now()
  if (!stored) return insertRow(state.db, customers, { active: 1, created_at: stamp, ...changes, updated_at: stamp })
  updateRow(state.db, customers, stored.id, { ...changes, updated_at: stamp })
  return stored.id
}

/** How a field is stored, however it was typed. */
const forms: { [Column in keyof CustomerRow]?: (value: unknown) => CustomerRow[Column] } = {
  name: textOf,
  document: documentOf,
  phone: digitsOf,
  whatsapp: digitsOf,
  email: textOf,
  zip_code: digitsOf,
  city: textOf,
  city_code: digitsOf,
  state: value => textOf(value).toUpperCase(),
  taxpayer_indicator: value => ([1, 2].includes(Number(value)) ? Number(value) : 9),
}

const formOf = (column: string, value: unknown): unknown => forms[column as keyof CustomerRow]?.(value) ?? value

const inForm = (fields: Changes): Changes =>
  Object.fromEntries(Object.entries(fields).map(([column, value]) => [column, formOf(column, value)]))

const changedOf = ({ updated_at: _, ...fields }: Changes, stored: Changes = {}): Changes =>
  Object.fromEntries(
    Object.entries(fields).filter(
      ([column, value]) => value !== undefined && value !== stored[column as keyof Changes],
    ),
  )

function typedChanges(fields: Changes, stored: Changes = {}, { withoutPhone }: Allowed): Changes {
  const typed = withoutPhone ? fields : normalizeRequiredCustomerContact(fields, stored)
  const changes = changedOf(inForm(typed), inForm(stored))
  // Most have one number for both, and the till asks for one.
  if ('phone' in changes && typed.whatsapp === undefined) changes.whatsapp = changes.phone
  return changes
}

/**
 * A customer whom nobody can call is no customer that one may sell to on credit. What a change leaves out stays as it is
 * stored, and counts.
 */
function normalizeRequiredCustomerContact(row: Changes, stored: Changes = {}): Changes {
  const name = textOf('name' in row ? row.name : stored.name)
  if (!name) throw new Error('Informe o nome do cliente para salvar.')
  const reached = 'whatsapp' in row || 'phone' in row
  const { whatsapp, phone } = reached ? row : stored
  const digits = digitsOf(whatsapp) || digitsOf(phone)
  if (digits.length < 10 || digits.length > 13)
    throw new Error('Informe um WhatsApp valido com DDD para cadastrar o cliente.')
  return { ...row, ...('name' in row && { name }), ...(reached && { phone: digits, whatsapp: digits }) }
}

/** The old municipality's code would put the new address on a fiscal document of the wrong city. */
export const isElsewhere = (changes: Changes, stored: Changes): boolean =>
  (['city', 'state'] as const).some(
    column => column in changes && foldSearchText(changes[column]) !== foldSearchText(stored[column]),
  )

function check({ name, document, email, city_code }: Changes, stored: Changes | undefined, allowed: Allowed): void {
  if (!(name ?? stored?.name)) throw new Error('Informe o nome do cliente para salvar.')
  if (document && !isValidCpfCnpj(document)) throw new Error('Confira o CPF/CNPJ do cliente.')
  if (document && !allowed.sharedDocument && hasOtherHolder(document, stored?.id))
    throw new Error('Este CPF/CNPJ já pertence a outro cadastro. Selecione o cliente correto.')
  if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw new Error('Confira o e-mail do cliente.')
  if (city_code && !/^[1-5]\d{6}$/.test(city_code))
    throw new Error('Informe o código IBGE do município com 7 dígitos ou deixe vazio.')
}

const hasOtherHolder = (document: string, id = 0): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM customers
     WHERE ${hasDocument} AND COALESCE(deleted_at, '') = '' AND id <> @id`,
  ).get({ document, id }) !== undefined
