import type { InboxRow } from './inbox'

export type Standing = Pick<InboxRow, 'status' | 'preparation_status'>

export const handedOn = ['delivered', 'completed']
const packed = ['ready', 'out_for_delivery', ...handedOn]
/** Where only the money changes, what the kitchen has done says it. */
const ofMoney = ['paid', 'awaiting_payment']

/** Its goods are off the shelf: in a bag on the counter, on the road or with the customer. */
export const isPacked = ({ status, preparation_status }: Standing): boolean =>
  packed.includes(status) || (ofMoney.includes(status) && ['ready', 'completed'].includes(preparation_status))

/** Under this name a count notes what has left with an order. */
export const packedOrder = 'pedido'
