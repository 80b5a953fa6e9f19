/** What the scale last said, and whether it is there. */
export type ScaleReading = {
  connected?: boolean
  valid?: boolean
  stable?: boolean
  stale?: boolean
  autoAdd?: boolean
  weight?: number
  readingId?: string | number
  cycleId?: string | number
  receivedAt?: string
  status?: string
  lastError?: string
  lastReading?: ScaleReading | null
}
