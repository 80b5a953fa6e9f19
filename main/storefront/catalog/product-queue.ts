import { combosUsing, refreshLinkedCombos } from '../../catalog/combos'
import { scheduleOperationalSync } from '../../changes/schedule'
import { deviceRoleState } from '../../computer/role'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { setSetting } from '../../frame/settings'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'

/** Whoever publishes. Nobody until the program has started its timers, so that a test says itself when that is done. */
type Publisher = {
  publish(): Promise<unknown>
  photosChanged(ids: readonly number[]): void
}

let publisher: Publisher | null = null
let timer: NodeJS.Timeout | undefined

export function attendPublishing(by: Publisher | null): void {
  publisher = by
}

/** Has changed products, and the combos made of them, published to the online store. */
export function queueStorefrontProductSync(productIds: readonly number[], includeImages = false): void {
  const ids = new Set([...productIds, ...refreshLinkedCombos(), ...combosUsing(productIds)])
  if (!ids.size) return
  setSetting('storefront_pending_sync', '1')
  scheduleOperationalSync('da publicação de produtos no catálogo')
  if (includeImages && deviceRoleState().isHost) publisher?.photosChanged(productIds)
  publishSoon(900)
}

/** Many quick changes are published together. */
export function publishSoon(delayMs: number): void {
  if (timer || !publisher || !deviceRoleState().isHost) return
  const company = tenantRequestContext()
  timer = setTimeout(() => {
    timer = undefined
    if (tenantContextChanged(company)) return
    publisher?.publish().catch(error => appendRuntimeLog(`Catálogo online pendente: ${messageOf(error)}`))
  }, delayMs)
  timer.unref()
}

export function forgetQueuedPublishing(): void {
  clearTimeout(timer)
  timer = undefined
}
