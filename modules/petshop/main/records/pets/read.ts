/*
 * Reads pets for the rest of the module: a pet with its tutor, a pet that may still be booked, or
 * the full record that the saving functions return. Both lookups of a single pet pass over rows
 * that isKept excludes, but they differ on a miss: knownPet throws, while activePet gives
 * undefined. petRecord starts with knownPet, so an unknown id ends there before any history is
 * read.
 */
import { idOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { isKept } from '../../frame/kept'
import type {
  AppointmentRow,
  ContactRow,
  DocumentRow,
  PetRow,
  PlanContractRow,
  PrescriptionRow,
  StayRow,
  TimelineRow,
  VaccinationRow,
  WeightRow,
} from '../../records'

export type Pet = PetRow & {
  customer_name: string
  customer_phone: string | null
  customer_whatsapp: string | null
  customer_email: string | null
  customer_document: string | null
}

/**
 * What the screens get after a save as well as on opening a pet, so a new list here reaches both.
 */
export type PetRecord = {
  pet: Pet
  contacts: ContactRow[]
  weights: WeightRow[]
  vaccinations: VaccinationRow[]
  appointments: (AppointmentRow & { professional_user_name: string; product_name: string })[]
  plans: (PlanContractRow & { plan_name: string })[]
  prescriptions: PrescriptionRow[]
  documents: DocumentRow[]
  stays: StayRow[]
  timeline: TimelineRow[]
}

/**
 * Also finds pets that are no longer active, so that their history stays readable. The tutor's row
 * must exist, because the join drops a pet without one.
 */
export function knownPet(id: unknown): Pet {
  const pet = statement<Pet>(
    state.db,
    `SELECT p.*, c.name AS customer_name, c.phone AS customer_phone, c.whatsapp AS customer_whatsapp,
       c.email AS customer_email, c.document AS customer_document
     FROM customer_pets p JOIN customers c ON c.id = p.customer_id WHERE p.id = ? AND ${isKept('p.')}`,
  ).get(idOf(id))
  if (!pet) throw new Error('Pet não encontrado.')
  return pet
}

/** One that still comes here: for others nothing is booked, prescribed or sold. */
export const activePet = (id: unknown): PetRow | undefined =>
  statement<PetRow>(state.db, `SELECT * FROM customer_pets WHERE id = ? AND active = 1 AND ${isKept()}`).get(idOf(id))

/** A pet's whole history, as everybody who looks after it sees it. */
export function petRecord(id: unknown): PetRecord {
  const pet = knownPet(id)
  // Binds the pet alone. The plans below need the tutor too and therefore have a statement of
  // their own.
  const read = <Row>(sql: string) => statement<Row, [object]>(state.db, sql).all({ pet: pet.id })
  const newest = 'created_at DESC, id DESC'
  // Contacts switched off, vaccinations cancelled and documents not active stay in their tables
  // but are left out here. Vaccinations sort by the next dose, or by the day of application where
  // none is due. A plan shows if the tutor holds it or if its list names this pet; json_valid
  // turns a broken list into an empty one, since json_each would fail the whole read. The longer
  // histories are capped, the timeline at 300 lines.
  return {
    pet,
    contacts: read(
      `SELECT * FROM petshop_pet_contacts WHERE pet_id = @pet AND active = 1
       ORDER BY emergency_contact DESC, authorized_pickup DESC, pdv_fold(name), id`,
    ),
    weights: read(
      'SELECT * FROM petshop_weight_history WHERE pet_id = @pet ORDER BY measured_at DESC, id DESC LIMIT 100',
    ),
    vaccinations: read(
      `SELECT * FROM petshop_vaccinations WHERE pet_id = @pet AND status <> 'cancelled'
       ORDER BY COALESCE(NULLIF(next_due_date, ''), application_date) DESC, id DESC`,
    ),
    appointments: read(
      `SELECT a.*, COALESCE(u.name, '') AS professional_user_name, COALESCE(product.name, '') AS product_name
       FROM petshop_appointments a LEFT JOIN users u ON u.id = a.professional_id
         LEFT JOIN products product ON product.id = a.product_id
       WHERE a.pet_id = @pet AND ${isKept('a.')} ORDER BY a.starts_at DESC, a.id DESC LIMIT 200`,
    ),
    plans: statement<PlanContractRow & { plan_name: string }>(
      state.db,
      `SELECT k.*, plan.name AS plan_name FROM petshop_plan_contracts k
         JOIN petshop_service_plans plan ON plan.id = k.plan_id
       WHERE k.customer_id = @tutor OR EXISTS (
         SELECT 1 FROM json_each(iif(json_valid(k.pet_ids_json), k.pet_ids_json, '[]')) WHERE value = @pet)
       ORDER BY k.created_at DESC, k.id DESC`,
    ).all({ pet: pet.id, tutor: pet.customer_id }),
    prescriptions: read(`SELECT * FROM petshop_prescriptions WHERE pet_id = @pet ORDER BY ${newest}`),
    documents: read(`SELECT * FROM petshop_documents WHERE pet_id = @pet AND status = 'active' ORDER BY ${newest}`),
    stays: read('SELECT * FROM petshop_stays WHERE pet_id = @pet ORDER BY checkin_at DESC, id DESC LIMIT 200'),
    timeline: read(`SELECT * FROM petshop_timeline WHERE pet_id = @pet ORDER BY ${newest} LIMIT 300`),
  }
}
