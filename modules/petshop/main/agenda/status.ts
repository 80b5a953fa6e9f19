/*
 * Moves an appointment or a stay to another status. Both setters check the status first, look up
 * the record, and leave the writing to one shared step that updates the row and adds to the pet's
 * history in a single transaction. They then signal the change and answer with the record read
 * afresh. No order between statuses is enforced: any known one may follow any other.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { petStatusLabel } from '../../common/status-labels'
import { notePetChange, petshopChanged } from '../frame/changed'
import { shortened } from '../frame/form'
import { addTimeline } from '../frame/timeline'
import type { AppointmentRow, AppointmentStatus, StayStatus } from '../records'
import { type Appointment, knownAppointment } from './appointments'
import { knownStay, type Stay } from './stays'

/** Each with the column that remembers when it was first reached. */
const appointmentStatuses: Readonly<Record<AppointmentStatus, keyof AppointmentRow | undefined>> = {
  scheduled: undefined,
  confirmed: undefined,
  checked_in: 'checked_in_at',
  in_service: 'started_at',
  pickup_ready: 'completed_at',
  completed: 'completed_at',
  cancelled: 'cancelled_at',
  no_show: undefined,
}

const stayStatuses: readonly StayStatus[] = [
  'reserved',
  'checked_in',
  'in_stay',
  'pickup_ready',
  'checked_out',
  'cancelled',
]

/**
 * Object.hasOwn looks at the table's own keys, so an inherited name such as "toString" is no
 * status.
 */
const isAppointmentStatus = (status: string): status is AppointmentStatus => Object.hasOwn(appointmentStatuses, status)
const isStayStatus = (status: string): status is StayStatus => stayStatuses.some(known => known === status)

export function setAppointmentStatus(form: Fields): Appointment {
  const status = textOf(form.status)
  if (!isAppointmentStatus(status)) throw new Error('Status de agendamento inválido.')
  const appointment = knownAppointment(form.id)
  // The column comes from the table above, never from the form, since takeStep puts it into the
  // SQL text.
  takeStep(appointment, status, form, {
    table: 'petshop_appointments',
    entity: 'appointment',
    title: 'Atendimento',
    reached: appointmentStatuses[status],
  })
  notePetChange('petshop.appointment.status', { id: appointment.id, status })
  petshopChanged('do status do atendimento')
  return knownAppointment(appointment.id)
}

export function setStayStatus(form: Fields): Stay {
  const status = textOf(form.status)
  if (!isStayStatus(status)) throw new Error('Status de hospedagem inválido.')
  const stay = knownStay(form.id)
  // No column is named for the first time a status is reached, so a stay gets just its status,
  // notes, revision and time of change.
  takeStep(stay, status, form, { table: 'petshop_stays', entity: 'stay', title: 'Hospedagem' })
  petshopChanged('do status da hospedagem')
  return knownStay(stay.id)
}

/**
 * What differs between the two kinds. `table` and `reached` become part of the SQL text and can't
 * be bound, so they must stay names fixed in the code.
 */
type Kind = {
  table: 'petshop_appointments' | 'petshop_stays'
  entity: 'appointment' | 'stay'
  title: string
  /** Keeps the moment of the first time. */
  reached?: string
}

/** Writes the step and tells the pet's history. What is said about it stands below what was noted before. */
function takeStep(
  { id, customer_id, pet_id }: Appointment | Stay,
  status: AppointmentStatus | StayStatus,
  form: Fields,
  { table, entity, title, reached }: Kind,
): void {
  const notes = shortened(form.notes, 1000)
  // The row and its history line are stored together or not at all.
  state.db.transaction(() => {
    // Notes "Calmo" and a new "Comeu bem" become two lines; an empty note leaves the old ones
    // alone. A time already reached is kept: if pickup_ready set completed_at at 15:00, completed
    // at 16:00 doesn't move it.
    statement(
      state.db,
      `UPDATE ${table} SET status = @status, revision = revision + 1, updated_at = @at,
         notes = iif(@notes = '', notes, trim(notes || char(10) || @notes))
         ${reached ? `, ${reached} = COALESCE(NULLIF(${reached}, ''), @at)` : ''}
       WHERE id = @id`,
    ).run({ id, status, notes, at: now() })
    // The history gets the new note alone, not the whole text gathered in the row.
    addTimeline({
      customerId: customer_id,
      petId: pet_id,
      type: `${entity}_status`,
      title: `${title}: ${petStatusLabel(status)}`,
      description: notes,
      entity: { type: entity, id },
    })
  })()
}
