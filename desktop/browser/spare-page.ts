import { Page, type PageRules } from './page'
import type { BrowserProcess } from './process'

/** The next page of each browser: to open one takes longer than to lay out a receipt in it. */
const spares = new WeakMap<BrowserProcess, Promise<string | null>>()

async function openBlank(browser: BrowserProcess, browserContextId?: string): Promise<string> {
  const { targetId } = await browser.call('Target.createTarget', { url: 'about:blank', browserContextId })
  return targetId
}

/** Opens the next page while nobody waits for it. It is always a new one: no document comes after another one's. */
export function keepSparePage(browser: BrowserProcess): void {
  if (!browser.gone && !spares.has(browser))
    spares.set(
      browser,
      openBlank(browser).catch(() => null),
    )
}

/** A page that has shown nothing yet. Whoever takes it closes it. */
export async function takeBlankPage(browser: BrowserProcess, rules: PageRules, contextId?: string): Promise<Page> {
  if (contextId) return Page.attach(browser, await openBlank(browser, contextId), rules)
  const kept = spares.get(browser)
  spares.delete(browser)
  const spare = await kept
  if (spare) {
    try {
      return await Page.attach(browser, spare, rules)
    } catch {
      // It broke down while it waited, as pages do when memory runs short.
      browser.call('Target.closeTarget', { targetId: spare }).catch(() => {})
    }
  }
  return Page.attach(browser, await openBlank(browser), rules)
}
