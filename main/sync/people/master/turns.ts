import type { Work } from '../../../database/in-pieces'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { inTurns, withCheck } from '../../../frame/turns'

let last: Promise<unknown> = Promise.resolve()

/**
 * One copy of the Host's data is taken over at a time, whoever received it: two that lie between each other's turns would
 * mix an older state into a newer one. Another company in between ends it.
 */
export function oneByOne<Result>(begin: () => Work<Result>): Promise<Result> {
  const context = tenantRequestContext()
  const run = last.then(() => forCompany(begin, context))
  last = run.catch(() => {})
  return run
}

/** Long work on the open company's data. */
export const forCompany = <Result>(begin: () => Work<Result>, context = tenantRequestContext()): Promise<Result> =>
  inTurns(withCheck(begin(), () => assertTenantRequestContext(context)))
