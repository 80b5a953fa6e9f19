import type { Fields } from '../../common/fields'
import { moneyBackText } from '../../common/selling/money-back'
import { isCalledOff, paidOutside } from '../../common/selling/order-steps'
import { emitPdvNotification } from '../notifications/notify'
import { leadingTo } from './arriving/notice'

/** What the customer paid for an order that nobody gets any more; empty while there is nothing to give back. */
const toGiveBack = (order: Fields): string => (isCalledOff(order) ? moneyBackText(paidOutside(order)) : '')

/** Says what the shop has to give back for an order that was called off: the money came in on the site, and stays there. */
export function tellMoneyBack(id: number, order: Fields): void {
  const body = toGiveBack(order)
  if (body)
    emitPdvNotification({
      title: `O pedido ${order.order_number} foi cancelado e está pago`,
      ...{ body, type: 'error', ...leadingTo(id) },
    })
}

/** The customer paid after the shop had called the order off. */
export const isPaidInVain = (before: Fields, now: Fields): boolean =>
  isCalledOff(before) && !toGiveBack(before) && toGiveBack(now) !== ''
