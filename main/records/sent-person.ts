import { documentOf } from '../../common/documents'
import type { Fields } from '../../common/fields'
import { sent, sentId, sentLine, sentText } from '../../common/said'
import { digitsOf } from '../../common/text'
import { hasDocument } from '../customers/schema'
import type { customers } from '../database/schema/customers'
import type { suppliers } from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'

type Stored = Pick<RowOf<typeof customers> & RowOf<typeof suppliers>, 'id' | 'name' | 'document' | 'phone' | 'whatsapp'>

/** Name, document and the ways to reach somebody are sent whole: one that is missing was emptied. */
export function sentPerson(payload: Fields, table: 'customers' | 'suppliers', title: string) {
  const name = sentLine(payload, 190, 'name')
  if (name.length < 2) throw new Error(`Informe o nome do ${title}.`)
  const document = documentOf(sent(payload, 'document')).slice(0, 30)
  const phone = String(sent(payload, 'phone') ?? '')
    .replace(/[^\d+]/g, '')
    .slice(0, 30)
  const stored = statement<Stored>(state.db, `SELECT * FROM ${table} WHERE id = ?`).get(
    sentId(payload, 'id', 'sourceMasterId'),
  )
  // Two who share one already, as a family does, are asked nothing again.
  const owner = document && document !== documentOf(stored?.document) && ownerOf(table, document, stored?.id)
  if (owner)
    throw new Error(`Este CPF/CNPJ já pertence ao ${title} ${owner.name}. Abra o cadastro existente para editar.`)
  // Who is reached by WhatsApp under the same number has the new one there, too.
  const follows = phone && stored?.whatsapp && digitsOf(stored.whatsapp) === digitsOf(stored.phone)
  return {
    id: stored?.id ?? 0,
    row: {
      ...{ name, document, phone, email: sentText(payload, 190, 'email') ?? '', active: 1, deleted_at: null },
      ...(follows && { whatsapp: digitsOf(phone) }),
      updated_at: now(),
    },
  }
}

const ownerOf = (table: string, document: string, exceptId = 0): Pick<Stored, 'name'> | undefined =>
  statement<Pick<Stored, 'name'>>(
    state.db,
    `SELECT name FROM ${table}
     WHERE ${hasDocument} AND active = 1 AND COALESCE(deleted_at, '') = '' AND id <> @exceptId ORDER BY id LIMIT 1`,
  ).get({ document, exceptId })
