/*
 * Fills the log past its limit and checks that the next entry cuts it, with the clock moved
 * forward or back by days.
 */
import { appendFileSync, statSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { appendRuntimeLog, runtimeLogPath } from './runtime-log'

let shop: Shop
afterEach(() => {
  vi.useRealTimers()
  shop.close()
})

test('the log of a program that is never closed stays small', async () => {
  shop = await openShop()
  const size = () => statSync(runtimeLogPath()).size
  const today = Date.now()
  appendRuntimeLog('hoje')
  // The second time its clock is put back.
  for (const day of [6, 3]) {
    vi.useFakeTimers({ toFake: ['Date'], now: today + day * 86_400_000 })
    appendRuntimeLog(`dia ${day}`)
    expect(size()).toBeLessThan(400_000)
    // Three million bytes exceed the 2 MiB limit, so the next entry leaves at most 393,216 of
    // them.
    appendFileSync(runtimeLogPath(), 'linha\n'.repeat(500_000))
  }
})
