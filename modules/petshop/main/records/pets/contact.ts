/*
 * Stores a person tied to a pet and returns the pet's whole record, read afresh. The pet is looked
 * up first, since the tutor it belongs to decides which customer the contact may name. The contact
 * and its line in the timeline are written in one transaction, and the change is announced after
 * that.
 */
import { type Fields, idOf } from '../../../../../common/fields'
import { petContacts } from '../../../../../main/database/schema/pets'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../../frame/changed'
import { activeOf, flagOf, given, readForm } from '../../frame/form'
import { storeRecord } from '../../frame/store-record'
import { addTimeline } from '../../frame/timeline'
import type { ContactRow } from '../../records'
import { knownPet, type PetRecord, petRecord } from './read'

/**
 * The pet and the customer aren't among these columns: saveContact checks them itself and hands
 * them to storeRecord apart.
 */
const columns = {
  name: 160,
  relationship: 80,
  phone: 40,
  whatsapp: 40,
  email: 180,
  authorized_pickup: flagOf,
  emergency_contact: flagOf,
  active: activeOf,
} as const

const missing = 'Informe um pet e o nome do contato autorizado.'

/** Somebody who may collect the pet, or whom to call when it is in danger. */
export function saveContact(form: Fields): PetRecord {
  const petId = idOf(given(form, 'pet_id'))
  if (!petId) throw new Error(missing)
  const pet = knownPet(petId)
  const stored = storedContact(idOf(form.id), petId)
  const row = readForm<ContactRow>(form, columns, stored)
  // A form may carry just what changes. With an id, a pet and active 0, the name still comes from
  // the stored row, so the check passes and the timeline can say whose authorization ended.
  const { name, relationship, phone, whatsapp, active } = { ...stored, ...row } as ContactRow
  if (!name) throw new Error(missing)
  const customer_id = idOf(given(form, 'customer_id')) || null
  // Naming a customer is optional, but it must be the pet's own tutor.
  if (customer_id && customer_id !== pet.customer_id) throw new Error('O contato informado pertence a outro tutor.')

  const id = state.db.transaction(() => {
    const contactId = storeRecord(petContacts, stored, row, () => ({ pet_id: petId, customer_id }))
    addTimeline({
      customerId: pet.customer_id,
      petId,
      type: 'authorized_contact',
      title: active ? `Contato autorizado: ${name}` : `Autorização retirada: ${name}`,
      description: [relationship, phone || whatsapp].filter(Boolean).join(' • '),
      entity: { type: 'pet_contact', id: contactId },
    })
    return contactId
  })()
  notePetChange('petshop.pet_contact.saved', { id, petId })
  petshopChanged('dos contatos autorizados')
  return petRecord(petId)
}

/**
 * The pet is part of the search, so an id that belongs to another pet's contact is refused like an
 * unknown one.
 */
function storedContact(id: number, petId: number): ContactRow | undefined {
  if (!id) return undefined
  const contact = statement<ContactRow>(state.db, 'SELECT * FROM petshop_pet_contacts WHERE id = ? AND pet_id = ?').get(
    id,
    petId,
  )
  if (!contact) throw new Error('Contato autorizado não encontrado neste pet.')
  return contact
}
