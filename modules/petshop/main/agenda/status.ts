import { type Fields, textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { petStatusLabel } from '../../common/status-labels'
import { notePetChange, petshopChanged } from '../frame/changed'
import { addTimeline } from '../frame/timeline'
import type { AppointmentRow, AppointmentStatus, StayStatus } from '../records'
import { shortened } from '../records/form'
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

const isAppointmentStatus = (status: string): status is AppointmentStatus => Object.hasOwn(appointmentStatuses, status)
const isStayStatus = (status: string): status is StayStatus => stayStatuses.some(known => known === status)

/** What is said about a step stands below what was noted before. */
const step = `status = @status, revision = revision + 1, updated_at = @at,
  notes = iif(@notes = '', notes, trim(notes || char(10) || @notes))`

export function setAppointmentStatus(form: Fields): Appointment {
  const status = textOf(form.status)
  if (!isAppointmentStatus(status)) throw new Error('Status de agendamento inválido.')
  const { id, customer_id, pet_id } = knownAppointment(form.id)
  const reached = appointmentStatuses[status]
  const notes = shortened(form.notes, 1000)
  state.db.transaction(() => {
    statement(
      state.db,
      `UPDATE petshop_appointments SET ${step} ${reached ? `, ${reached} = COALESCE(NULLIF(${reached}, ''), @at)` : ''}
       WHERE id = @id`,
    ).run({ id, status, notes, at: now() })
    addTimeline({
      customerId: customer_id,
      petId: pet_id,
      type: 'appointment_status',
      title: `Atendimento: ${petStatusLabel(status)}`,
      description: notes,
      entity: { type: 'appointment', id },
    })
  })()
  notePetChange('petshop.appointment.status', { id, status })
  petshopChanged('do status do atendimento')
  return knownAppointment(id)
}

export function setStayStatus(form: Fields): Stay {
  const status = textOf(form.status)
  if (!isStayStatus(status)) throw new Error('Status de hospedagem inválido.')
  const { id, customer_id, pet_id } = knownStay(form.id)
  const notes = shortened(form.notes, 1000)
  state.db.transaction(() => {
    statement(state.db, `UPDATE petshop_stays SET ${step} WHERE id = @id`).run({ id, status, notes, at: now() })
    addTimeline({
      customerId: customer_id,
      petId: pet_id,
      type: 'stay_status',
      title: `Hospedagem: ${petStatusLabel(status)}`,
      description: notes,
      entity: { type: 'stay', id },
    })
  })()
  petshopChanged('do status da hospedagem')
  return knownStay(id)
}
