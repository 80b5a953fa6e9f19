import { isValidCpfCnpj } from '../../common/documents'
import { type Fields, idOf, textOf } from '../../common/fields'
import { digitsOf } from '../../common/text'
import type { Db } from '../database/connection'
import { customers } from '../database/schema/customers'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { now } from '../frame/clock'

export type CustomerRow = RowOf<typeof customers>

/** A field of the page's record: its first name that is present, else what is stored. */
type Field = { column: keyof CustomerRow; names: string[]; clean?: (text: string) => string }

const fields: Field[] = [
  { column: 'phone', names: ['phone'], clean: digitsOf },
  { column: 'whatsapp', names: ['whatsapp'] },
  { column: 'email', names: ['email'] },
  { column: 'reference', names: ['reference'] },
  { column: 'address', names: ['address'] },
  { column: 'number', names: ['number'] },
  { column: 'complement', names: ['complement'] },
  { column: 'neighborhood', names: ['neighborhood'] },
  { column: 'city', names: ['city'] },
  { column: 'state', names: ['state'], clean: text => text.toUpperCase() },
  { column: 'zip_code', names: ['zipCode', 'zip_code'], clean: digitsOf },
  { column: 'city_code', names: ['cityCode', 'city_code'], clean: digitsOf },
  { column: 'state_registration', names: ['stateRegistration', 'state_registration'] },
  { column: 'taxpayer_indicator', names: ['taxpayerIndicator', 'taxpayer_indicator'] },
]

type Tools = { db: Db; clock?: () => string; validDocument?: (document: string) => boolean }

/** Stores the customer who was typed or edited at the checkout. A CPF or CNPJ belongs to one record only. */
export function saveCheckoutCustomer(
  { db, clock = now, validDocument = isValidCpfCnpj }: Tools,
  input: Fields,
): CustomerRow {
  const live = (id: number) =>
    statement<CustomerRow>(db, "SELECT * FROM customers WHERE id = ? AND COALESCE(deleted_at, '') = ''").get(id)
  const givenId = idOf(input.id)
  const given = givenId ? live(givenId) : undefined
  const name = textOf(input.name ?? given?.name)
  if (name.length < 2) throw new Error('Informe o nome completo do cliente.')
  const document = digitsOf(input.document ?? given?.document)
  if (document && !validDocument(document)) throw new Error('Confira o CPF/CNPJ do cliente.')

  return db.transaction((): CustomerRow => {
    const holders = document ? holdersOf(db, document) : []
    if (holders.length > 1 || (givenId && holders.some(holder => holder.id !== givenId)))
      throw new Error('Este CPF/CNPJ já pertence a outro cadastro. Selecione o cliente correto.')
    const holder = givenId ? undefined : holders[0]
    if (holder && input.createOnly === true) return holder
    const stored = given ?? holder
    if (givenId && !stored) throw new Error('Cliente não encontrado. Selecione novamente.')

    // Somebody new who turns out to be known was typed from nothing: what was left empty says nothing of them.
    const typed = holder ? Object.fromEntries(Object.entries(input).filter(([, value]) => value !== '')) : input
    const row = changedFields(typed, stored)
    const stamp = clock()
    const written: Partial<CustomerRow> = { name, document, ...row, updated_at: stamp }
    const id =
      stored?.id ?? insertRow(db, customers, { ...written, active: 1, created_at: stamp } as Partial<CustomerRow>)
    if (stored) updateRow(db, customers, id, written)
    statement(db, 'INSERT INTO audit_logs (user_id, action, details, created_at) VALUES (NULL, ?, ?, ?)').run(
      'customer.checkout_saved',
      JSON.stringify({ customerId: id, created: !stored, fields: Object.keys(written) }),
      stamp,
    )
    return live(id)!
  })()
}

const holdersOf = (db: Db, document: string): CustomerRow[] =>
  statement<CustomerRow>(
    db,
    `SELECT * FROM customers WHERE COALESCE(deleted_at, '') = ''
       AND replace(replace(replace(replace(document, '.', ''), '-', ''), '/', ''), ' ', '') = ? ORDER BY id`,
  ).all(document)

function changedFields(input: Fields, stored: CustomerRow | undefined): Partial<CustomerRow> {
  const row: Record<string, unknown> = {}
  for (const { column, names, clean = (text: string) => text } of fields) {
    const present = names.find(name => input[name] !== undefined)
    row[column] = clean(textOf(present ? input[present] : stored?.[column]))
  }
  if (input.phone !== undefined && input.whatsapp === undefined) row.whatsapp = digitsOf(input.phone)
  const indicator = Number(row.taxpayer_indicator)
  row.taxpayer_indicator = [1, 2, 9].includes(indicator) ? indicator : 9

  if (row.email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(String(row.email)))
    throw new Error('Confira o e-mail do cliente.')
  const newCode = input.cityCode ?? input.city_code
  // The old municipality's code would put the new address on a fiscal document of the wrong city.
  const moved = stored && (row.city !== textOf(stored.city) || row.state !== textOf(stored.state).toUpperCase())
  if (moved && newCode === undefined) row.city_code = ''
  if (row.city_code && !/^[1-5]\d{6}$/.test(String(row.city_code)))
    throw new Error('Informe o código IBGE do município com 7 dígitos ou deixe vazio.')
  return row as Partial<CustomerRow>
}
