import { shiftDate } from '../../../../common/dates'
import { inPieces, type Work } from '../../../../main/database/in-pieces'
import { statement } from '../../../../main/database/statements'
import { businessDate, now } from '../../../../main/frame/clock'
import { createCompanyGate } from '../../../../main/frame/company-gate'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { inTurns, withCheck } from '../../../../main/frame/turns'
import { petshopChanged } from '../frame/changed'
import { petshopCompany } from '../frame/company'
import type { AppointmentRow, NotificationRuleRow, VaccinationRow } from '../records'
import { type NewNotification, queueNotification } from './queue'
import { channelsOf, type MessageValues, ruleMessage } from './rules'

export type ScanResult = { ok: true; created: number; checked: number; at: string }

const daysAhead = 7

const oneAtATime = createCompanyGate()

/** Queues what tutors should hear of in the next days. Each is made once, whatever became of it. */
export const scanReminders = (): Promise<ScanResult> =>
  oneAtATime(async () => {
    const company = tenantRequestContext()
    const found = await inTurns(withCheck(queueDue(), () => assertTenantRequestContext(company)))
    petshopChanged('da varredura de lembretes Pet Shop')
    return { ok: true, ...found, at: now() }
  })

type Tutor = { pet_name: string; customer_name: string; customer_id: number; phone: string | null }

/** Nobody wants to read about an animal that is gone. */
const living = `p.active = 1 AND COALESCE(p.deleted_at, '') = '' AND COALESCE(p.deceased_at, '') = ''`
const tutor = "p.name AS pet_name, c.name AS customer_name, COALESCE(NULLIF(c.whatsapp, ''), c.phone) AS phone"

/** A later dose of the same vaccine ends the waiting for the former one. */
const dueVaccination = `SELECT v.*, p.customer_id, ${tutor} FROM petshop_vaccinations v
  JOIN customer_pets p ON p.id = v.pet_id JOIN customers c ON c.id = p.customer_id
  WHERE v.id = ? AND ${living} AND NOT EXISTS (
    SELECT 1 FROM petshop_vaccinations later WHERE later.pet_id = v.pet_id AND later.status <> 'cancelled'
      AND later.application_date > v.application_date AND pdv_fold(later.vaccine_name) = pdv_fold(v.vaccine_name))`

const dueAppointment = `SELECT a.*, ${tutor} FROM petshop_appointments a
  JOIN customer_pets p ON p.id = a.pet_id JOIN customers c ON c.id = a.customer_id WHERE a.id = ? AND ${living}`

function* queueDue(): Work<{ created: number; checked: number }> {
  const { db } = state
  const today = businessDate()
  const soon = shiftDate(today, daysAhead)
  const empresa = petshopCompany().name
  const rules = new Map(
    statement<NotificationRuleRow>(db, 'SELECT * FROM petshop_notification_rules WHERE enabled = 1')
      .all()
      .map(rule => [rule.event_code, rule]),
  )
  let created = 0
  let checked = 0

  type Due = Tutor & { pet_id: number; sync_uuid: string }
  /** One message for each way to the tutor. */
  const remind = (event: string, due: Due, { date, usual, values, ...message }: NewReminder): void => {
    const rule = rules.get(event)
    if (!rule) return
    for (const channel of channelsOf(rule)) {
      // Another computer may remind of the same: by this name all of them, and the cloud, know it for one message.
      const dedupeKey = [event, message.entityType, due.sync_uuid, channel, date].join(':')
      const { isNew } = queueNotification(
        {
          ...message,
          eventCode: event,
          entityId: due.sync_uuid,
          customerId: due.customer_id,
          petId: due.pet_id,
          channel,
          recipient: due.phone ?? '',
          message: ruleMessage(rule, usual, { empresa, tutor: due.customer_name, pet: due.pet_name, ...values }),
          dedupeKey,
        },
        uuidOf(dedupeKey),
      )
      if (isNew) created += 1
    }
  }

  const vaccination = statement<VaccinationRow & Due>(db, dueVaccination)
  const vaccinations = statement<number>(
    db,
    `SELECT id FROM petshop_vaccinations WHERE next_due_date <> '' AND next_due_date <= ? AND status <> 'cancelled'`,
  )
  yield* inPieces(db, vaccinations.pluck().all(soon), id => {
    const due = vaccination.get(id)
    if (!due) return
    checked += 1
    const { vaccine_name: vaccine, next_due_date: date, pet_name: pet } = due
    const isOver = date < today
    remind(isOver ? 'vaccine_overdue' : 'vaccine_due', due, {
      date,
      entityType: 'vaccination',
      title: `${pet}: ${vaccine}`,
      usual: `${due.customer_name}, a vacina ${vaccine} de ${pet} ${isOver ? 'está vencida' : `vence em ${date}`}.`,
      values: { data: date, servico: vaccine },
      metadata: { category: 'health_reminder' },
    })
  })
  yield

  const appointment = statement<AppointmentRow & Due>(db, dueAppointment)
  const appointments = statement<number>(
    db,
    `SELECT id FROM petshop_appointments WHERE starts_at >= ? AND starts_at < ?
       AND status IN ('scheduled', 'confirmed') AND COALESCE(deleted_at, '') = ''`,
  )
  yield* inPieces(db, appointments.pluck().all(today, shiftDate(soon, 1)), id => {
    const due = appointment.get(id)
    if (!due) return
    checked += 1
    const { service_name: service, starts_at: startsAt, pet_name: pet } = due
    const date = startsAt.slice(0, 10)
    remind('appointment_reminder', due, {
      date,
      entityType: 'appointment',
      title: `Lembrete: ${service}`,
      usual: `${due.customer_name}, ${pet} tem ${service} em ${startsAt}.`,
      values: { data: date, hora: startsAt.slice(11, 16), servico: service },
      metadata: { category: 'appointment' },
    })
  })
  return { created, checked }
}

type NewReminder = Required<Pick<NewNotification, 'entityType' | 'title' | 'metadata'>> & {
  date: string
  usual: string
  values: MessageValues
}

/** The same name for the same reminder, whoever makes it. */
const uuidOf = (key: string): string => sha256(key).replace(/^(.{8})(.{4})(.{3})(.{3})(.{12}).*$/, '$1-$2-4$3-a$4-$5')
