import { backgroundMutationRevision } from '../../cycle/schedule'
import { stockOverlayAckRevision } from '../../push/ack-revision'
import { sharedCatalogPendingUploadCount } from '../photos/pending-uploads'

/** What the last run couldn't move: a code that another product has, a photo that is damaged, a count that waits. */
let stuck = { mark: '', until: 0 }
export const stuckMs = 30_000

const mark = () => `${backgroundMutationRevision()}:${stockOverlayAckRevision()}`

/** Asking again at once would find the same; after a change here, or when sales were confirmed, it may go on. */
export function noteStuckUpload(): void {
  stuck = { mark: mark(), until: Date.now() + stuckMs }
}

export function forgetStuckUpload(): void {
  stuck = { mark: '', until: 0 }
}

/** Whether a run would have something to send. */
export const catalogWaitsForUpload = (): boolean =>
  !(stuck.mark === mark() && Date.now() < stuck.until) && sharedCatalogPendingUploadCount() > 0
