import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'

let shop: Shop
let whom: { customerId: number; petId: number }
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-31T22:30:00-03:00' })
  const { id } = await shop.invoke('petshop:tutor:save', { name: 'Ana' })
  const { pet } = await shop.invoke('petshop:pet:save', { customerId: id, name: 'Rex' })
  whom = { customerId: id, petId: pet.id }
})
afterEach(() => shop.close())

const book = (form: Fields) =>
  shop.invoke('petshop:appointment:save', { ...whom, serviceName: 'Banho', professionalId: 1, ...form })
const stay = (checkinAt: string, checkoutAt: string, form: Fields = {}) =>
  shop.invoke('petshop:stay:save', { ...whom, checkinAt, checkoutAt, ...form })

test('nobody bathes two dogs at once', async () => {
  const first = await book({ startsAt: '2026-08-01T10:00', durationMinutes: 15 })
  expect(first.appointment_number).toMatch(/^PET-20260801-\d{7}$/)
  const taken = `O profissional já possui o agendamento ${first.appointment_number} neste horário.`
  await expect(book({ startsAt: '2026-08-01T10:00', durationMinutes: 60 })).rejects.toThrow(taken)
  await expect(book({ startsAt: '2026-08-01T09:00', endsAt: '2026-08-01T10:01' })).rejects.toThrow(taken)
  // A quarter of an hour is never enough for a dog.
  const next = await book({ startsAt: '2026-08-01T10:30' })
  expect(next.appointment_number).not.toBe(first.appointment_number)
  await book({ startsAt: '2026-08-01T10:00', professionalId: '' })
  await shop.invoke('petshop:appointment:status', { id: first.id, status: 'cancelled' })
  await book({ startsAt: '2026-08-01T10:00' })
})

test('an edited appointment keeps what its form leaves out, and its own hour', async () => {
  const first = await book({ startsAt: '2026-08-01T10:00', total: '80,00', notes: 'Laço' })
  const moved = await book({ ...first, serviceName: '', startsAt: '2026-08-01T10:15', professionalId: '' })
  expect(moved).toMatchObject({ service_name: 'Banho', total: 80, professional_id: null, revision: 2, notes: 'Laço' })
})

test('what is over can still be noted, though somebody else has its hour or its place', async () => {
  const bath = await book({ startsAt: '2026-08-01T10:00' })
  await shop.invoke('petshop:appointment:status', { id: bath.id, status: 'cancelled' })
  await book({ startsAt: '2026-08-01T10:00' })
  expect(await book({ id: bath.id, notes: 'Avisou' })).toMatchObject({ status: 'cancelled', notes: 'Avisou' })
  await expect(book({ id: bath.id, status: 'scheduled' })).rejects.toThrow('O profissional já possui')

  const guest = await stay('2026-08-01T14:00', '2026-08-03T10:00', { status: 'checked_out' })
  await stay('2026-08-02T14:00', '2026-08-03T10:00')
  expect(await shop.invoke('petshop:stay:save', { id: guest.id, notes: 'Saiu antes' })).toMatchObject({ revision: 2 })
})

test('a step remembers its first moment, and what was said stands below', async () => {
  const { id } = await book({ startsAt: '2026-08-01T10:00', notes: 'Laço' })
  const step = (status: string, notes = '') => shop.invoke('petshop:appointment:status', { id, status, notes })
  const { completed_at } = await step('pickup_ready', 'Pronto')
  shop.clock.advance(60_000)
  expect(await step('completed')).toMatchObject({ completed_at, notes: 'Laço\nPronto' })
  await expect(step('gone')).rejects.toThrow('Status de agendamento inválido.')
  await expect(shop.invoke('petshop:appointment:status', { id: 99, status: 'completed' })).rejects.toThrow(
    'Agendamento não encontrado.',
  )
})

test('a guest has one place at a time', async () => {
  const { stay_number } = await stay('2026-08-01T14:00', '2026-08-03T10:00', { feeding: ['Ração', ' '] })
  const cases = [
    ['2026-08-03T09:00', '2026-08-05T10:00', `O pet já possui a hospedagem ${stay_number} neste período.`],
    ['2026-08-10T10:00', '2026-08-10T10:00', 'Informe entrada e saída válidas para a hospedagem.'],
    ['2026-02-31T10:00', '2026-08-10T10:00', 'Informe entrada e saída válidas para a hospedagem.'],
  ] as const
  for (const [from, to, refusal] of cases) await expect(stay(from, to)).rejects.toThrow(refusal)
  const next = await stay('2026-08-03T10:00', '2026-08-05T10:00')
  expect(next.stay_number).not.toBe(stay_number)
  const on = async (from: string, to: string) => (await shop.invoke('petshop:stays:list', { from, to })).total
  expect([await on('2026-08-03', '2026-08-03'), await on('2026-08-05', '2026-08-09')]).toEqual([2, 1])
})

test('what was booked for a pet that stopped coming can be changed and called off; nothing new is booked', async () => {
  const guest = await stay('2026-08-01T14:00', '2026-08-03T10:00')
  const bath = await book({ startsAt: '2026-08-01T10:00' })
  const other = await shop.invoke('petshop:pet:save', { customerId: whom.customerId, name: 'Tor', active: 0 })
  await shop.invoke('petshop:pet:save', { id: whom.petId, active: 0 })
  const calledOff = { id: guest.id, ...whom, status: 'cancelled' }
  expect(await shop.invoke('petshop:stay:save', calledOff)).toMatchObject({ status: 'cancelled' })
  expect(await book({ id: bath.id, notes: 'Mudou-se' })).toMatchObject({ notes: 'Mudou-se' })
  const refused = 'Selecione um pet pertencente ao tutor.'
  await expect(stay('2026-09-01T14:00', '2026-09-03T10:00')).rejects.toThrow(refused)
  await expect(book({ startsAt: '2026-09-01T10:00' })).rejects.toThrow(refused)
  await expect(book({ id: bath.id, petId: other.pet.id })).rejects.toThrow(refused)
})

test('somebody else’s pet, an hour that no clock shows and an end before the start are refused', async () => {
  const bia = await shop.invoke('petshop:tutor:save', { name: 'Bia' })
  const cases: [Fields, string][] = [
    [{ customerId: bia.id, startsAt: '2026-08-01T10:00' }, 'Selecione um pet pertencente ao tutor.'],
    [{ startsAt: '2026-08-01T25:00' }, 'Informe serviço, data e horário.'],
    [{ startsAt: '2026-08-01T10:00', serviceName: ' ' }, 'Informe serviço, data e horário.'],
    [{ startsAt: '2026-08-01T10:00', endsAt: '2026-08-01T09:00' }, 'depois do início'],
  ]
  for (const [form, refusal] of cases) await expect(book(form)).rejects.toThrow(refusal)
})

test('late in the evening today is still today', async () => {
  await book({ startsAt: '2026-07-31T23:00', total: 80 })
  await book({ startsAt: '2026-08-01T10:00' })
  await shop.invoke('petshop:vaccination:save', { petId: whom.petId, vaccineName: 'V10', nextDueDate: '2026-08-14' })
  await shop.invoke('petshop:vaccination:save', { petId: whom.petId, vaccineName: 'V8', nextDueDate: '2026-08-15' })
  // Given again since; and nobody vaccinates a dog that is gone.
  const given = { petId: whom.petId, vaccineName: 'Raiva', nextDueDate: '2026-08-01' }
  await shop.invoke('petshop:vaccination:save', { ...given, applicationDate: '2025-08-01' })
  await shop.invoke('petshop:vaccination:save', { ...given, applicationDate: '2026-07-30', nextDueDate: '' })
  const { pet } = await shop.invoke('petshop:pet:save', { customerId: whom.customerId, name: 'Bob' })
  await shop.invoke('petshop:vaccination:save', { ...given, petId: pet.id })
  await shop.invoke('petshop:pet:save', { id: pet.id, active: false })
  const { summary, appointments, alerts } = await shop.invoke('petshop:dashboard')
  expect(appointments).toMatchObject([{ starts_at: '2026-07-31T23:00', pet_name: 'Rex', customer_name: 'Ana' }])
  expect(summary).toMatchObject({
    tutors: 1,
    pets: 1,
    today_appointments: 1,
    upcoming_appointments: 2,
    vaccines_due: 0,
  })
  expect(alerts.map(({ vaccine_name }) => vaccine_name)).toEqual(['V10'])

  await shop.invoke('petshop:appointment:status', { id: appointments[0]!.id, status: 'completed' })
  const answer = await shop.invoke('petshop:reports:summary', { from: '2024-2-3' })
  expect(answer).toMatchObject({
    period: { from: '2026-07-01', to: '2026-07-31' },
    totals: { appointments: 1, completed: 1, scheduled_revenue: 80, fiscal_pending: 0 },
    byService: [{ service_name: 'Banho', quantity: 1, total: 80 }],
    professionals: [{ professional: 'Dona Rita' }],
  })
})
