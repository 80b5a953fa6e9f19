import { shiftDate, wholeDate } from '../../../../common/dates'
import { type Fields, idOf, numberOf } from '../../../../common/fields'
import { soundAmount } from '../../../../common/money'
import { cents } from '../../../../common/pricing/rounding'
import { given } from '../frame/form'
import { activePet } from '../records/pets/read'

/* What appointments and stays have in common: both are booked for a pet of a tutor. */

/**
 * Whom a booking is for, as the form or the stored booking has it. A pet that comes no more gets nothing new; what it has
 * can still be changed and called off.
 */
export function petOfTutor(form: Fields, stored?: { customer_id: number; pet_id: number }) {
  const customer_id = idOf(given(form, 'customer_id') ?? stored?.customer_id)
  const pet_id = idOf(given(form, 'pet_id') ?? stored?.pet_id)
  const isSame = stored?.pet_id === pet_id && stored.customer_id === customer_id
  if (!isSame && activePet(pet_id)?.customer_id !== customer_id)
    throw new Error('Selecione um pet pertencente ao tutor.')
  return { customer_id, pet_id }
}

/** An amount in reais, never below 0. */
export const amountOf = (value: unknown): number => cents(soundAmount(numberOf(value)))

/** Two texts between which the days of a list lie, the second one exclusive; '' leaves that side open. */
export function daysOf({ from, to }: Fields): { from: string; until: string } {
  const last = wholeDate(to)
  return { from: wholeDate(from), until: last && shiftDate(last, 1) }
}
