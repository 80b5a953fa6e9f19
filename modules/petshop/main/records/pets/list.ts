/*
 * Finds pets in two steps. The first query applies the filters and the search and yields bare ids
 * in their order; the second, run through pageOfFound, joins the tutor and the latest weighing to
 * the ids it is given. So the costlier columns aren't computed while filtering.
 */
import { type Fields, idOf, isSet } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import type { Page } from '../../../../../main/frame/paging'
import { state } from '../../../../../main/frame/state'
import { given, shortened } from '../../frame/form'
import { isKept } from '../../frame/kept'
import { pageOfFound } from '../../frame/pages'
import type { PetRow } from '../../records'
import { named, petOrder, petText, searchFor } from '../search'

export type PetListRow = PetRow & {
  customer_name: string
  customer_phone: string | null
  customer_whatsapp: string | null
  last_weight_at: string | null
  current_weight: number | null
}

/** By the pet's or its tutor's name, species, breed or chip: every word stands in one of them. */
export function listPets(request: Fields = {}): Page<PetListRow> {
  const customer = idOf(given(request, 'customer_id'))
  const species = shortened(request.species, 80)
  const search = searchFor(
    request.query,
    word => `instr(${petText}, ${word}) > 0 OR customer_id ${named('customers', word)}`,
  )
  // A filter that wasn't asked for leaves a falsy value, which the last step drops. The first
  // condition is there in any case, so WHERE is never left empty.
  const conditions = [
    isKept(),
    customer && 'customer_id = @customer',
    species && 'species = @species',
    isSet(request.active) && 'active = 1',
    ...search.conditions,
  ].filter(Boolean)
  const ids = statement<number>(
    state.db,
    `SELECT id FROM customer_pets WHERE ${conditions.join(' AND ')} ORDER BY ${petOrder}`,
  )
    .pluck()
    .all({ customer, species, ...search.binds }) as number[]
  // Used twice below, for the date and for the weight. The id settles two weighings of one day, so
  // both columns come from the same row.
  const latest = 'FROM petshop_weight_history WHERE pet_id = p.id ORDER BY measured_at DESC, id DESC LIMIT 1'
  return pageOfFound(
    ids,
    request,
    `SELECT p.*, c.name AS customer_name, c.phone AS customer_phone, c.whatsapp AS customer_whatsapp,
       (SELECT measured_at ${latest}) AS last_weight_at, (SELECT weight ${latest}) AS current_weight
     FROM json_each(?) found JOIN customer_pets p ON p.id = found.value JOIN customers c ON c.id = p.customer_id`,
  )
}
