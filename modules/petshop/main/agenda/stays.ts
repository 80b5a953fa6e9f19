import { randomUUID } from 'node:crypto'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { petStays } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import type { Page } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { addTimeline } from '../frame/timeline'
import type { StayRow, StayStatus } from '../records'
import { given, readForm, shortened } from '../records/form'
import { freeNumber } from '../records/free-number'
import { petshopPage, searchIn } from '../records/search'
import { agendaMoment, hourText } from './moments'
import { amountOf, daysOf, petOfTutor } from './shared'

export type Stay = StayRow & { customer_name: string; pet_name: string; species: string | null; breed: string | null }

const stays = `SELECT b.*, c.name AS customer_name, p.name AS pet_name, p.species, p.breed FROM petshop_stays b
  JOIN customers c ON c.id = b.customer_id JOIN customer_pets p ON p.id = b.pet_id`

/** Guests of a period: whoever is there on one of its days. */
export function listStays(request: Fields = {}): Page<Stay> {
  const { from, until } = daysOf(request)
  const status = shortened(request.status, 30)
  const pet = idOf(given(request, 'pet_id'))
  const search = searchIn(request.query, word => `instr(pdv_fold(b.stay_number || ' ' || b.stay_type), ${word}) > 0`)
  const conditions = [
    'TRUE',
    from && 'b.checkout_at >= @from',
    until && 'b.checkin_at < @until',
    status && 'b.status = @status',
    pet && 'b.pet_id = @pet',
    ...search.conditions,
  ]
  const where = `WHERE ${conditions.filter(Boolean).join(' AND ')}`
  const binds = { from, until, status, pet, ...search.binds }
  const total = statement<number>(state.db, `SELECT COUNT(*) FROM petshop_stays b ${where}`).pluck().get(binds)!
  return petshopPage(total, request, (limit, offset) =>
    statement<Stay>(
      state.db,
      `${stays} ${where} ORDER BY b.checkin_at DESC, b.id DESC LIMIT @limit OFFSET @offset`,
    ).all({ ...binds, limit, offset }),
  )
}

export function knownStay(id: unknown): Stay {
  const stay = statement<Stay>(state.db, `${stays} WHERE b.id = ?`).get(idOf(id))
  if (!stay) throw new Error('Hospedagem não encontrada.')
  return stay
}

/** One text for each line that was typed: "Ração, 2 medidas". */
const linesOf = (value: unknown): string =>
  JSON.stringify((Array.isArray(value) ? value : storedList(value)).map(textOf).filter(Boolean))

const columns = {
  stay_type: (value: unknown) => shortened(value, 30) || 'hotel',
  checkin_at: agendaMoment,
  checkout_at: agendaMoment,
  status: (value: unknown) => (shortened(value, 30) || 'reserved') as StayStatus,
  daily_rate: amountOf,
  feeding_json: linesOf,
  medication_json: linesOf,
  belongings_json: linesOf,
  notes: 3000,
} as const

/** Books a place in the hotel, or changes what was booked. */
export function saveStay(form: Fields): Stay {
  const stored = idOf(form.id) ? knownStay(form.id) : undefined
  const whom = petOfTutor(form, stored)
  const row = readForm<StayRow>(namedAsStored(form), columns, stored)
  const booked = { ...stored, ...row, ...whom } as StayRow
  if (!booked.checkin_at || !booked.checkout_at || booked.checkout_at <= booked.checkin_at)
    throw new Error('Informe entrada e saída válidas para a hospedagem.')

  const id = state.db.transaction(() => {
    assertFree(booked)
    const stamp = now()
    const stayId =
      stored?.id ??
      insertRow(state.db, petStays, {
        ...row,
        ...whom,
        stay_number: freeNumber(petStays, 'stay_number', 'HOS', 6),
        sync_uuid: randomUUID(),
        created_at: stamp,
        updated_at: stamp,
      })
    if (stored)
      updateRow(state.db, petStays, stored.id, { ...row, ...whom, revision: stored.revision + 1, updated_at: stamp })
    addTimeline({
      customerId: whom.customer_id,
      petId: whom.pet_id,
      type: stored ? 'stay_updated' : 'stay_created',
      title: stored ? 'Hospedagem atualizada' : 'Hospedagem reservada',
      description: `${hourText(booked.checkin_at)} até ${hourText(booked.checkout_at)}`,
      entity: { type: 'stay', id: stayId },
    })
    return stayId
  })()
  notePetChange('petshop.stay.saved', { id, petId: whom.pet_id })
  petshopChanged('da hospedagem Pet Shop')
  return knownStay(id)
}

/** The form sends lists of lines, and keeps what was stored beside them. */
function namedAsStored({ feeding, medication, belongings, ...form }: Fields): Fields {
  const lists = { feeding_json: feeding, medication_json: medication, belongings_json: belongings }
  return { ...form, ...Object.fromEntries(Object.entries(lists).filter(([, list]) => list !== undefined)) }
}

function assertFree({ id = 0, pet_id, checkin_at, checkout_at, status }: StayRow): void {
  if (status === 'cancelled' || status === 'checked_out') return
  const other = statement<string>(
    state.db,
    `SELECT stay_number FROM petshop_stays WHERE pet_id = @pet_id AND id <> @id
       AND status NOT IN ('cancelled', 'checked_out') AND checkin_at < @checkout_at AND checkout_at > @checkin_at
     ORDER BY checkin_at LIMIT 1`,
  )
    .pluck()
    .get({ id, pet_id, checkin_at, checkout_at })
  if (other) throw new Error(`O pet já possui a hospedagem ${other} neste período.`)
}
