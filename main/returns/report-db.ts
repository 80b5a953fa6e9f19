import type { Db } from '../database/connection'
import { state } from '../frame/state'

/** Where reports read sales: each as it stands after the returns of its goods. */
export function reportDb(): Db {
  // TODO(returns): no return can be recorded yet, so every sale stands as it was made.
  return state.db
}
