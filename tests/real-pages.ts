import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openDesktop } from '../desktop/browser/desktop'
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
