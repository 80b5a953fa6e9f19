import { isWithin } from '../../../../common/dates'
import { uploadIsHeld } from '../../../changes/hold-upload'
import { changesAreComing } from '../../../changes/schedule'
import { stockOverlayAckRevision } from '../../push/stock/ack-revision'
import { sharedCatalogPendingUploads } from '../photos/pending-uploads'

/** What the last run couldn't move. */
let stuck = { products: '', since: 0, restMs: 0 }

/** A code that another product has may be free again, and the sales before a count may have arrived. */
const againAfterMs = 30_000
/** A damaged photo stays damaged until somebody replaces it. */
const photosAgainAfterMs = 600_000

/** The same products as they were; a count among them goes on when the sales before it were confirmed. */
function waitingNow(): string {
  const { state, counted } = sharedCatalogPendingUploads()
  return counted ? `${state}:${stockOverlayAckRevision()}` : state
}

/** Asking the cloud again at once would change nothing. */
export function noteStuckUpload({ refused }: { refused: boolean }): void {
  const mayGoOn = refused || sharedCatalogPendingUploads().counted
  stuck = { products: waitingNow(), since: Date.now(), restMs: mayGoOn ? againAfterMs : photosAgainAfterMs }
}

export function forgetStuckUpload(): void {
  stuck = { products: '', since: 0, restMs: 0 }
}

/** Whether a run would have something to send. */
export const catalogWaitsForUpload = (): boolean =>
  !uploadIsHeld() &&
  !changesAreComing() &&
  sharedCatalogPendingUploads().count > 0 &&
  !(isWithin(stuck.since, stuck.restMs) && waitingNow() === stuck.products)
