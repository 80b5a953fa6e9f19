/*
 * Turns the tutor and pet fields of a form into two checked ids, or throws a sentence for the
 * user.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { given } from '../frame/form'
import { isKept } from '../frame/kept'
import type { PetRow } from '../records'

/** Whom a paper is about. A pet that is named with a tutor is one of the tutor's own. */
export function partyOf(form: Fields): { customer_id: number | null; pet_id: number | null } {
  const customerId = idOf(given(form, 'customer_id'))
  const petId = idOf(given(form, 'pet_id'))
  if (customerId && !statement(state.db, `SELECT 1 FROM customers WHERE id = ? AND ${isKept()}`).get(customerId))
    throw new Error('Selecione um tutor cadastrado.')
  if (petId) {
    const pet = statement<PetRow>(state.db, `SELECT * FROM customer_pets WHERE id = ? AND ${isKept()}`).get(petId)
    // A pet named alone passes whoever its tutor is, and customer_id then stays null: it is not
    // filled in from the pet.
    if (!pet || (customerId && pet.customer_id !== customerId))
      throw new Error('Selecione um pet pertencente ao tutor.')
  }
  // A missing id is stored as null, not as 0.
  return { customer_id: customerId || null, pet_id: petId || null }
}
