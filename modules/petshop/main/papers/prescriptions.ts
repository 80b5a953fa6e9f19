import { randomUUID } from 'node:crypto'
import { type Fields, idOf, listOf, textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { escapeHtml } from '../../../../common/text'
import { durably } from '../../../../main/database/durable'
import { petPrescriptions } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { formatBusinessDateTime, now } from '../../../../main/frame/clock'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { petshopCompany } from '../frame/company'
import { petshopSheet } from '../frame/document'
import { addTimeline } from '../frame/timeline'
import type { PetRow, PrescriptionRow } from '../records'
import { freeNumber } from '../records/free-number'

export type Medication = { name: string; dose: string; frequency: string; duration: string }

type Named = { pet_name: string; customer_name: string }
export type PrescriptionListRow = PrescriptionRow & Named & { medications: Medication[] }

const named = `SELECT r.*, p.name AS pet_name, p.species, p.breed, c.name AS customer_name
  FROM petshop_prescriptions r JOIN customer_pets p ON p.id = r.pet_id JOIN customers c ON c.id = r.customer_id`

/** The latest first. */
export function listPrescriptions({ petId, status }: { petId?: number; status?: string } = {}): PrescriptionListRow[] {
  return statement<PrescriptionRow & Named>(
    state.db,
    `${named} WHERE (@pet = 0 OR r.pet_id = @pet) AND (@status = '' OR r.status = @status)
     ORDER BY r.created_at DESC, r.id DESC LIMIT 500`,
  )
    .all({ pet: idOf(petId), status: textOf(status).slice(0, 30) })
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
  const given: Fields = form ?? {}
  const { db, currentOperator: operator } = state
  const pet = statement<PetRow>(
    db,
    "SELECT * FROM customer_pets WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''",
  ).get(idOf(given.petId ?? given.pet_id))
  if (!pet) throw new Error('Selecione um pet válido.')
  const crmv = textOf(given.veterinarianCrmv ?? given.veterinarian_crmv).slice(0, 50)
  const veterinarian = textOf((given.veterinarianName ?? given.veterinarian_name) || operator?.name).slice(0, 160)
  if (!crmv || !veterinarian) throw new Error('Informe médico-veterinário e CRMV.')
  const medications = listOf(given.medications)
    .map(medicationOf)
    .filter(({ name }) => name)
  if (!medications.length) throw new Error('Inclua ao menos um medicamento.')

  const stamp = now()
  const issuedAt = given.issue === false ? null : stamp
  const instructions = wholeText(given.instructions, 5000, 'As instruções')
  const notes = wholeText(given.notes, 3000, 'As observações')
  const prescription = durably(db, (): PrescriptionRow => {
    const number = freeNumber(petPrescriptions, 'prescription_number', 'RX-PET')
    const frozen = { number, customerId: pet.customer_id, petId: pet.id, veterinarian, crmv, medications }
    const id = insertRow(db, petPrescriptions, {
      prescription_number: number,
      customer_id: pet.customer_id,
      pet_id: pet.id,
      veterinarian_id: operator?.id ?? null,
      veterinarian_name: veterinarian,
      veterinarian_crmv: crmv,
      title: textOf(given.title).slice(0, 200) || 'Receita veterinária',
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
    return statement<PrescriptionRow>(db, 'SELECT * FROM petshop_prescriptions WHERE id = ?').get(id)!
  })
  const { id, prescription_number: number, status, document_hash: hash } = prescription
  notePetChange('petshop.prescription.created', { id, number, status, hash })
  petshopChanged('da receita veterinária')
  return prescription
}

/** Half of what a veterinarian wrote would be another treatment. */
function wholeText(typed: unknown, longest: number, what: string): string {
  const text = textOf(typed)
  if (text.length > longest)
    throw new Error(`${what} passam de ${longest.toLocaleString('pt-BR')} caracteres. Encurte o texto e salve de novo.`)
  return text
}

const medicationOf = ({ name, dose, frequency, duration }: Fields): Medication => ({
  name: textOf(name),
  dose: textOf(dose),
  frequency: textOf(frequency),
  duration: textOf(duration),
})

export function prescriptionPaper(asked: unknown) {
  const row = statement<PrescriptionRow & Named & Pick<PetRow, 'species' | 'breed'>>(
    state.db,
    `${named} WHERE r.id = ?`,
  ).get(idOf(asked))
  if (!row) throw new Error('Receita não encontrada.')
  const kind = [row.species, row.breed].filter(Boolean).join(' • ')
  const lines = listOf(row.medications_json).map(
    ({ name, dose, frequency, duration }) =>
      `<tr>${[name, dose, frequency, duration].map(text => `<td>${escapeHtml(text)}</td>`).join('')}</tr>`,
  )
  const titles = ['Medicamento', 'Dose', 'Frequência', 'Duração'].map(title => `<th>${title}</th>`)
  const issued = row.issued_at ? formatBusinessDateTime(row.issued_at) : 'rascunho'
  const html = petshopSheet({
    title: row.title,
    subtitle: row.prescription_number,
    company: petshopCompany(),
    sections: [
      {
        title: 'Paciente',
        html: [
          ['Pet', row.pet_name],
          ['Tutor', row.customer_name],
          ['Espécie/Raça', kind],
        ]
          .map(([label, value]) => `<p><b>${label}:</b> ${escapeHtml(value)}</p>`)
          .join(''),
      },
      {
        title: 'Prescrição',
        html: `<table><thead><tr>${titles.join('')}</tr></thead><tbody>${lines.join('')}</tbody></table>
<p>${escapeHtml(row.instructions)}</p>`,
      },
      {
        title: 'Médico-veterinário',
        text: `${row.veterinarian_name}\nCRMV ${row.veterinarian_crmv}\nEmitida em ${issued}\nHash: ${row.document_hash}`,
      },
    ],
    footer: 'Receita versionada; alterações exigem nova emissão.',
  })
  return { id: row.id, number: row.prescription_number, html }
}
