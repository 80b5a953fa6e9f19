/*
 * Checks the daily notice of what customers owe, against a shop with open debts and a clock that
 * each test sets. The tests follow one notice from the desktop, or from the program itself, to the
 * route it opens, and look at the stored date that keeps it from coming twice.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { openDebts } from '../customer-debt/debt-fixtures'
import { notifyCreditDueOnceDaily } from './due-notice'

let shop: Shop
beforeEach(async () => {
  shop = await openDebts()
})
afterEach(() => shop.close())

/**
 * Asks twice on the same day, so a second notice would show in the list. The list grows over the
 * days of a test.
 */
const noticesOn = (day: string) => {
  shop.clock.set(`${day}T12:00:00Z`)
  notifyCreditDueOnceDaily()
  notifyCreditDueOnceDaily()
  return shop.desktop.notices.map(({ body, silent }) => [body.replaceAll('\u00a0', ' '), silent])
}

test('one notice a day tells what to collect, and a click opens it', () => {
  expect(noticesOn('2026-08-01')).toEqual([])
  // A day with nothing to collect stores no date, so the same day can still bring a notice.
  expect(getSetting('credit_last_notification_date')).toBe('')
  expect(noticesOn('2026-08-28')).toEqual([['2 parcela(s) vencendo em breve — R$ 80,00', false]])

  setSetting('notification_sound_enabled', '0')
  // The first entry is still the one of August, hence `slice(1)`.
  expect(noticesOn('2026-09-27').slice(1)).toEqual([
    [
      '3 parcela(s) vencida(s) — R$ 105,00\n2 parcela(s) vencendo em breve — R$ 80,00\n1 parcela(s) de carnê aguardam consulta ou cobrança',
      true,
    ],
  ])
  shop.desktop.notices[1]!.click()
  expect(shop.pushes.at(-1)).toEqual({ channel: 'navigate:route', payload: '/fiados' })
})

test('a shop that wants no such notices gets none', () => {
  setSetting('notification_receivable_enabled', '0')
  expect(noticesOn('2026-09-27')).toEqual([])
})

test('where the desktop shows none the program does, to whoever is logged in', () => {
  shop.desktop.noticesSupported = false
  const inside = () => shop.pushes.filter(({ channel }) => channel === 'notification:center')
  const { currentOperator } = state
  state.currentOperator = null
  noticesOn('2026-09-27')
  // Nobody has seen it, so the day does not count as told.
  expect([inside(), getSetting('credit_last_notification_date')]).toEqual([[], ''])
  state.currentOperator = currentOperator
  noticesOn('2026-09-27')
  expect(inside()).toEqual([expect.objectContaining({ payload: expect.objectContaining({ route: '/fiados' }) })])
})

test('a click after the window was closed does nothing', () => {
  noticesOn('2026-09-27')
  shop.window.destroy()
  shop.desktop.notices[0]!.click()
})
