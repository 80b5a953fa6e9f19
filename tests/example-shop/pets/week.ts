/*
 * Books a pet shop's week of appointments and a set of hotel stays for example guests, all placed
 * around the business day on which it runs. `fillTheWeek` covers Monday to Saturday with a fixed
 * grid, leaves out the current day and then lays the `today` list around the present hour. Its
 * bookings go through `book`, which saves the appointment first and then takes it through its
 * statuses in order; `fillTheHotel` treats `stays` likewise. Guests and services are picked by
 * counting, not at random.
 */
import { mondayOf, shiftDate } from '../../../common/dates'
import { businessDate } from '../../../main/frame/clock'
import { state } from '../../../main/frame/state'
import { minutesAfter, shopNow } from '../../../modules/petshop/main/agenda/moments'
import { saveAppointment } from '../../../modules/petshop/main/agenda/save-appointment'
import { saveStay } from '../../../modules/petshop/main/agenda/save-stay'
import { setAppointmentStatus, setStayStatus } from '../../../modules/petshop/main/agenda/status'
import type { AppointmentStatus, StayStatus } from '../../../modules/petshop/main/records'
import { productNamed } from '../named'
import type { Guest } from './records'

const services = ['Banho Pequeno', 'Banho Médio', 'Banho e Tosa', 'Tosa Higiênica', 'Banho Grande', 'Consulta']

/**
 * Shared by both loops of `fillTheWeek` and never reset, so the rotation of guests, services and
 * groomers runs on from one day to the next.
 */
let booked = 0

function book(guests: readonly Guest[], startsAt: string, ...steps: AppointmentStatus[]): void {
  // Steps of eleven spread neighbouring bookings over the list: with 20 guests, bookings 0, 1 and
  // 2 take guests 0, 11 and 2. The list must not be empty.
  const guest = guests[(booked * 11) % guests.length]!
  const service = productNamed(services[booked % services.length]!)
  const doctor = service.name.startsWith('Consulta')
  const groomers = state.db
    .prepare<[], number>("SELECT id FROM users WHERE username IN ('juliana', 'tiago') ORDER BY id")
    .pluck()
    .all()
  const { id } = saveAppointment({
    customerId: guest.customerId,
    petId: guest.id,
    productId: service.id,
    serviceName: service.name,
    ...(doctor ? { professionalName: 'Helena Prado' } : { professionalId: groomers[booked % 2] }),
    startsAt,
    durationMinutes: 30,
    total: service.price,
    room: doctor ? 'Consultório' : `Banheira ${1 + (booked % 2)}`,
    notes: booked % 7 ? '' : 'Laço azul no final',
  })
  for (const status of steps) setAppointmentStatus({ id, status })
  booked += 1
}

/** What has become of today's, by how many minutes ago they began. */
const today: readonly [minutesAgo: number, ...steps: AppointmentStatus[]][] = [
  [240, 'checked_in', 'in_service', 'completed'],
  [210, 'checked_in', 'in_service', 'completed'],
  [180, 'no_show'],
  [150, 'checked_in', 'in_service', 'pickup_ready'],
  [120, 'checked_in', 'in_service', 'pickup_ready'],
  [75, 'checked_in', 'in_service'],
  [60, 'checked_in', 'in_service'],
  [45],
  [30, 'checked_in'],
  [10, 'checked_in'],
  [-30, 'confirmed'],
  [-60],
  [-90, 'confirmed'],
  [-120],
  [-150, 'cancelled'],
  [-180],
  [-240, 'confirmed'],
]

/** From Monday to Saturday; today as it stands at this hour, whichever it is. */
export function fillTheWeek(guests: readonly Guest[]): void {
  const day = businessDate()
  const monday = mondayOf(day)
  for (let at = 0; at < 6; at++) {
    const date = shiftDate(monday, at)
    // Left to the `today` list below. On a Sunday no date of this loop matches, yet that list is
    // still booked.
    if (date === day) continue
    for (let slot = 0; slot < 14; slot++) {
      const startsAt = minutesAfter(`${date}T08:30`, slot * 40)
      // Slots run from 08:30 to 17:10. On a coming day 0, 3, 6, 9 and 12 are confirmed; on a past
      // day slot 8 alone is a no-show.
      if (date > day) book(guests, startsAt, ...(slot % 3 ? [] : (['confirmed'] as const)))
      else book(guests, startsAt, slot % 9 === 8 ? 'no_show' : 'completed')
    }
  }
  // Nobody books for 14:07.
  const now = `${shopNow().slice(0, -1)}0`
  for (const [minutesAgo, ...steps] of today) {
    const startsAt = minutesAfter(now, -minutesAgo)
    // Entries that fall on another date are dropped: at 02:00, 240 minutes ago was 22:00 of the
    // day before.
    if (startsAt.startsWith(day)) book(guests, startsAt, ...steps)
  }
}

/**
 * Both days count from the business day: -4 and 0 mean in four days ago, out today.
 */
const stays: readonly [fromDay: number, toDay: number, ...steps: StayStatus[]][] = [
  [-3, 1, 'checked_in', 'in_stay'],
  [-2, 2, 'checked_in', 'in_stay'],
  [-1, 4, 'checked_in', 'in_stay'],
  [-4, 0, 'checked_in', 'in_stay', 'pickup_ready'],
  [0, 3, 'checked_in'],
  [1, 5],
  [6, 9],
  [-9, -5, 'checked_in', 'in_stay', 'checked_out'],
  [2, 4, 'cancelled'],
]

/** The hotel, with guests of every kind. */
export function fillTheHotel(guests: readonly Guest[]): void {
  const day = businessDate()
  for (const [at, [from, to, ...steps]] of stays.entries()) {
    const guest = guests[(at * 7 + 3) % guests.length]!
    const { id } = saveStay({
      customerId: guest.customerId,
      petId: guest.id,
      stayType: at % 4 === 3 ? 'daycare' : 'hotel',
      checkinAt: `${shiftDate(day, from)}T09:00`,
      checkoutAt: `${shiftDate(day, to)}T18:00`,
      dailyRate: 95,
      feeding: ['Ração própria, 2 medidas', 'Manhã e noite'],
      medication: at % 3 ? [] : ['Enalapril 5 mg às 8:00'],
      belongings: ['Caminha', 'Brinquedo de corda'],
    })
    for (const status of steps) setStayStatus({ id, status })
  }
}
