import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { tenantContextChanged, tenantRequestContext } from '../frame/tenant-context'

/** Nobody until the program has started its timers, so that a test says itself when a store is prepared. */
let prepare: (() => Promise<unknown>) | undefined
let timer: NodeJS.Timeout | undefined

export function attendPreparation(work: () => Promise<unknown>): void {
  prepare = work
}

/** The account has just been read: what comes with the subscription is looked after, behind whatever the page asks first. */
export function scheduleStorefrontEntitlementBootstrap(): void {
  if (!prepare) return
  const company = tenantRequestContext()
  clearTimeout(timer)
  timer = setTimeout(() => {
    if (tenantContextChanged(company)) return
    prepare?.().catch(error => appendRuntimeLog(`Preparação automática do Catálogo + WhatsApp: ${messageOf(error)}`))
  }, 250)
  timer.unref()
}
