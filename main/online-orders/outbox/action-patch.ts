/*
 * Translates the name of an action into the order fields that it sets. `orderActionPatch` looks
 * the name up in a table of spellings and returns the patch; it neither changes the order given
 * nor stores anything, which is left to the caller.
 */
import type { Fields } from '../../../common/fields'

const accepted = { approval_status: 'accepted' }
/**
 * Also used once an order is out for delivery: the kitchen's part is over then, though the order
 * is not.
 */
const finished = { ...accepted, preparation_status: 'completed' }

/** Steps that the kitchen or the driver has taken: that money came in takes none of them back. */
const underWay = ['preparing', 'ready', 'out_for_delivery', 'delivered', 'completed']

/** Each with the spellings under which screens and older versions ask for it. */
const patches: [spellings: string[], patch: Fields | ((order: Fields) => Fields)][] = [
  [['approve', 'confirm', 'confirmed'], { status: 'confirmed', ...accepted }],
  [['reject', 'rejected'], { status: 'rejected', approval_status: 'rejected', preparation_status: 'cancelled' }],
  [
    ['mark_paid', 'paid'],
    ({ status }) => ({
      status: underWay.includes(String(status)) ? status : 'paid',
      ...{ collection_status: 'paid', payment_status: 'paid', paid: true },
    }),
  ],
  [
    ['mark_pending', 'pending'],
    { status: 'awaiting_payment', collection_status: 'pending', payment_status: 'pending', paid: false },
  ],
  [['prepare', 'preparing'], { status: 'preparing', ...accepted, preparation_status: 'preparing' }],
  [['ready'], { status: 'ready', ...accepted, preparation_status: 'ready' }],
  [['out_for_delivery'], { status: 'out_for_delivery', ...finished, delivery_status: 'on_route' }],
  [['delivered'], { status: 'delivered', ...finished, delivery_status: 'delivered' }],
  [['complete', 'completed'], { status: 'completed', ...finished }],
  [['cancel', 'cancelled'], { status: 'cancelled', preparation_status: 'cancelled' }],
  [['refund', 'refunded'], { status: 'refunded', collection_status: 'refunded', payment_status: 'refunded' }],
  [['failed'], { status: 'failed', payment_status: 'failed' }],
  ...['created', 'awaiting_payment', 'awaiting_proof', 'cancellation_requested'].map((status): [string[], Fields] => [
    [status],
    { status },
  ]),
]

/** What an action changes of an order. */
export function orderActionPatch(action: string, order: Fields): Fields {
  // Case does not matter, but spaces do: "PAID" is found, " paid" is not.
  const patch = patches.find(([spellings]) => spellings.includes(action.toLowerCase()))?.[1]
  // An unknown action fails loudly instead of passing as a patch that changes nothing.
  if (!patch) throw new Error('Ação do pedido inválida.')
  // Marking as paid depends on the order: `preparing` stays, while `confirmed` becomes `paid`.
  // Fixed patches are returned as the shared table object itself, so callers must copy, not modify
  // them.
  return typeof patch === 'function' ? patch(order) : patch
}
