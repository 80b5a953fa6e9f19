/*
 * Reads stays together with the names of their tutor and pet, as a filtered page or one by id. The
 * list builds a single condition text and one set of binds, and uses both for the count and for
 * the page, so the total fits the rows.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import type { Page } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import { given, shortened } from '../frame/form'
import { petshopPage } from '../frame/pages'
import type { StayRow } from '../records'
import { searchWithNames } from '../records/search'
import { daysOf } from './booking'

export type Stay = StayRow & { customer_name: string; pet_name: string; species: string | null; breed: string | null }

const stays = `SELECT b.*, c.name AS customer_name, p.name AS pet_name, p.species, p.breed FROM petshop_stays b
  JOIN customers c ON c.id = b.customer_id JOIN customer_pets p ON p.id = b.pet_id`

/** Guests of a period: whoever is there on one of its days. */
export function listStays(request: Fields = {}): Page<Stay> {
  const { from, until } = daysOf(request)
  const status = shortened(request.status, 30)
  const pet = idOf(given(request, 'pet_id'))
  const search = searchWithNames(
    request.query,
    word => `instr(pdv_fold(b.stay_number || ' ' || b.stay_type), ${word}) > 0`,
  )
  // A filter that is '' or 0 drops out, and TRUE keeps the WHERE valid if none is left. For 31
  // July alone, until is "2026-08-01": a guest who leaves that day at 12:00 or arrives at 18:00 is
  // listed. The conditions may lean on no alias but b, because the count runs without the joins.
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
  // The id settles the order of equal arrivals, so no stay moves between pages.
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
