import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'

/** Stored figures that follow from others, brought up to date before anybody reads them. */
export type Follower = { name: string; run(): unknown }

/** Filled at the start by the subsystems that have some. */
export const followers: Follower[] = []

/**
 * Runs around every request. What the request did stands all the same: a payment that is booked must not read as failed
 * because a derived figure could not be computed. It stays marked and is tried again.
 */
export function bringFollowersUpToDate(): void {
  for (const { name, run } of followers) {
    try {
      run()
    } catch (error) {
      appendRuntimeLog(`${name}: ${messageOf(error)}`)
    }
  }
}
