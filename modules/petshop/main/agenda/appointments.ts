import { type Fields, idOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import type { Page } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import { given, shortened } from '../frame/form'
import { isKept } from '../frame/kept'
import { petshopPage } from '../frame/pages'
import type { AppointmentRow } from '../records'
import { named, searchWithNames } from '../records/search'
import { daysOf } from './booking'

export type Appointment = AppointmentRow & { customer_name: string; pet_name: string }

export type AppointmentListRow = Appointment & {
  customer_phone: string | null
  customer_whatsapp: string | null
  species: string | null
  breed: string | null
  user_professional_name: string
}

const people = 'JOIN customers c ON c.id = b.customer_id JOIN customer_pets p ON p.id = b.pet_id'

/** Appointments with whom they are for; the caller says which, as `b`. */
export const appointmentsWith = `SELECT b.*, c.name AS customer_name, c.phone AS customer_phone,
    c.whatsapp AS customer_whatsapp, p.name AS pet_name, p.species, p.breed, COALESCE(u.name, '') AS user_professional_name
  FROM petshop_appointments b ${people} LEFT JOIN users u ON u.id = b.professional_id`

export function listAppointments(request: Fields = {}): Page<AppointmentListRow> {
  const { from, until } = daysOf(request)
  const status = shortened(request.status, 30)
  const professional = idOf(given(request, 'professional_id'))
  const pet = idOf(given(request, 'pet_id'))
  const search = searchWithNames(
    request.query,
    word => `instr(pdv_fold(b.service_name), ${word}) > 0 OR b.professional_id ${named('users', word)}`,
  )
  const conditions = [
    isKept('b.'),
    from && 'b.starts_at >= @from',
    until && 'b.starts_at < @until',
    status && 'b.status = @status',
    professional && 'b.professional_id = @professional',
    pet && 'b.pet_id = @pet',
    ...search.conditions,
  ]
  const where = `WHERE ${conditions.filter(Boolean).join(' AND ')}`
  const binds = { from, until, status, professional, pet, ...search.binds }
  const total = statement<number>(state.db, `SELECT COUNT(*) FROM petshop_appointments b ${where}`).pluck().get(binds)!
  return petshopPage(total, request, (limit, offset) =>
    statement<AppointmentListRow>(
      state.db,
      // Found and sorted in the index alone, before anything else of a row is read.
      `${appointmentsWith} WHERE b.id IN (SELECT b.id FROM petshop_appointments b ${where} ORDER BY b.starts_at, b.id
         LIMIT @limit OFFSET @offset) ORDER BY b.starts_at, b.id`,
    ).all({ ...binds, limit, offset }),
  )
}

export function knownAppointment(id: unknown): Appointment {
  const appointment = statement<Appointment>(
    state.db,
    `SELECT b.*, c.name AS customer_name, p.name AS pet_name FROM petshop_appointments b ${people}
     WHERE b.id = ? AND ${isKept('b.')}`,
  ).get(idOf(id))
  if (!appointment) throw new Error('Agendamento não encontrado.')
  return appointment
}
