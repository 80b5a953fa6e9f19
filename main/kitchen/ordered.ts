import { idOf } from '../../common/fields'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/*
 * A cart that was cooked first may become an order that is paid later. Its goods are out once: with the kitchen's tickets
 * until the order is packed, then with the order.
 */

/** Under this name a count notes what has left with a ticket. */
export const cookedMeal = 'preparo'

export function ticketsBecomeOrder(ticketId: unknown, orderId: number): void {
  if (!idOf(ticketId) || !orderId) return
  statement(
    state.db,
    'UPDATE preparation_tickets SET online_order_id = @orderId WHERE id = @ticketId OR first_ticket_id = @ticketId',
  ).run({ ticketId: idOf(ticketId), orderId })
}

/** What a count has noted of the tickets follows the goods, or the shelf would get it back. Part of a transaction. */
export function handNotesToOrder(orderId: number, document: string): void {
  const ofTickets = `document IN (SELECT '${cookedMeal}:' || id FROM preparation_tickets WHERE online_order_id = @orderId)`
  const { changes } = statement(
    state.db,
    `INSERT INTO stock_counted_away (document, product_id, variant_id, quantity)
     SELECT @document, product_id, variant_id, SUM(quantity) FROM stock_counted_away WHERE ${ofTickets}
     GROUP BY product_id, variant_id
     ON CONFLICT (document, product_id, variant_id) DO UPDATE SET quantity = quantity + excluded.quantity`,
  ).run({ orderId, document })
  if (changes) statement(state.db, `DELETE FROM stock_counted_away WHERE ${ofTickets}`).run({ orderId })
}
