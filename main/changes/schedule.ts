import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'

/** Whoever works through the changes: the two controllers, and the push itself for the time between two companies. */
type Attendants = {
  background(reason: string, delayMs: number): boolean
  priority(reason: string, delayMs: number): void
  push(): Promise<unknown>
}

/** Nobody until the program has started them, so that a test says itself who exchanges when. */
let attendants: Attendants | null = null

let revision = 0
let waiting = new Set<string>()
let timer: NodeJS.Timeout | undefined

const burstMs = 300

/**
 * Tells the exchange with the cloud that something was stored. The reason completes the sentence "Sincronização …
 * pendente", and its words decide what is sent: see reasons.ts.
 */
export function scheduleOperationalSync(reason = 'local-change'): void {
  revision += 1
  if (!attendants) return
  attendants.priority(reason, 150)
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
  if (heard.includes(true)) return
  attendants?.push().catch(error => {
    appendRuntimeLog(`Sincronização ${reasons.at(-1)} pendente: ${messageOf(error)}`)
  })
}

/** Asks for a run in the background. False where nobody runs there. */
export function requestBackgroundSync(reason = 'local-change', { delayMs = 75 } = {}): boolean {
  return attendants?.background(reason, delayMs) ?? false
}

/** Grows with every change, so that a push can tell whether something changed after it had read its data. */
export const backgroundMutationRevision = (): number => revision

export function attendChanges(by: Attendants | null): void {
  attendants = by
}

export function forgetScheduledSync(): void {
  clearTimeout(timer)
  waiting = new Set()
}
