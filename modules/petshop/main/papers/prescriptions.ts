/*
 * Writes, lists and looks up veterinary prescriptions. Saving checks the form first, then stores
 * the row and its timeline entry together, and announces the change once both are written. The
 * list and the lookup share one SELECT that adds pet and tutor names. Nothing here updates a
 * stored prescription.
 */
import { randomUUID } from 'node:crypto'
import { type Fields, idOf, listOf, textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { durably } from '../../../../main/database/durable'
import { petPrescriptions } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { given, shortened, wholeText } from '../frame/form'
import { freeNumber } from '../frame/free-number'
import { addTimeline } from '../frame/timeline'
import type { PetRow, PrescriptionRow } from '../records'
import { activePet } from '../records/pets/read'

export type Medication = { name: string; dose: string; frequency: string; duration: string }

type Named = { pet_name: string; customer_name: string }
export type PrescriptionListRow = PrescriptionRow & Named & { medications: Medication[] }

/**
 * The tutor is the one stored with the prescription, not the pet's present one. Both are inner
 * joins, so a row without its pet or customer is not found.
 */
const named = `SELECT r.*, p.name AS pet_name, p.species, p.breed, c.name AS customer_name
  FROM petshop_prescriptions r JOIN customer_pets p ON p.id = r.pet_id JOIN customers c ON c.id = r.customer_id`

/** The latest first. */
export function listPrescriptions({ petId, status }: { petId?: number; status?: string } = {}): PrescriptionListRow[] {
  // A pet of 0 or an empty status switches that filter off. At most the 500 latest rows are
  // returned.
  return statement<PrescriptionRow & Named>(
    state.db,
    `${named} WHERE (@pet = 0 OR r.pet_id = @pet) AND (@status = '' OR r.status = @status)
     ORDER BY r.created_at DESC, r.id DESC LIMIT 500`,
  )
    .all({ pet: idOf(petId), status: shortened(status, 30) })
    .map(row => ({ ...row, medications: storedList<Medication>(row.medications_json) }))
}

export type PrescriptionForm = {
  petId: number
  /** Left empty, whoever is logged in. */
  veterinarianName?: string
  veterinarianCrmv: string
  title?: string
  medications: readonly Partial<Medication>[]
  instructions?: string
  notes?: string
  /** False leaves a draft. */
  issue?: boolean
}

/** Writes a prescription. It is never edited: whoever changes the treatment issues a new one. */
export function savePrescription(form: PrescriptionForm): PrescriptionRow {
  const { db, currentOperator: operator } = state
  const pet = activePet(given(form, 'pet_id'))
  if (!pet) throw new Error('Selecione um pet válido.')
  const crmv = shortened(given(form, 'veterinarian_crmv'), 50)
  // An empty name falls back to the operator. With nobody logged in either, the next line refuses
  // the form.
  const veterinarian = shortened(given(form, 'veterinarian_name') || operator?.name, 160)
  if (!crmv || !veterinarian) throw new Error('Informe médico-veterinário e CRMV.')
  // Entries without a name are dropped, so a blank row in the form does no harm as long as one
  // named medicine remains.
  const medications = listOf(form.medications)
    .map(medicationOf)
    .filter(({ name }) => name)
  if (!medications.length) throw new Error('Inclua ao menos um medicamento.')
  const instructions = wholeText(form.instructions, 5000, 'As instruções passam')
  const notes = wholeText(form.notes, 3000, 'As observações passam')

  const stamp = now()
  // Just an explicit false makes a draft; leaving the field out issues the prescription. This one
  // value sets both status and issued_at, so the two agree.
  const issuedAt = form.issue === false ? null : stamp
  // The free number is looked up in the same step that inserts the row using it, and the timeline
  // entry belongs to that step too.
  const prescription = durably(db, (): PrescriptionRow => {
    const number = freeNumber(petPrescriptions, 'prescription_number', 'RX-PET')
    // What the hash covers, together with instructions, notes and the issue moment. JSON.stringify
    // follows the order of the keys, so reordering them gives another hash for the same content.
    const frozen = { number, customerId: pet.customer_id, petId: pet.id, veterinarian, crmv, medications }
    const id = insertRow(db, petPrescriptions, {
      prescription_number: number,
      customer_id: pet.customer_id,
      pet_id: pet.id,
      veterinarian_id: operator?.id ?? null,
      veterinarian_name: veterinarian,
      veterinarian_crmv: crmv,
      title: shortened(form.title, 200) || 'Receita veterinária',
      medications_json: JSON.stringify(medications),
      instructions,
      notes,
      status: issuedAt ? 'issued' : 'draft',
      issued_at: issuedAt,
      document_hash: sha256(JSON.stringify({ ...frozen, instructions, notes, issuedAt })),
      sync_uuid: randomUUID(),
      created_at: stamp,
      updated_at: stamp,
    })
    addTimeline({
      customerId: pet.customer_id,
      petId: pet.id,
      type: 'prescription',
      title: `Receita ${number}`,
      description: `${veterinarian} • CRMV ${crmv}`,
      entity: { type: 'prescription', id },
    })
    // Read back from the table, so columns that the insert does not name are returned too.
    return statement<PrescriptionRow>(db, 'SELECT * FROM petshop_prescriptions WHERE id = ?').get(id)!
  })
  const { id, prescription_number: number, status, document_hash: hash } = prescription
  notePetChange('petshop.prescription.created', { id, number, status, hash })
  petshopChanged('da receita veterinária')
  return prescription
}

/**
 * Gives each medicine the same four text fields in the same order, whatever else the form sent.
 * Both the stored JSON and the hash are built from this shape.
 */
const medicationOf = ({ name, dose, frequency, duration }: Fields): Medication => ({
  name: textOf(name),
  dose: textOf(dose),
  frequency: textOf(frequency),
  duration: textOf(duration),
})

type Prescribed = PrescriptionRow & Named & Pick<PetRow, 'species' | 'breed'>

/**
 * Finds drafts as well as issued prescriptions, and throws rather than returning undefined, so
 * callers can use the row directly.
 */
export function knownPrescription(id: unknown): Prescribed {
  const prescription = statement<Prescribed>(state.db, `${named} WHERE r.id = ?`).get(idOf(id))
  if (!prescription) throw new Error('Receita não encontrada.')
  return prescription
}
