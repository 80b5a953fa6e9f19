import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openDesktop } from '../desktop/browser/desktop'
import type { Window } from '../desktop/types'
import type { Shop } from './shop'

/** Gives a test shop the real hidden browser for its documents; all else stays the double's. The answer ends it. */
export async function withRealPages(shop: Shop): Promise<() => void> {
  const root = mkdtempSync(join(tmpdir(), 'pages-'))
  const options = { version: '1.0.0', packaged: false, resources: root, end: () => {} }
  const { desktop } = openDesktop(options)
  desktop.prepare({ name: 'Loja', userData: root, windowsId: '', imageScheme: 'shop-image' })
  shop.desktop.open = (wanted => desktop.open(wanted)) as typeof shop.desktop.open
  return () => {
    desktop.exit(0)
    rmSync(root, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
  }
}

/** The words of a page that are cut off at the right edge of its paper. */
export const cutOff = (window: Window): Promise<string[]> =>
  window.run(`(() => {
    const edge = document.body.getBoundingClientRect().right + 1
    const words = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    const beyond = []
    while (words.nextNode()) {
      range.selectNodeContents(words.currentNode)
      if (range.getBoundingClientRect().right > edge && words.currentNode.data.trim()) beyond.push(words.currentNode.data)
    }
    return beyond
  })()`)
