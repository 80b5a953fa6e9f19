/*
 * Gathers the channels for online orders in one table: those of the inbox, those of the store, and
 * two here that take in an arriving order and fetch the history.
 */
import type { Fields } from '../../common/fields'
import { isSet } from '../../common/fields'
import { recordOf } from '../../common/json'
import { byOperator } from '../access/guards'
import { handleDeliveryOrderArrival } from './arriving/arrival'
import { syncOnlineOrderHistory } from './arriving/history'
import { inboxChannels } from './inbox-channels'
import { storeOrderChannels } from './store-orders'

/**
 * Where two parts name the same channel, the later one wins.
 */
export const onlineOrderChannels = {
  ...inboxChannels,
  ...storeOrderChannels,
  ...byOperator({
    'delivery:order:arrived': ({ order }: { order?: Fields } = {}) => handleDeliveryOrderArrival(recordOf(order)),
    'sales:sync-online-history': ({ force }: { force?: boolean } = {}) =>
      syncOnlineOrderHistory({ force: isSet(force) }),
  }),
}
