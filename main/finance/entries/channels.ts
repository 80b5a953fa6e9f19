import { saveEntry } from './save'
import { setEntryStatus } from './status'

export const financeEntryChannels = {
  'finance:save': saveEntry,
  'finance:set-status': setEntryStatus,
}
