/*
 * Turns the payload of a remote command into a new or changed row of customers or suppliers. Both
 * exported functions first hand it to person, which cleans the shared fields, looks up the stored
 * row and throws if the name is too short or the document belongs to somebody else. They then add
 * the fields of their own table and insert when the id is 0, or update otherwise.
 */
import { type Fields, positive } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { customers } from '../../../database/schema/customers'
import { suppliers } from '../../../database/schema/stock'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { insertRow, updateRow } from '../../../database/write-row'
import { now } from '../../../frame/clock'
import { state } from '../../../frame/state'
import type { CommandResult } from '../command'
import { said, sent, sentId, sentLine, sentText } from '../payload'

type CustomerRow = RowOf<typeof customers>
type SupplierRow = RowOf<typeof suppliers>
type Stored = Pick<CustomerRow & SupplierRow, 'id' | 'name' | 'document' | 'phone' | 'whatsapp'>

/** Name, document and the ways to reach somebody are sent whole: one that is missing was emptied. */
function person(payload: Fields, table: 'customers' | 'suppliers', title: string) {
  const name = sentLine(payload, 190, 'name')
  if (name.length < 2) throw new Error(`Informe o nome do ${title}.`)
  const document = digitsOf(sent(payload, 'document')).slice(0, 30)
  // Keeps digits and plus signs only, so '+55 (11) 98888-7777' becomes '+5511988887777'. A missing
  // phone becomes an empty text.
  const phone = String(sent(payload, 'phone') ?? '')
    .replace(/[^\d+]/g, '')
    .slice(0, 30)
  // The table name goes into the SQL as text, which is why its type admits just two literals. An
  // id that finds no row leads to a new one.
  const stored = statement<Stored>(state.db, `SELECT * FROM ${table} WHERE id = ?`).get(
    sentId(payload, 'id', 'sourceMasterId'),
  )
  // An empty document is not looked up, so several people may have none. The stored id is left out
  // of the search, or nobody could be saved again with an unchanged document.
  const owner = document && ownerOf(table, document, stored?.id)
  if (owner)
    throw new Error(`Este CPF/CNPJ já pertence ao ${title} ${owner.name}. Abra o cadastro existente para editar.`)
  // Who is reached by WhatsApp under the same number has the new one there, too.
  const follows = phone && stored?.whatsapp && digitsOf(stored.whatsapp) === digitsOf(stored.phone)
  // An id of 0 tells the caller to insert. Since active and deleted_at are set here, an edit also
  // brings back somebody who was deactivated or deleted.
  return {
    id: stored?.id ?? 0,
    row: {
      ...{ name, document, phone, email: sentText(payload, 190, 'email') ?? '', active: 1, deleted_at: null },
      ...(follows && { whatsapp: digitsOf(phone) }),
      updated_at: now(),
    },
  }
}

/** Some have their document stored with dots and dashes. */
const ownerOf = (table: string, document: string, exceptId = 0): Pick<Stored, 'name'> | undefined =>
  statement<Pick<Stored, 'name'>>(
    state.db,
    `SELECT name FROM ${table}
     WHERE replace(replace(replace(replace(document, '.', ''), '-', ''), '/', ''), ' ', '') = ?
       AND active = 1 AND COALESCE(deleted_at, '') = '' AND id <> ? ORDER BY id LIMIT 1`,
  ).get(document, exceptId)

export function upsertCustomer(payload: Fields): CommandResult {
  const { id, row } = person(payload, 'customers', 'cliente')
  // Undefined and an empty text count as no limit sent, while 0 goes on to positive.
  const limit = sent(payload, 'creditLimit', 'credit_limit')
  const values: Partial<CustomerRow> = {
    ...row,
    ...said({
      address: sentText(payload, 500, 'address'),
      state_registration: sentText(payload, 30, 'stateRegistration', 'state_registration'),
      credit_limit: limit === undefined || limit === '' ? undefined : positive(limit),
      notes: sentText(payload, 1000, 'notes'),
    }),
  }
  // created_at takes the moment already in updated_at, so both are equal in a new row.
  if (!id)
    return { customerId: insertRow(state.db, customers, { ...values, created_at: row.updated_at }), created: true }
  updateRow(state.db, customers, id, values)
  return { customerId: id, updated: true }
}

export function upsertSupplier(payload: Fields): CommandResult {
  const { id, row } = person(payload, 'suppliers', 'fornecedor')
  const values: Partial<SupplierRow> = {
    ...row,
    ...said({
      contact_name: sentText(payload, 190, 'contactName', 'contact_name'),
      address: sentText(payload, 500, 'address'),
      note: sentText(payload, 1000, 'note'),
    }),
  }
  if (!id)
    return { supplierId: insertRow(state.db, suppliers, { ...values, created_at: row.updated_at }), created: true }
  updateRow(state.db, suppliers, id, values)
  return { supplierId: id, updated: true }
}
