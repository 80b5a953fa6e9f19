/*
 * Binds the channels that save an entry and set its status.
 */
import { byItsName } from '../../access/guards'
import { saveEntry } from './save'
import { setEntryStatus } from './status'

export const financeEntryChannels = byItsName({
  'finance:save': saveEntry,
  'finance:set-status': setEntryStatus,
})
