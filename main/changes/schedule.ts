import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { type TenantRequestContext, tenantContextChanged, tenantRequestContext } from '../frame/tenant-context'
import type { PublishedProducts } from '../sync/catalog/upload/publish'
import type { SyncReason } from './reasons'

/** Whoever exchanges with the cloud. Those who change something know only these. */
type Attendants = {
  /** Runs everything soon; false where nobody runs in the background. */
  background(reason: SyncReason, delayMs: number): boolean
  /** Exchanges people and rules soon. */
  priority(reason: SyncReason, delayMs: number): void
  /** Sends what this computer did. */
  push(options?: { forceFullSnapshot?: boolean }): Promise<unknown>
  /** Tells the company's other computers who works here. */
  presence(): Promise<unknown>
  /** Exchanges people and rules now. */
  master(): Promise<MasterExchange>
  /** Fetches what the other registers sold. */
  history(): Promise<unknown>
  /** Makes products known to the cloud now. */
  publish(ids: readonly number[], company: TenantRequestContext, options?: Unsent): Promise<PublishedProducts>
}

type Unsent = {
  /** Of these products only those that the cloud doesn't have as they are here. */
  onlyUnsent?: boolean
}

export type MasterExchange = {
  ok: boolean
  pushed?: boolean
  queued?: boolean
  skipped?: boolean
  reason?: string
  error?: string
}

/** Nobody until the program has started them, so that a test says itself who exchanges when. */
let attendants: Partial<Attendants> = {}

let revision = 0
let waiting = new Set<SyncReason>()
let timer: NodeJS.Timeout | undefined

const burstMs = 300

/** Tells the exchange with the cloud that something was stored, and why: see reasons.ts. */
export function scheduleOperationalSync(reason: SyncReason = 'local-change'): void {
  revision += 1
  if (!attendants.background) return
  attendants.priority?.(reason, 150)
  waiting.add(reason)
  clearTimeout(timer)
  timer = setTimeout(pass, burstMs)
  timer.unref()
}

/** Whether somebody is changing one thing after the other: a run follows as soon as they pause. */
export const changesAreComing = (): boolean => waiting.size > 0

function pass(): void {
  const reasons = [...waiting]
  waiting = new Set()
  // Each reason of a burst counts: after a closing and a sale the closing's figures are due as well.
  const heard = reasons.map(reason => requestBackgroundSync(reason, { delayMs: 25 }))
  if (!heard.includes(true)) syncLocalDataInBackground({}, `Sincronização ${reasons.at(-1)} pendente`)
}

/** Asks for a run in the background. False where nobody runs there. */
export function requestBackgroundSync(reason: SyncReason = 'local-change', { delayMs = 75 } = {}): boolean {
  return attendants.background?.(reason, delayMs) ?? false
}

/** Grows with every change, so that a push can tell whether something changed after it had read its data. */
export const backgroundMutationRevision = (): number => revision

/*
 * For work that is done whether or not the cloud hears of it now.
 */

export function syncLocalDataInBackground(options: { forceFullSnapshot?: boolean } = {}, pending = ''): void {
  attendants.push?.(options).catch(error => {
    if (pending) appendRuntimeLog(`${pending}: ${messageOf(error)}`)
  })
}

export function tellPresence(occasion: string): void {
  attendants.presence?.().catch(error => appendRuntimeLog(`Presença ${occasion}: ${messageOf(error)}`))
}

export function recoverHistoryInBackground(subject: string): void {
  const company = tenantRequestContext()
  attendants.history?.().catch(error => {
    if (!tenantContextChanged(company)) appendRuntimeLog(`${subject}: ${messageOf(error)}`)
  })
}

/** For who tells the person whether the other registers have it already. */
export const exchangeMasterData = async (): Promise<MasterExchange> =>
  attendants.master?.() ?? { ok: true, queued: true, reason: 'continuing_in_background' }

export async function publishProducts(
  ids: readonly number[],
  company: TenantRequestContext,
  options?: Unsent,
): Promise<PublishedProducts> {
  if (!attendants.publish) throw new Error('Não foi possível preparar os produtos para o catálogo Cloud.')
  return attendants.publish(ids, company, options)
}

export function attendChanges(by: Partial<Attendants> | null): void {
  attendants = by ?? {}
}

export function forgetScheduledSync(): void {
  clearTimeout(timer)
  waiting = new Set()
}
