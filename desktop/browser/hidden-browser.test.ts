/*
 * Gets a real hidden browser stuck in two ways and checks that the waiting call is rejected and
 * that running() then gives another process. The cases share one instance, so the second begins
 * with the browser that replaced the first.
 */
import { afterAll, expect, test } from 'vitest'
import { findBrowser } from './find'
import { HiddenBrowser } from './hidden-browser'
import type { BrowserProcess } from './process'

const hidden = new HiddenBrowser(true, undefined, { startMs: 30_000, silenceMs: 1000, stepMs: 2000 })
afterAll(() => hidden.close())

async function neverEnding(browser: BrowserProcess): Promise<unknown> {
  const { targetId } = await browser.call('Target.createTarget', { url: 'about:blank' })
  const { sessionId } = await browser.call('Target.attachToTarget', { targetId, flatten: true })
  // The browser itself still answers meanwhile, so it is the stepMs limit of 2000 that ends this
  // wait.
  const expression = 'new Promise(() => {})'
  return browser.call('Runtime.evaluate', { expression, awaitPromise: true }, sessionId)
}

test
  .runIf(findBrowser() && process.platform !== 'win32')
  .each<[string, (browser: BrowserProcess) => Promise<unknown>]>([
    [
      'a browser that no longer answers',
      browser => {
        // A stopped process stays alive but silent: the check sent every 500 ms gets no answer
        // within 1000 ms, and the browser is killed.
        process.kill(browser.pid, 'SIGSTOP')
        return browser.call('Target.getTargets')
      },
    ],
    ['a document without an end', neverEnding],
  ])('%s is given up, and the next document gets another', async (_, step) => {
  const stuck = await hidden.running()
  await expect(step(stuck)).rejects.toThrow('O navegador foi encerrado.')
  const next = await hidden.running()
  expect(next.pid).not.toBe(stuck.pid)
  await next.call('Target.getTargets')
})
