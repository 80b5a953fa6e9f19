import { isWithin } from '../../common/dates'

export type CloudRecord = Record<string, unknown>

/** What the requests of the open company share. */
export const control = {
  /** What was answered last, for the moments in which the cloud is busy. */
  cache: new Map<string, { at: number; value: CloudRecord }>(),
  inflight: new Map<string, Promise<CloudRecord>>(),
  /** Ends when the last waiting write has settled. */
  writeTail: Promise.resolve() as Promise<unknown>,
  blockedUntil: 0,
  /** When the latest request found nobody there; 0 once the cloud has answered again. */
  silentAt: 0,
  /** By how many milliseconds the cloud's clock is ahead of this computer's, as its latest answer said. */
  clockAhead: 0,
}

/** The presence of this computer is told every 20 seconds: an older silence says nothing about now. */
const silenceCounts = 45_000

/** Whether the cloud could not be reached just now, without asking it. */
export const isCloudSilent = (): boolean => isWithin(control.silentAt, silenceCounts)

/** Something was changed in the cloud: what it said before, or is just saying, is out of date. */
export function forgetCloudAnswers(): void {
  control.cache.clear()
  control.inflight.clear()
}

/** Nothing that one company was told, or still waits for, concerns the next one. */
export function resetCloudRequests(): void {
  forgetCloudAnswers()
  control.writeTail = Promise.resolve()
  control.blockedUntil = 0
  control.silentAt = 0
  control.clockAhead = 0
}
