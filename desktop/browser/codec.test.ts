/*
 * Crashes the codec's page in the middle of a job and checks that this job is rejected while the
 * next picture is still decoded.
 */
import { afterAll, expect, test } from 'vitest'
import { fromBitmap } from '../picture'
import { Codec } from './codec'
import { findBrowser } from './find'
import { HiddenBrowser } from './hidden-browser'

const hidden = new HiddenBrowser(true)
afterAll(() => hidden.close())

test.runIf(findBrowser())('a picture that was too much for its page leaves room for the next', async () => {
  const codec = new Codec(hidden)
  const square = fromBitmap(new Uint8Array(16 * 16 * 4).fill(200), 16, 16, codec.jpeg)
  // The codec opens its page at the first job, so this gives the search below a target to find.
  await square.jpeg(80)
  const browser = await hidden.running()
  const { targetInfos } = await browser.call('Target.getTargets')
  const { targetId } = targetInfos.find(one => one.url.startsWith('http://127.0.0.1'))!
  const { sessionId } = await browser.call('Target.attachToTarget', { targetId, flatten: true })
  // These 144,000,000 bytes keep the job under way when the crash arrives.
  const late = codec.jpeg(new Uint8Array(6000 * 6000 * 4), 6000, 6000, 80)
  browser.call('Page.crash', undefined, sessionId).catch(() => {})
  await expect(late).rejects.toThrow('A página foi encerrada.')
  expect((await codec.picture(await square.jpeg(80))).width).toBe(16)
})
