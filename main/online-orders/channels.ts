import type { Fields } from '../../common/fields'
import { isSet } from '../../common/fields'
import { recordOf } from '../../common/json'
import { byOperator } from '../access/guards'
import { handleDeliveryOrderArrival } from './arrival'
import { syncOnlineOrderHistory } from './history'
import { openOrder } from './open-order'

export const onlineOrderChannels = byOperator({
  'delivery:order:arrived': ({ order }: { order?: Fields } = {}) => handleDeliveryOrderArrival(recordOf(order)),
  'sales:sync-online-history': ({ force }: { force?: boolean } = {}) => syncOnlineOrderHistory({ force: isSet(force) }),
  'storefront:order-detail': openOrder,
})
