/*
 * Runs a real headless browser and compares its list of pages before and after
 * keepDeveloperToolsClosed is installed. Tools opened beforehand must go as well as those opened
 * afterwards, while the data page stays.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { keepDeveloperToolsClosed } from './developer-tools'
import { findBrowser } from './find'
import { BrowserProcess } from './process'

test.skipIf(!findBrowser())('developer tools close as soon as they open, and the page stays', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'tools-'))
  const browser = new BrowserProcess(findBrowser()!, profile, ['--headless', 'data:text/html,Loja'], true)
  const open = async () => {
    const { targetInfos } = await browser.call('Target.getTargets')
    return targetInfos.filter(({ type }) => type === 'page').map(({ url }) => url)
  }
  try {
    await expect.poll(open).toEqual(['data:text/html,Loja'])
    const tools = { url: 'devtools://devtools/bundled/devtools_app.html' }
    await browser.call('Target.createTarget', tools)
    // Unguarded tools count as a page, so the list of one at the end proves that they were closed.
    expect(await open()).toHaveLength(2)
    await keepDeveloperToolsClosed(browser)
    // The target may be closed before its creation is answered, so a rejection here is no failure.
    await browser.call('Target.createTarget', tools).catch(() => {})
    await expect.poll(open).toEqual(['data:text/html,Loja'])
  } finally {
    await browser.close()
    rmSync(profile, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
  }
})
