/*
 * Checks in a real hidden browser that a blank page is kept ready, that it is new rather than
 * reused, and that losing it does not stop the next window. Both tests share one browser, and the
 * second starts from the spare the first leaves behind.
 */
import { afterAll, expect, test, vi } from 'vitest'
import type { Printers } from '../system/printers'
import { findBrowser } from './find'
import { HiddenBrowser } from './hidden-browser'
import { HiddenWindow } from './hidden-window'

const hidden = new HiddenBrowser(true)
afterAll(() => hidden.close())

const rules = { schemes: new Map(), encodeJpeg: async () => new Uint8Array() }
const open = () => new HiddenWindow({ area: {} }, { rules, printers: {} as Printers }, hidden)
const receipt = (text: string) => ({ address: `data:text/html,<p>${text}` })

async function pages(): Promise<string[]> {
  const { targetInfos } = await (await hidden.running()).call('Target.getTargets')
  return targetInfos.filter(({ type }) => type === 'page').map(({ targetId }) => targetId)
}

test.runIf(findBrowser())('the next page is ready when one was closed, and knows nothing of it', async () => {
  const first = open()
  await first.load(receipt('Ana'))
  const [used] = await pages()
  first.destroy()
  await vi.waitFor(async () => expect(await pages()).not.toContain(used))
  // Closing and opening happen in the background, so the count is polled until just the spare is
  // left.
  await vi.waitFor(async () => expect(await pages()).toHaveLength(1))
  const ready = await pages()

  // Two at once: one can take the spare, the other needs a page opened for it. Neither may show a
  // trace of "Ana".
  const next = [open(), open()]
  const seen = next.map(window => window.run('[location.href, history.length, document.body.innerText]'))
  expect(await Promise.all(seen)).toEqual([
    ['about:blank', 1, ''],
    ['about:blank', 1, ''],
  ])
  expect(await pages()).toEqual(expect.arrayContaining(ready))
  expect(await pages()).toHaveLength(2)
  for (const window of next) window.destroy()
})

test.runIf(findBrowser())('a page that broke down while it waited costs no receipt', async () => {
  await vi.waitFor(async () => expect(await pages()).toHaveLength(1))
  const browser = await hidden.running()
  const { processInfo } = await browser.call('SystemInfo.getProcessInfo')
  // Kills the processes that draw pages but leaves the browser itself running, so the spare's
  // target is broken when the next window wants it.
  for (const { type, id } of processInfo) if (type === 'renderer') process.kill(id, 'SIGKILL')
  const window = open()
  await window.load(receipt('Bia'))
  expect(await window.run('document.body.innerText')).toBe('Bia')
})
