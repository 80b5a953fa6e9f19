import { vi } from 'vitest'

/** Waits until something is so, as patiently as a page is waited for: on a busy computer everything comes late. */
export const until = (condition: () => unknown) => vi.waitUntil(condition, { timeout: 30_000 })
