/*
 * Saves a booked service for a pet, whether new or changed. The form is read into a partial row,
 * and that row laid over the stored one is what the checks look at, while only the partial row and
 * the pet's owner are written. The check of the professional's time, the write and the history
 * line run in one transaction. The audit note and the change signal follow once it has committed.
 */
import { type Fields, idOf, positive, textOf } from '../../../../common/fields'
import { isRecord, storedRecord } from '../../../../common/json'
import { petAppointments } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { readForm, referenceOf, shortened } from '../frame/form'
import { freeNumber } from '../frame/free-number'
import { isKept } from '../frame/kept'
import { storeRecord } from '../frame/store-record'
import { addTimeline } from '../frame/timeline'
import type { AppointmentRow, AppointmentStatus } from '../records'
import { type Appointment, knownAppointment } from './appointments'
import { amountOf, petOfTutor } from './booking'
import { agendaMoment, hourText, minutesAfter } from './moments'

const columns = {
  product_id: referenceOf,
  professional_id: referenceOf,
  professional_name: 160,
  service_name: 180,
  starts_at: agendaMoment,
  ends_at: agendaMoment,
  duration_minutes: (value: unknown) => Math.trunc(positive(value)),
  // An empty status in the form means 'scheduled', for a stored booking too. A stored booking
  // keeps its status only if the form leaves the field out, since readForm then skips this reader.
  status: (value: unknown) => (shortened(value, 30) || 'scheduled') as AppointmentStatus,
  source: (value: unknown) => shortened(value, 30) || 'desktop',
  total: amountOf,
  deposit: amountOf,
  room: 80,
  notes: 3000,
  // An object is written as it is. Anything else, such as the JSON text of a row that is sent
  // back, goes through storedRecord first.
  consent_json: (value: unknown) => JSON.stringify(isRecord(value) ? value : storedRecord(value)),
} as const

/** Books a service for a pet, or changes what was booked. */
export function saveAppointment(form: Fields): Appointment {
  // Without an id this stays undefined, which makes petOfTutor ask for an active pet, readForm
  // fill every column and storeRecord insert instead of update.
  const stored = idOf(form.id) ? knownAppointment(form.id) : undefined
  const whom = petOfTutor(form, stored)
  const row = readForm<AppointmentRow>(namedAsStored(form), columns, stored)
  // A form with just an id and notes gives a row with just notes; the hours and the service to be
  // checked then come from the stored booking.
  const booked = { ...stored, ...row } as AppointmentRow
  if (!booked.starts_at || !booked.service_name) throw new Error('Informe serviço, data e horário.')
  // Both are texts like "2026-07-31T14:30", so comparing them compares the hours. An equal end is
  // refused, an empty one is allowed: the duration then decides.
  if (booked.ends_at && booked.ends_at <= booked.starts_at)
    throw new Error('O término do atendimento precisa ser depois do início.')

  // A throw from any step undoes them all, so no booking is left without its history line.
  const id = state.db.transaction(() => {
    assertFree(booked)
    const appointmentId = storeRecord(petAppointments, stored, { ...row, ...whom }, () => ({
      appointment_number: freeNumber(petAppointments, 'appointment_number', 'PET'),
    }))
    addTimeline({
      customerId: whom.customer_id,
      petId: whom.pet_id,
      type: stored ? 'appointment_updated' : 'appointment_created',
      title: stored ? 'Agendamento atualizado' : 'Agendamento criado',
      description: `${booked.service_name} • ${hourText(booked.starts_at)}`,
      entity: { type: 'appointment', id: appointmentId },
    })
    return appointmentId
  })()
  notePetChange('petshop.appointment.saved', { appointmentId: id, petId: whom.pet_id })
  petshopChanged('da agenda Pet Shop')
  return knownAppointment(id)
}

/** The form begins with an empty service beside the stored one, and calls the consents by a name of their own. */
const namedAsStored = ({ serviceName, consent, ...form }: Fields): Fields => ({
  ...form,
  ...(textOf(serviceName) && { service_name: serviceName }),
  ...(consent !== undefined && { consent_json: consent }),
})

/**
 * The least time that a booking without an end takes up, even if its duration is 0. The query and
 * the new booking's own end must both use it.
 */
const leastMinutes = 30

/** These need nobody's time. Until it is collected, a pet that is ready still does. */
const over: readonly AppointmentStatus[] = ['cancelled', 'no_show', 'completed']

/** Somebody who bathes one dog can't groom another. */
function assertFree(booked: AppointmentRow): void {
  const { id = 0, professional_id, starts_at, ends_at, duration_minutes } = booked
  if (!professional_id || over.includes(booked.status)) return
  // Two bookings clash if each starts before the other ends. A stored one at 14:00 with 20 minutes
  // and no end counts until 14:30: a new one at 14:15 is refused, one at 14:30 passes. The
  // strftime pattern must give the same form as the stored texts, or the comparison goes wrong.
  const other = statement<string>(
    state.db,
    `SELECT appointment_number FROM petshop_appointments
     WHERE professional_id = @professional_id AND id <> @id AND ${isKept()}
       AND status NOT IN (${over.map(status => `'${status}'`).join(', ')}) AND starts_at < @end
       AND COALESCE(NULLIF(ends_at, ''), strftime('%Y-%m-%dT%H:%M', starts_at,
         '+' || max(duration_minutes, ${leastMinutes}) || ' minutes')) > @starts_at
     ORDER BY starts_at LIMIT 1`,
  )
    .pluck()
    .get({
      id,
      professional_id,
      starts_at,
      end: ends_at || minutesAfter(starts_at, Math.max(duration_minutes, leastMinutes)),
    })
  if (other) throw new Error(`O profissional já possui o agendamento ${other} neste horário.`)
}
