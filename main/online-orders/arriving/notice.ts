import { businessProfileKey } from '../../../common/company/business-profiles'
import { push } from '../../frame/push'
import { getSetting } from '../../frame/settings'

/** The order itself, where this kind of shop works on it. A cashier's list of sales has none, but opens this one. */
export const orderRoute = (order: string | number): string =>
  businessProfileKey(getSetting('active_business_model')) === 'delivery'
    ? `/delivery?order=${order}`
    : `/vendas?sale=online:${order}`

/** Of a notice about an order: a click leads to it. */
export const leadingTo = (order: string | number) => ({
  route: orderRoute(order),
  onClick: () => push('delivery:open-queue', { id: String(order) }),
})

/** All notices that an order waits are one, which the list of what is important shows, too. */
export const waitingNoticeId = (order: string | number): string => `online-order-${order}`
