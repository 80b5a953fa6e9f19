/*
 * Books a customer for a service and, if something is to be paid ahead, records that sum as a
 * receivable. The request is checked and the amounts are worked out first; then the booking, the
 * receivable and the new revision are written in one transaction. The answer is the dashboard,
 * read after the commit.
 */
import { calendarDay } from '../../../common/dates'
import { numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { productById } from '../../catalog/product-rows'
import type { customers } from '../../database/schema/customers'
import { accounts } from '../../database/schema/finance'
import { serviceAppointments } from '../../database/schema/service'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { state } from '../../frame/state'
import { requireOperator } from '../../team/operator'
import { serviceDashboard } from './dashboard'

/**
 * Total, deposit and duration override what the service itself says; left empty, they fall back to
 * it.
 */
export type AppointmentRequest = {
  customer_id: number
  service_id: number
  professional_id?: number | null
  start_at: string
  duration_minutes?: number | string
  deposit_percent?: number | string
  total?: number | string
  notes?: string
}

export const customerById = (id: unknown): RowOf<typeof customers> | undefined =>
  statement<RowOf<typeof customers>>(state.db, 'SELECT * FROM customers WHERE id = ?').get(Number(id) || 0)

/**
 * Caps at 100, so a deposit cannot exceed the total: 150 counts as 100.
 */
export const percentOf = (value: unknown): number => Math.min(100, positive(value))

/** The first that was given; an empty field was not. */
const first = (...values: unknown[]) => values.find(value => textOf(value) !== '')

/** Puts somebody into the book. What is paid ahead waits among the receivables. */
export function saveAppointment(request: AppointmentRequest) {
  requireOperator()
  const start = textOf(request.start_at)
  // The day serves twice: it proves that the start holds a date, and it becomes the due date of
  // the deposit.
  const day = calendarDay(start)
  if (!day) throw new Error('Informe a data e o horário.')
  const customer = customerById(request.customer_id)
  const service = productById(Number(request.service_id) || 0)
  if (!customer || !service) throw new Error('Selecione o cliente e o serviço.')
  const { db } = state
  // A professional is optional. An id that finds nobody is stored as null with an empty name and
  // does not stop the booking.
  const professional = statement<{ id: number; name: string }>(db, 'SELECT id, name FROM vendors WHERE id = ?').get(
    Number(request.professional_id) || 0,
  )

  const total = soundAmount(positive(first(request.total, service.price)))
  const depositPercent = percentOf(first(request.deposit_percent, service.appointment_deposit_percent))
  // A total of 80 at 25 % gives 20.
  const deposit = roundCurrency((total * depositPercent) / 100)
  // A length that comes to 0 turns into 30 minutes first; the floor then lifts short ones, so 2
  // becomes 5.
  const duration = Math.max(5, numberOf(first(request.duration_minutes, service.service_duration_minutes)) || 30)
  const stamps = { created_at: now(), updated_at: now() }

  db.transaction(() => {
    insertRow(db, serviceAppointments, {
      customer_id: customer.id,
      service_id: service.id,
      professional_id: professional?.id ?? null,
      customer_name: customer.name,
      service_name: service.name,
      professional_name: professional?.name ?? '',
      start_at: start,
      duration_minutes: duration,
      total,
      deposit_percent: depositPercent,
      deposit_amount: deposit,
      notes: textOf(request.notes),
      ...stamps,
    })
    // Without a deposit there is a booking but no receivable, not one of 0.
    if (deposit > 0)
      insertRow(db, accounts, {
        type: 'receivable',
        description: `Entrada agendamento - ${service.name}`,
        person: customer.name,
        amount: deposit,
        due_date: day,
        category: 'Agendamento',
        customer_id: customer.id,
        payment_method: 'A definir',
        ...stamps,
      })
    bumpDataRevision('appointment')
  }).immediate()
  return serviceDashboard()
}
