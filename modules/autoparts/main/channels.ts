/*
 * Merges the channel tables of five areas into one; of a name given twice, the later table's
 * handler would win.
 */
import { counterChannels } from './counter/channels'
import { managementChannels } from './management/channels'
import { partChannels } from './parts/channels'
import { vehicleChannels } from './vehicles/channels'
import { workshopChannels } from './workshop/channels'

export const autopartsChannels = {
  ...vehicleChannels,
  ...partChannels,
  ...counterChannels,
  ...workshopChannels,
  ...managementChannels,
}
