import { pos } from './state'

/* Lives as long as the page, not as long as the screen: a sale whose saving was not confirmed keeps its id when the
   operator looks at another screen, so that confirming it again can never store it twice. */
const ids = new Map<string, string>()
const sent = new Set<string>()

const random = () =>
  typeof globalThis.crypto?.randomUUID === 'function'
    ? crypto.randomUUID()
    : `${Date.now()}-${Math.random().toString(36).slice(2)}`

/** The id under which a tab's sale is saved, however often it is confirmed. */
export function requestIdOf(tabId: string): string {
  const known = ids.get(tabId)
  if (known) return known
  const id = `pos-${pos().operator?.id ?? 'operador'}-${tabId}-${random()}`
  ids.set(tabId, id)
  return id
}

/** The tab's sale goes on after the page was opened anew: stored meanwhile, it is found instead of made twice. */
export function keepRequestId(tabId: string, id: string): void {
  if (id) ids.set(tabId, id)
}

/** The sale was stored: whatever the tab sells next is another one. */
export function forgetRequestId(tabId: string): void {
  sent.delete(ids.get(tabId) ?? '')
  ids.delete(tabId)
}

/** Whether a sale was sent under this id: until its answer is heard, nobody knows whether it is stored. */
export const wasSent = (id: string): boolean => sent.has(id)
export const rememberSent = (id: string): void => void sent.add(id)

/** Whether the tab's sale was sent, and may be stored though nobody heard it. */
export const mayBeStored = (tabId: string): boolean => wasSent(ids.get(tabId) ?? '')

export const hasRequestId = (tabId: string): boolean => ids.has(tabId)
