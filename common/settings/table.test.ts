/*
 * Checks the settings table against the lists it is merged from, then the lookups and value rules
 * built on it. Keys are resolved by their exact name first and then by the head of a family.
 */
import { expect, test } from 'vitest'
import type { Setting } from './kinds'
import { isHostMasterSettingKey, isPublicSetting, isSettingKey, settings } from './table'
import { allowedValue, isSwitchedOn, readableValue } from './values'

/**
 * Found by folder, so a new list that table.ts doesn't spread in fails the first test.
 */
const lists = import.meta.glob<Record<string, Record<string, Setting>>>('./{chosen,kept}/*.ts', { eager: true })

// The map holds a key once, so one standing in two lists leaves the sorted keys unequal. Empty
// starts are skipped.
test('every setting stands in one list and starts with a value that it allows', () => {
  const keys = Object.values(lists).flatMap(file => Object.values(file).flatMap(Object.keys))
  expect(keys.toSorted()).toEqual([...settings.keys()].toSorted())
  for (const [key, { start }] of settings) if (start) expect([key, allowedValue(key, start)]).toEqual([key, start])
})

test('a key with a changing part belongs to its family, an unknown one to nobody', () => {
  expect(isHostMasterSettingKey('pos_product_surcharge_7')).toBe(true)
  expect(isPublicSetting('backup_recovery_key_0a1b')).toBe(false)
  for (const key of ['company_nane', '__proto__', 'constructor', '']) expect(isSettingKey(key)).toBe(false)
})

// The count keeps a pattern that matches nothing from passing as an empty list.
test('unsent closings, the card terminal, caches and the dates of the last scan are this computer’s', () => {
  const here = [...settings.keys()].filter(key => /^tef_|_cache$|_outbox$|_cached_at$|_last_.*_date$/.test(key))
  expect(here.length).toBeGreaterThan(20)
  expect(here.filter(isHostMasterSettingKey)).toEqual([])
})

// Reading leaves numbers alone, putting right bounds them: with 5 to 24 allowed, "40" becomes
// "24", but "0" means nothing and gives the default "10". Only reading folds capitals in a choice.
test.each([
  ['pdv_theme_mode', 'contrast', 'contrast', 'contrast'],
  ['pdv_theme_mode', 'neon', 'soft', 'soft'],
  ['printer_transport', 'Network', 'network', 'windows'],
  ['tenant_accent_color', 'red', '#f59e0b', '#f59e0b'],
  ['tenant_secondary_color', 'green', '#00a979', '#00a979'],
  ['tenant_accent_color', '#ABC', '#ABC', '#aabbcc'],
  ['pdv_watermark_opacity', '40', '40', '24'],
  ['pdv_watermark_opacity', '0', '0', '10'],
  ['printer_margin_mm', '0', '0', '0'],
  ['credit_default_interest_percent', '2,5', '2,5', '2.5'],
  ['company_name', ' Sol ', ' Sol ', ' Sol '],
  ['fiscal_issue_mode', '', '', 'automatic'],
])('%s holding “%s” reads as “%s” and is put right as “%s”', (key, stored, read, settled) => {
  expect([readableValue(key, stored), allowedValue(key, stored)]).toEqual([read, settled])
})

// Starting at "1", only "0" turns it off; otherwise only "1" turns it on.
test('a switch without a value stands as it starts', () => {
  expect(isSwitchedOn('print_after_sale', '')).toBe(true)
  expect(isSwitchedOn('printer_cut_paper', undefined)).toBe(false)
})
