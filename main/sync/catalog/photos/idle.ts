import { presenceState } from '../../../access/till/presence'
import { interactionPerformance } from '../../../frame/performance'

/** Photos wait while somebody is served. */
export const nobodyAtTheTill = (): boolean => !presenceState().isSelling && !interactionPerformance.busy()
