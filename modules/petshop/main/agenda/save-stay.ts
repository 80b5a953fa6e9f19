/*
 * Saves a pet's stay in the hotel, new or changed, along the same path as an appointment: match
 * with the stored row, read the form, check, write, tell. What must be free here is the pet and
 * not a professional, so the clash check looks for another stay of the same pet. Check, write and
 * history line share one transaction; the audit note and the change signal wait until it has
 * committed.
 */
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { petStays } from '../../../../main/database/schema/pet-services'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { notePetChange, petshopChanged } from '../frame/changed'
import { readForm, shortened } from '../frame/form'
import { freeNumber } from '../frame/free-number'
import { storeRecord } from '../frame/store-record'
import { addTimeline } from '../frame/timeline'
import type { StayRow, StayStatus } from '../records'
import { amountOf, petOfTutor } from './booking'
import { agendaMoment, hourText } from './moments'
import { knownStay, type Stay } from './stays'

/** One text for each line that was typed: "Ração, 2 medidas". */
const linesOf = (value: unknown): string =>
  JSON.stringify((Array.isArray(value) ? value : storedList(value)).map(textOf).filter(Boolean))

/**
 * readForm calls these for the fields that the form brings, and for all of them if the stay is
 * new. The three lists are kept as JSON without their empty lines: "Ração" and "" become
 * ["Ração"].
 */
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
  // Unlike the row, this carries the pet as petOfTutor settled it, because assertFree searches by
  // pet_id.
  const booked = { ...stored, ...row, ...whom } as StayRow
  // Both ends are required, which lets assertFree compare them without a fallback. A stay that
  // ends at the minute it begins is refused.
  if (!booked.checkin_at || !booked.checkout_at || booked.checkout_at <= booked.checkin_at)
    throw new Error('Informe entrada e saída válidas para a hospedagem.')

  const id = state.db.transaction(() => {
    assertFree(booked)
    // The number is made just for a new stay, so a change keeps the one already on paper. It ends
    // in 6 digits, as in "HOS-20260731-234567".
    const stayId = storeRecord(petStays, stored, { ...row, ...whom }, () => ({
      stay_number: freeNumber(petStays, 'stay_number', 'HOS', 6),
    }))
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
  // Read again, so that the caller gets the new revision and the names of tutor and pet.
  return knownStay(id)
}

/** The form sends lists of lines, and keeps what was stored beside them. */
function namedAsStored({ feeding, medication, belongings, ...form }: Fields): Fields {
  // A list that is undefined is dropped, or it would hide the column of the same name in the form.
  // An empty list stays and clears what was stored.
  const lists = { feeding_json: feeding, medication_json: medication, belongings_json: belongings }
  return { ...form, ...Object.fromEntries(Object.entries(lists).filter(([, list]) => list !== undefined)) }
}

/**
 * A pet can't be in two stays at once. With a stored stay until "2026-07-12T12:00", a new one from
 * 12:00 that day passes and one from 11:00 is refused. The id keeps a changed stay from clashing
 * with itself; a new one has 0.
 */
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
