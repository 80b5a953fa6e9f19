import { setTimeout as rest } from 'node:timers/promises'
import type { Page } from 'playwright-core'

/** As fast as a scanner: no key waits until the one before was heard. A radio one rests between them. */
export async function scannerAt(page: Page) {
  const keyboard = await page.context().newCDPSession(page)
  return async (code: string, restMs = 0): Promise<void> => {
    const keys: Promise<unknown>[] = []
    for (const text of [...code, '\r']) {
      const key = text === '\r' ? { key: 'Enter', windowsVirtualKeyCode: 13 } : { key: text }
      keys.push(keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', text, ...key }))
      if (restMs) await rest(restMs)
    }
    await Promise.all(keys)
  }
}
