import { businessProfileKey } from '../../common/company/business-profiles'
import { push } from '../frame/push'
import { getSetting } from '../frame/settings'

/** Where orders are worked on in this kind of shop. */
const ordersRoute = (): string =>
  businessProfileKey(getSetting('active_business_model')) === 'delivery' ? '/pdv' : '/vendas'

/** Of a notice about an order: a click leads to it. */
export const leadingTo = (order: string | number) => ({
  route: ordersRoute(),
  onClick: () => push('delivery:open-queue', { id: String(order) }),
})

/** All notices that an order waits are one, which the list of what is important shows, too. */
export const waitingNoticeId = (order: string | number): string => `online-order-${order}`
