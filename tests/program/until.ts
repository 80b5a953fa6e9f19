import type { Page } from 'playwright-core'
import { vi } from 'vitest'

/** Waits until something is so, as patiently as a page is waited for: on a busy computer everything comes late. */
export const until = (condition: () => unknown) => vi.waitUntil(condition, { timeout: 30_000 })

/** As somebody reads what has come up: a press before that may be the second half of one for what stood there. */
export const lookAt = (page: Page) =>
  page.evaluate(
    () => new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve, 600)))),
  )
