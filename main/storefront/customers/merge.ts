import { documentOf } from '../../../common/documents'
import { type Fields, textOf } from '../../../common/fields'
import { digitsOf, foldSearchText } from '../../../common/text'
import { type CustomerRow, customerById, saveCustomer } from '../../customers/save'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { phoneKey, type ShopCustomers } from './match'

const place = ['zip_code', 'address', 'number', 'complement', 'neighborhood', 'city', 'city_code', 'state'] as const

/** Why somebody can't be taken over: without a number nobody could call them. */
export const isUsable = (registered: Fields): boolean =>
  textOf(registered.id) !== '' && phoneKey(textOf(registered.phone_normalized) || registered.phone).length >= 10

/** The customer here whom somebody was taken for before, who may be gone; 0 once the shop has deleted them for good. */
const linkOf = (registered: Fields): number | undefined =>
  statement<number>(state.db, 'SELECT customer_id FROM storefront_customer_links WHERE remote_id = ?')
    .pluck()
    .get(textOf(registered.id))

export const isLinked = (registered: Fields): boolean => !!linkOf(registered)

/** Deleted for good, and heard of no more since: the store names whoever came last again and again. */
export const isForgotten = (registered: Fields, since: string): boolean =>
  linkOf(registered) === 0 && textOf(registered.updated_at) === since

export type Merged = { created: boolean; changed: boolean }

/**
 * Makes somebody who registered at the store a customer here, or completes whom they are already: what the shop knows
 * stays. From then on the two are linked, whatever either side changes.
 */
export function mergeCustomer(registered: Fields, people: ShopCustomers | null): Merged {
  return state.db
    .transaction(() => {
      const remoteId = textOf(registered.id)
      const told = toldOf(registered)
      const known = linkOf(registered) || people?.find(registered)
      const stored = known ? customerById(known) : undefined
      const news = stored ? missingIn(stored, told) : { ...told, notes: 'Cadastro da loja online' }
      const id = Object.keys(news).length ? saveCustomer(news, stored, { asTold: true }) : stored!.id
      if (!stored) people?.add({ ...told, id, deleted_at: null })
      const linked = statement(
        state.db,
        `INSERT INTO storefront_customer_links (remote_id, customer_id, updated_at) VALUES (?, ?, ?)
         ON CONFLICT (remote_id) DO UPDATE SET customer_id = excluded.customer_id, updated_at = excluded.updated_at
         WHERE customer_id <> excluded.customer_id`,
      ).run(remoteId, id, now()).changes
      return { created: !stored, changed: linked > 0 || Object.keys(news).length > 0 }
    })
    .immediate()
}

function toldOf(registered: Fields) {
  const text = (field: string) => textOf(registered[field])
  const phone = digitsOf(text('phone_normalized') || text('whatsapp') || text('phone'))
  return {
    ...{ name: text('name') || 'Cliente online', email: text('email'), phone, whatsapp: phone },
    ...{ document: documentOf(text('document')), zip_code: digitsOf(text('zip_code')) },
    ...{ address: text('street') || text('address'), number: text('number'), complement: text('complement') },
    ...{ neighborhood: text('neighborhood'), city: text('city'), city_code: digitsOf(text('city_code')) },
    state: text('state').toUpperCase(),
  }
}

/** What the shop doesn't know yet. Of another address nothing is taken: half of each leads nowhere. */
function missingIn(stored: CustomerRow, told: ReturnType<typeof toldOf>): Partial<CustomerRow> {
  const fields = Object.entries(told).filter(([field, value]) => value && !textOf(stored[field as keyof CustomerRow]))
  const written = (field: (typeof place)[number], text: string | null) =>
    field === 'zip_code' ? digitsOf(text) : foldSearchText(text)
  const livesElsewhere = place.some(
    field => stored[field] && told[field] && written(field, stored[field]) !== written(field, told[field]),
  )
  return Object.fromEntries(livesElsewhere ? fields.filter(([field]) => !isPlace(field)) : fields)
}

const isPlace = (field: string) => (place as readonly string[]).includes(field)
