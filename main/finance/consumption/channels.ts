/*
 * Ties the channels of internal consumption to the functions that list, total, record, cancel and
 * print it, all of them wrapped by the same operator guard.
 */
import { byOperator } from '../../access/guards'
import { cancelInternalConsumption } from './cancel'
import { createInternalConsumption } from './create'
import { consumptionList, internalConsumptionTotals } from './list'
import { printConsumptions } from './print'

export const consumptionChannels = byOperator({
  'consumptions:list': consumptionList,
  'consumptions:totals': internalConsumptionTotals,
  'consumptions:create': createInternalConsumption,
  'consumptions:cancel': cancelInternalConsumption,
  'consumptions:print': printConsumptions,
})
