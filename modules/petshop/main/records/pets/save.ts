/*
 * Creates or updates a pet together with its weighing and its timeline entry, all in one
 * transaction. The form is read over the stored row, the tutor and the name are checked on the
 * result, and the full record is read back once the change is announced.
 */
import { wholeDate } from '../../../../../common/dates'
import { type Fields, idOf, positive, textOf } from '../../../../../common/fields'
import { customerById } from '../../../../../main/customers/save'
import { customerPets } from '../../../../../main/database/schema/pets'
import { state } from '../../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../../frame/changed'
import { activeOf, flagOf, readForm } from '../../frame/form'
import { storeRecord } from '../../frame/store-record'
import { addTimeline } from '../../frame/timeline'
import type { PetRow } from '../../records'
import { knownPet, type PetRecord, petRecord } from './read'
import { weighIfChanged } from './weight'

const columns = {
  customer_id: idOf,
  name: 140,
  species: 80,
  breed: 120,
  weight: positive,
  birth_date: wholeDate,
  notes: 3000,
  sex: 20,
  color: 80,
  size: 30,
  microchip: 80,
  neutered: flagOf,
  allergies: 1500,
  medical_conditions: 1500,
  medications: 1500,
  temperament: 1000,
  handling_notes: 1500,
  feeding_notes: 1500,
  photo_path: 800,
  active: activeOf,
} as const

/** Registers an animal, or writes what changed about it. */
export function savePet(form: Fields): PetRecord {
  const stored = idOf(form.id) ? knownPet(form.id) : undefined
  // The weight is kept out of the row, because the pet's column follows the weighing history.
  // Written directly, it could differ from the latest weighing.
  const { weight, ...row } = readForm<PetRow>(form, columns, stored)
  const { customer_id, name, species, breed } = { ...stored, ...row } as PetRow
  // Checked on updates too: a pet can't be saved while its tutor is deleted.
  const tutor = customerById(customer_id)
  if (!tutor || textOf(tutor.deleted_at)) throw new Error('Selecione um tutor válido.')
  if (!name) throw new Error('Informe o nome do pet.')

  const id = state.db.transaction(() => {
    const petId = storeRecord(customerPets, stored, row)
    // Comes after the pet is stored, since a weighing needs its id. A form that says nothing of
    // the weight adds none.
    if (weight !== undefined) weighIfChanged(petId, weight)
    addTimeline({
      customerId: customer_id,
      petId,
      type: stored ? 'pet_updated' : 'pet_created',
      title: stored ? 'Perfil do pet atualizado' : 'Pet cadastrado',
      description: [species, breed].filter(Boolean).join(' • '),
    })
    return petId
  })()
  notePetChange('petshop.pet.saved', { petId: id, customerId: customer_id })
  petshopChanged('do cadastro do pet')
  return petRecord(id)
}
