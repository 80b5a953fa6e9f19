import type { Fields } from '../../../common/fields'
import { bumpDataRevision } from '../../frame/data-revision'
import { push } from '../../frame/push'

/** Tells screens and other computers that notes were cancelled. */
export function announceFiscalCancellation492(details: Fields): void {
  bumpDataRevision('fiscal-cancelled')
  push('fiscal:queue-updated', { ...details, status: 'cancelled' })
  push('commerce:changed', { source: 'fiscal-cancelled', ...details })
}
