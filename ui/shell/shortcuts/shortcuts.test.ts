/*
 * Tests how key presses and stored texts come to one spelling, how stored keys merge with the
 * defaults, and how the quick bar is filled and tied to rights. The functions under test take
 * values and return values, so nothing is drawn. The ids come from the shared action rows, so a
 * change there can fail these tests.
 */
import { expect, test } from 'vitest'
import { defaultQuickBars, quickActionRows, quickBarActionIds } from '../../../common/company/quick-actions'
import { type KeyPress, normalizeShortcut, shortcutFromEvent } from './key-text'
import { orderQuickActions, parseQuickActions, quickActionPermission, quickActionsOrDefault } from './quick-bar'
import { defaultShortcuts, hasRepeats, normalizeShortcutMap, shortcutOwner } from './shortcut-map'

/**
 * An empty key counts as nameless, so a case that gives only a code is read from that code.
 */
const press = (keys: Partial<KeyPress>): KeyPress => ({
  key: '',
  code: '',
  ctrlKey: false,
  altKey: false,
  shiftKey: false,
  metaKey: false,
  ...keys,
})

test.each([
  [{ key: 'c', ctrlKey: true, shiftKey: true }, 'Ctrl+Shift+C'],
  [{ key: 'Shift', shiftKey: true }, ''],
  [{ key: 'Dead', code: 'Quote' }, 'Quote'],
  [{ key: 'Dead', code: 'KeyN', altKey: true }, 'Alt+N'],
  [{ key: ' ', ctrlKey: true }, 'Ctrl+Space'],
  [{ key: '+', code: 'NumpadAdd', ctrlKey: true }, 'Ctrl+Plus'],
])('the keys %j are "%s", also after they were stored', (keys, text) => {
  expect(shortcutFromEvent(press(keys))).toBe(text)
  // "Ctrl+Plus" survives the split at the plus sign only because the key is spelt as a word.
  expect(normalizeShortcut(text)).toBe(text)
})

test.each([
  ['shift+ctrl+c', 'Ctrl+Shift+C'],
  ['alt + 1', 'Alt+1'],
  ['Ctrl+', ''],
  [null, ''],
])('the stored text %j is "%s"', (stored, text) => {
  expect(normalizeShortcut(stored)).toBe(text)
})

test('one key belongs to one action, whatever was stored', () => {
  expect(hasRepeats(Object.values(defaultShortcuts))).toBe(false)
  // The map is built from the action rows, so a stray name like "constructor" adds nothing.
  // Actions left out here keep their default only while no stored action holds that key.
  const map = normalizeShortcutMap('{"open_pdv":"f2","new_sale":"","constructor":"F9"}')
  expect(map).toMatchObject({ open_pdv: 'F2', new_sale: '', focus_product_search: '', finish_sale: 'F10' })
  expect(hasRepeats(Object.values(map))).toBe(false)
  expect(shortcutOwner(map, 'F2', 'open_cash')).toBe('open_pdv')
  expect(shortcutOwner(map, 'F2', 'open_pdv')).toBeUndefined()
  expect(shortcutOwner(map, '', 'open_pdv')).toBeUndefined()
  expect(normalizeShortcutMap('not json')).toEqual(defaultShortcuts)
})

test('the quick bar leads with the sales channels, keeps the company’s order and is filled up', () => {
  const available = [...quickBarActionIds]
  const saved = available.filter(id => id !== 'open_delivery').slice(-12)
  const bar = orderQuickActions(JSON.stringify(saved), available)
  expect(bar.slice(0, 4)).toEqual(['open_catalog_online', 'open_delivery', 'open_ifood', 'open_99food'])
  // Four channels leave eight of twelve places. The saved ids must hold no channel themselves, as
  // a repeat would be dropped.
  expect(bar.slice(4)).toEqual(saved.slice(0, 8))

  expect(orderQuickActions(['open_sales', 'open_finance'], ['open_pdv', 'open_sales'])).toEqual([
    'open_sales',
    'open_pdv',
  ])
  // The retail defaults still become candidates here, but the filter by availability drops them
  // all.
  expect(orderQuickActions(saved, [])).toEqual([])
  expect(parseQuickActions('["open_pdv","open_pdv","open_shortcuts","nothing"]')).toEqual(['open_pdv'])
  expect(quickActionsOrDefault('not json')).toEqual(defaultQuickBars.retail)
})

test.each([
  ['open_reports', 'reports'],
  ['checkout_payment_pix', 'sell'],
  ['focus_catalog_search', 'products'],
  ['open_cash_action', 'cash'],
  ['sync_now', 'public'],
])('%s needs the right "%s"', (id, right) => {
  expect(quickActionPermission(quickActionRows.find(row => row.id === id))).toBe(right)
})
