/*
 * Pins how long a fiscal pause holds and what makes it lapse. The pause lives in three settings,
 * its end, reason and beginning, and reading it through fiscalGlobalBlock or
 * assertFiscalRequestWindow also clears one that no longer counts. The tests therefore move the
 * shop's clock and read again.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { getSetting, setSettings } from '../frame/settings'
import { assertFiscalRequestWindow, fiscalGlobalBlock, setFiscalGlobalBlock } from './block'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ at: '2026-07-31T12:00:00.000Z' })
})
afterEach(() => shop.close())

const minute = 60_000

// Less than 65 minutes, or no number at all, is raised to 65.
test.each([
  [30, 65],
  ['x', 65],
  [undefined, 65],
  [120, 120],
])('a pause of %j minutes lasts %i, is refused with its end and ends by itself', (asked, minutes) => {
  const until = setFiscalGlobalBlock(asked, 'Rejeição: 656')
  expect(fiscalGlobalBlock()).toEqual({
    until,
    remainingMs: minutes * minute,
    reason: 'Rejeição: 656',
    createdAt: '2026-07-31T12:00:00.000Z',
  })
  expect(assertFiscalRequestWindow).toThrow(
    expect.objectContaining({ code: 'FISCAL_COOLDOWN_656', nextAttemptAt: until }),
  )
  // At exactly the end nothing remains, so the pause is over, and the check itself empties the
  // settings.
  shop.clock.advance(minutes * minute)
  expect(assertFiscalRequestWindow).not.toThrow()
  expect(getSetting('fiscal_global_block_reason')).toBe('')
})

test('no pause outlives four hours, nor a clock that was set back', () => {
  setFiscalGlobalBlock(480)
  shop.clock.advance(240 * minute)
  expect(fiscalGlobalBlock()).not.toBeNull()
  // Four hours of the 480 minutes are still left, but its age is now one millisecond over the
  // limit.
  shop.clock.advance(1)
  expect(fiscalGlobalBlock()).toBeNull()
  setFiscalGlobalBlock()
  // Ten minutes back would be tolerated.
  shop.clock.advance(-11 * minute)
  expect(fiscalGlobalBlock()).toBeNull()
})

test('a pause without its beginning counts from the refused request', () => {
  const half = new Date(Date.now() - 30 * minute)
  const two = (part: number) => String(part).padStart(2, '0')
  // The number is built from local time because it is read back as local time.
  const request = `QRVO-${half.getFullYear()}${[half.getMonth() + 1, half.getDate(), half.getHours(), half.getMinutes(), half.getSeconds()].map(two).join('')}-a1b2`
  const stored = (reason: string) =>
    setSettings({
      fiscal_global_block_until: new Date(Date.now() + minute).toISOString(),
      fiscal_global_block_reason: reason,
    })
  stored(`Consumo Indevido (${request})`)
  expect(fiscalGlobalBlock()?.createdAt).toBe(half.toISOString())
  stored('Consumo Indevido')
  expect(fiscalGlobalBlock()).toBeNull()
})
