import { dayText } from '../../../../common/dates'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { petshopCompany } from '../frame/company'
import { isKept } from '../frame/kept'
import type { AppointmentRow, NotificationRow, NotificationRuleRow, VaccinationRow } from '../records'
import { awaitedVaccines, isHere } from '../records/pets/awaited-vaccines'
import type { ConsentCategory } from '../records/tutors/consents'
import type { PetEvent } from './first-rules'
import { ruleFor } from './rules'

/* What tutors are reminded of: a vaccine that falls due, and a day on which their pet is expected. */

/** By `sync_uuid` all computers, and the cloud, know the record that it is about. */
type Due = { sync_uuid: string; pet_id: number; customer_id: number; pet_name: string; customer_name: string }

type Place = 'empresa' | 'tutor' | 'pet' | 'data' | 'hora' | 'servico'

export type Reminder = {
  event: PetEvent
  entityType: 'vaccination' | 'appointment'
  category: ConsentCategory
  due: Due
  date: string
  title: string
  /** What is said where the shop has no words of its own. */
  usual: string
  /** For the places in the shop's own words: "{tutor}". */
  values: Partial<Record<Place, string>>
}

const names = 'p.name AS pet_name, c.name AS customer_name'

/** Nothing where nobody waits for this dose any more. */
export function vaccinationReminder(id: number, today: string): Reminder | undefined {
  const due = statement<VaccinationRow & Due>(
    state.db,
    `SELECT v.*, p.customer_id, ${names} FROM ${awaitedVaccines} AND v.id = ?`,
  ).get(id)
  if (!due) return undefined
  const { vaccine_name: vaccine, next_due_date: date, pet_name: pet } = due
  const isOver = date < today
  return {
    event: isOver ? 'vaccine_overdue' : 'vaccine_due',
    entityType: 'vaccination',
    category: 'health_reminder',
    due,
    date,
    title: `${pet}: ${vaccine}`,
    usual: `${due.customer_name}, a vacina ${vaccine} de ${pet} ${isOver ? 'está vencida' : `vence em ${dayText(date)}`}.`,
    values: { data: dayText(date), servico: vaccine },
  }
}

/** Nothing where the pet is not expected any more. */
export function appointmentReminder(id: number, today: string): Reminder | undefined {
  const due = statement<AppointmentRow & Due>(
    state.db,
    `SELECT a.*, ${names} FROM petshop_appointments a
       JOIN customer_pets p ON p.id = a.pet_id JOIN customers c ON c.id = a.customer_id
     WHERE a.id = ? AND a.starts_at >= ? AND a.status IN ('scheduled', 'confirmed')
       AND ${isKept('a.')} AND ${isHere('p')}`,
  ).get(id, today)
  if (!due) return undefined
  const { service_name: service, starts_at: startsAt, pet_name: pet } = due
  const [date, hora] = [startsAt.slice(0, 10), startsAt.slice(11, 16)]
  return {
    event: 'appointment_reminder',
    entityType: 'appointment',
    category: 'appointment',
    due,
    date,
    title: `Lembrete: ${service}`,
    usual: `${due.customer_name}, ${pet} tem ${service} em ${dayText(date)} às ${hora}.`,
    values: { data: dayText(date), hora, servico: service },
  }
}

/** One reminder for each record, day and way to the tutor, whichever computer makes it. */
export const keyOf = ({ event, entityType, due, date }: Reminder, channel: string): string =>
  [event, entityType, due.sync_uuid, channel, date].join(':')

/** The shop's own words, where it has any; a name that is no place stays as it was typed. */
export function wordsOf(
  { due, usual, values }: Reminder,
  rule: NotificationRuleRow | undefined,
  empresa = petshopCompany().name,
): string {
  if (!rule?.message_template) return usual
  const known: Reminder['values'] = { empresa, tutor: due.customer_name, pet: due.pet_name, ...values }
  return rule.message_template.replace(
    /\{(empresa|tutor|pet|data|hora|servico)\}/g,
    (_, place: Place) => known[place] ?? '',
  )
}

const makers = new Map([
  ['vaccine_due', { table: 'petshop_vaccinations', make: vaccinationReminder }],
  ['vaccine_overdue', { table: 'petshop_vaccinations', make: vaccinationReminder }],
  ['appointment_reminder', { table: 'petshop_appointments', make: appointmentReminder }],
])

/**
 * What a queued message has to say today, for the bath may have been moved to another hour since. Nothing where its reason
 * is gone or has another day, of which the next reminder tells. What somebody wrote themselves stays as it is.
 */
export function wordsToday(row: NotificationRow): { title: string; message: string } | undefined {
  const { event_code: event, entity_id: entity, channel, dedupe_key: key } = row
  const maker = makers.get(event)
  const id =
    maker && statement<number>(state.db, `SELECT id FROM ${maker.table} WHERE sync_uuid = ?`).pluck().get(entity)
  if (!maker || id === undefined) return row
  const reminder = maker.make(id, businessDate())
  if (!reminder || keyOf(reminder, channel) !== key) return undefined
  return { title: reminder.title, message: wordsOf(reminder, ruleFor(event)) }
}

/** Of a row of `petshop_notifications`: a reminder that waits, for a pet that comes no more. */
export const remindsOfNobody = `status = 'pending' AND event_code IN ('${[...makers.keys()].join("', '")}')
  AND EXISTS (SELECT 1 FROM customer_pets p WHERE p.id = pet_id AND NOT (${isHere('p')}))`
