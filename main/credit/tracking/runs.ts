import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext, tenantTransitionError } from '../../frame/tenant-context'

/** What is being asked of the providers, by installment. */
const running = new Map<string, Promise<unknown>>()

/** Who asks for what is under way already gets its result: no installment is charged or asked about twice at once. */
export function joined<Result>(what: string, run: () => Promise<Result>): Promise<Result> {
  const key = `${JSON.stringify(tenantRequestContext())}:${what}`
  const known = running.get(key)
  if (known) return known as Promise<Result>
  const result = run().finally(() => {
    if (running.get(key) === result) running.delete(key)
  })
  running.set(key, result)
  return result
}

/** Another company is opened: its installments have the same numbers and are others. */
export const forgetChargeRuns = (): void => running.clear()

/** Fails as soon as another company, login or database is open than now. It is called after each answer. */
export function companyGuard(): () => void {
  const context = tenantRequestContext()
  const { db } = state
  return () => {
    if (!state.databaseOpen || state.db !== db || tenantContextChanged(context)) throw tenantTransitionError()
  }
}
