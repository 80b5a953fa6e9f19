import { pos } from './state'

/* Lives as long as the page, not as long as the screen: a sale whose saving was not confirmed keeps its id when the
   operator looks at another screen, so that confirming it again can never store it twice. */
const ids = new Map<string, string>()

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

/** The sale was stored: whatever the tab sells next is another one. */
export function forgetRequestId(tabId: string): void {
  ids.delete(tabId)
}

export const hasRequestId = (tabId: string): boolean => ids.has(tabId)
