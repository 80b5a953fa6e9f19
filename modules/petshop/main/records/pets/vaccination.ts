/*
 * Writes one line of a pet's vaccinations and tells the timeline about it in the same transaction.
 * A line is taken off by saving it with the status 'cancelled': the row stays, and petRecord
 * leaves it out. The record returned is read after the write, so it shows the card as it now
 * stands.
 */
import { dayText, wholeDate } from '../../../../../common/dates'
import { type Fields, idOf } from '../../../../../common/fields'
import { petVaccinations } from '../../../../../main/database/schema/pets'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../../frame/changed'
import { given, readForm, shortened } from '../../frame/form'
import { storeRecord } from '../../frame/store-record'
import { addTimeline } from '../../frame/timeline'
import type { VaccinationRow } from '../../records'
import { knownPet, type PetRecord, petRecord } from './read'

const columns = {
  vaccine_name: 160,
  dose: 80,
  application_date: wholeDate,
  next_due_date: wholeDate,
  batch: 100,
  manufacturer: 120,
  veterinarian_name: 160,
  veterinarian_crmv: 50,
  // An empty status counts as a dose given.
  status: (value: unknown) => shortened(value, 30) || 'applied',
  notes: 1500,
} as const

/** A line of the vaccination card. */
export function saveVaccination(form: Fields): PetRecord {
  const petId = idOf(given(form, 'pet_id'))
  const stored = storedLine(idOf(form.id), petId)
  const row = readForm<VaccinationRow>(form, columns, stored)
  // Merged with the stored line, so that a form with just an id, a pet and a status passes the
  // check for the vaccine's name.
  const { vaccine_name, next_due_date, notes, status } = { ...stored, ...row } as VaccinationRow
  if (!petId || !vaccine_name) throw new Error('Informe pet e vacina.')
  // Called for its refusal alone: it throws if the pet can't be found, before anything is written.
  knownPet(petId)

  const isTakenOff = status === 'cancelled'
  const id = state.db.transaction(() => {
    const lineId = storeRecord(petVaccinations, stored, row, () => ({ pet_id: petId }))
    // The description names the next dose if one is due. Without one, or for a line taken off, it
    // carries the notes.
    addTimeline({
      petId,
      type: 'vaccination',
      title: isTakenOff ? `Vacina excluída da carteira: ${vaccine_name}` : `Vacina: ${vaccine_name}`,
      description: next_due_date && !isTakenOff ? `Próxima dose em ${dayText(next_due_date)}` : notes,
      entity: { type: 'vaccination', id: lineId },
    })
    return lineId
  })()
  notePetChange('petshop.vaccination.saved', { id, petId })
  petshopChanged('da vacinação')
  return petRecord(petId)
}

/**
 * A line is found only together with its pet, so one card can't change another's line.
 */
function storedLine(id: number, petId: number): VaccinationRow | undefined {
  if (!id) return undefined
  const line = statement<VaccinationRow>(
    state.db,
    'SELECT * FROM petshop_vaccinations WHERE id = ? AND pet_id = ?',
  ).get(id, petId)
  if (!line) throw new Error('Vacina não encontrada na carteira deste pet.')
  return line
}
