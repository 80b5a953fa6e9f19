import { type Fields, idOf, numberOf, textOf } from '../../common/fields'
import { tableVariantIdentity521 } from '../../common/selling/table-variant'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { productIdOf } from '../sale/pricing/identity'
import { handedOver } from '../sale/sale-line'
import { mealsAway } from './away'

/** The tickets of a sale that the till keeps open: the first one, by which it knows them, and those of later dishes. */
const ticketsOf = (ticketId: number): number[] =>
  statement<number>(state.db, 'SELECT id FROM preparation_tickets WHERE id = @ticketId OR first_ticket_id = @ticketId')
    .pluck()
    .all({ ticketId })

const dishOf = (line: Fields): string =>
  [
    productIdOf(line),
    tableVariantIdentity521(line).variant_id,
    textOf(line.fraction_preset_id) || textOf(line.fraction_mode),
  ].join('|')

/** Under which names a count notes what was cooked of such a sale. */
export const cookedDocuments = (ticketId: unknown): string[] =>
  idOf(ticketId) ? ticketsOf(idOf(ticketId)).map(id => `${mealsAway.kind}:${id}`) : []

/** A cart that is cooked first is no document: its tickets say what the customer has already. */
export function markCooked(lines: readonly Fields[], ticketId: unknown): readonly Fields[] {
  if (!idOf(ticketId)) return lines
  const cooked = new Map<string, number>()
  const left = (dish: string) => cooked.get(dish) ?? 0
  for (const item of ticketsOf(idOf(ticketId)).flatMap(mealsAway.lines))
    cooked.set(dishOf(item), left(dishOf(item)) + numberOf(item.quantity))
  return lines.map(line => {
    const dish = dishOf(line)
    const quantity = numberOf(line.quantity)
    const had = Math.min(quantity, left(dish))
    if (!(had > 0)) return line
    cooked.set(dish, left(dish) - had)
    return { ...line, [handedOver]: quantity <= had + 0.0005 || had }
  })
}
