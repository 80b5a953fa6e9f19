import type { ScaleStatus } from '../../../common/selling/scale'
import { scaleStatusText513 } from '../../pos/running/scale'

/** The scale as the screen shows it, without what changes with every reading and is not seen. */
export const shownScale = ({
  connected = false,
  port = '',
  model = '',
  lastError = '',
  detecting = false,
  progress = null,
  detectionError = '',
  lastReading,
}: Partial<ScaleStatus>) => ({
  connected,
  port,
  model,
  lastError,
  detecting,
  progress,
  detectionError,
  weight: lastReading?.weight ?? 0,
  /** What lies on it, in one line. */
  reading: scaleStatusText513(lastReading),
})
export type ShownScale = ReturnType<typeof shownScale>
