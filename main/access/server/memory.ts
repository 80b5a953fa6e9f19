export type CloudRecord = Record<string, unknown>

/** What the requests of the open company share. */
export const control = {
  /** What was answered last, for the moments in which the cloud is busy. */
  cache: new Map<string, { at: number; value: CloudRecord }>(),
  inflight: new Map<string, Promise<CloudRecord>>(),
  /** Ends when the last waiting write has settled. */
  writeTail: Promise.resolve() as Promise<unknown>,
  blockedUntil: 0,
}

/** Nothing that one company was told, or still waits for, concerns the next one. */
export function resetCloudRequests(): void {
  control.cache.clear()
  control.inflight.clear()
  control.writeTail = Promise.resolve()
  control.blockedUntil = 0
}
