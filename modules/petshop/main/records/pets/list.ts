import { type Fields, idOf, isSet } from '../../../../../common/fields'
import { foldSearchText } from '../../../../../common/text'
import { statement } from '../../../../../main/database/statements'
import type { Page } from '../../../../../main/frame/paging'
import { state } from '../../../../../main/frame/state'
import type { PetRow } from '../../records'
import { given, shortened } from '../form'
import { isKept, named, pageOfFound, petOrder, petText } from '../search'

export type PetListRow = PetRow & {
  customer_name: string
  customer_phone: string | null
  customer_whatsapp: string | null
  last_weight_at: string | null
  current_weight: number | null
}

/** By the pet's or its tutor's name, species, breed or chip: every word stands in one of them. */
export function listPets(request: Fields = {}): Page<PetListRow> {
  const words = foldSearchText(request.query).slice(0, 140).split(/\s+/).filter(Boolean)
  const customer = idOf(given(request, 'customer_id'))
  const species = shortened(request.species, 80)
  const conditions = [
    isKept(),
    customer && 'customer_id = @customer',
    species && 'species = @species',
    isSet(request.active) && 'active = 1',
    ...words.map((_, at) => `(instr(${petText}, @word${at}) > 0 OR customer_id ${named('customers', `@word${at}`)})`),
  ].filter(Boolean)
  const ids = statement<number>(
    state.db,
    `SELECT id FROM customer_pets WHERE ${conditions.join(' AND ')} ORDER BY ${petOrder}`,
  )
    .pluck()
    .all({ customer, species, ...Object.fromEntries(words.map((word, at) => [`word${at}`, word])) }) as number[]
  const latest = 'FROM petshop_weight_history WHERE pet_id = p.id ORDER BY measured_at DESC, id DESC LIMIT 1'
  return pageOfFound(
    ids,
    request,
    `SELECT p.*, c.name AS customer_name, c.phone AS customer_phone, c.whatsapp AS customer_whatsapp,
       (SELECT measured_at ${latest}) AS last_weight_at, (SELECT weight ${latest}) AS current_weight
     FROM json_each(?) found JOIN customer_pets p ON p.id = found.value JOIN customers c ON c.id = p.customer_id`,
  )
}
