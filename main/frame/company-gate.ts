import { createInFlightGate } from '../database/caches/in-flight-gate'
import { tenantRequestContext } from './tenant-context'

/** Work that runs once at a time for the open company. Another company begins a run of its own; the old one ends by itself. */
export function createCompanyGate() {
  const share = createInFlightGate()
  return <T>(task: () => T | Promise<T>): Promise<T> => share(JSON.stringify(tenantRequestContext()), task)
}
