import { type Fields, idOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { PetRow } from '../records'
import { isKept } from '../records/search'

/** Whom a paper is about. A pet that is named with a tutor is one of the tutor's own. */
export function partyOf(form: Fields): { customer_id: number | null; pet_id: number | null } {
  const customerId = idOf(form.customerId ?? form.customer_id)
  const petId = idOf(form.petId ?? form.pet_id)
  if (customerId && !statement(state.db, `SELECT 1 FROM customers WHERE id = ? AND ${isKept()}`).get(customerId))
    throw new Error('Selecione um tutor cadastrado.')
  if (petId) {
    const pet = statement<PetRow>(state.db, 'SELECT * FROM customer_pets WHERE id = ?').get(petId)
    if (!pet || pet.deleted_at || (customerId && pet.customer_id !== customerId))
      throw new Error('Selecione um pet pertencente ao tutor.')
  }
  return { customer_id: customerId || null, pet_id: petId || null }
}
