/*
 * Runs the save over the whole settings table instead of a hand-picked list, so a setting added to
 * the table is covered too. otherValue gives a value to change to, and the lists below pick out
 * the hidden settings, those a screen may choose and those kept for other operations. The first
 * test saves as the Host and the second as a terminal, which also receives the company's values
 * from outside.
 */
import { afterEach, expect, test } from 'vitest'
import type { Setting } from '../../../common/settings/kinds'
import { isChosenSetting, settings } from '../../../common/settings/table'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { settingsMap } from '../../frame/settings'
import { applyHostMasterSettings } from '../host-settings'
import type { SettingsWrite } from '../page-access'

let shop: Shop
afterEach(() => shop?.close())

/** Another value than the one that it starts with. */
function otherValue(key: string, setting: Setting): string {
  // A bare 'x' would not do for these keys: a company document needs valid check digits, and a
  // front model other than classic is stored as catalog.
  if (key === 'company_document') return '11444777000161'
  if (key === 'company_email') return 'loja@example.com'
  if (key === 'pos_time_pricing533') return '{}'
  if (key === 'pos_front_model') return 'classic'
  if (key === 'pos_catalog_grid') return '3'
  // This counts on the start value not being the last one in the list.
  if (setting.kind === 'choice') return setting.allowed.at(-1)!
  if (setting.kind === 'switch') return setting.start === '1' ? '0' : '1'
  if (setting.kind === 'number') return String(Number(setting.start) + 1)
  return setting.kind === 'color' ? '#123456' : 'x'
}

/**
 * Where a table key contains *, 1 takes its place to give a concrete key to send.
 */
const all = [...settings].map(([key, setting]) => ({
  key: key.replace('*', '1'),
  ...setting,
  other: otherValue(key, setting),
}))
const valuesOf = (some: typeof all): SettingsWrite => Object.fromEntries(some.map(({ key, other }) => [key, other]))
const hidden = all.filter(setting => setting.hidden)
const chosen = all.filter(({ key }) => isChosenSetting(key))
const kept = all.filter(setting => !setting.hidden && !isChosenSetting(setting.key))

test('the Host’s screen changes every setting that is to be chosen, sees no hidden one and writes nothing else', async () => {
  shop = await openShop({ login: ritaPin })
  for (const { key } of hidden)
    await expect(shop.invoke('settings:save', { [key]: 'x' })).rejects.toThrow('Esta configuração é protegida.')
  await expect(shop.invoke('settings:save', { company_nane: 'x' } as SettingsWrite)).rejects.toThrow('desconhecida')

  const { settings: shown } = await shop.invoke('settings:save', valuesOf(chosen))
  // The price schedule may be stored in another form than the '{}' that was sent, so it is set
  // aside from the comparison.
  expect({ ...shown, pos_time_pricing533: '{}' }).toMatchObject(valuesOf(chosen))
  expect(hidden.filter(({ key }) => Object.hasOwn(shown, key))).toEqual([])

  // Interest on late payments is stored too, by its own rules.
  const others = kept.filter(({ key }) => !key.startsWith('credit_late_interest_'))
  const before: Record<string, string> = settingsMap()
  // This save stores none of these keys, so sending them alone must fail. With support_hours
  // beside them it succeeds, but must leave them as they were.
  await expect(shop.invoke('settings:save', valuesOf(others))).rejects.toThrow('Nada foi salvo')
  // As a screen sends back all that it was shown.
  await shop.invoke('settings:save', { ...valuesOf(others), support_hours: 'a' })
  const after: Record<string, string> = settingsMap()
  expect(others.filter(({ key, other }) => before[key] !== other && after[key] === other)).toEqual([])
})

test('a register changes what is its own, and the company’s settings come from the Host alone', async () => {
  shop = await openShop({ login: ritaPin, settings: { device_role: 'terminal' } })
  const own = chosen.filter(({ manager }) => manager === 'computer')
  const { settings: shown } = await shop.invoke('settings:save', valuesOf(own))
  expect(shown).toMatchObject(valuesOf(own))
  for (const { key, other } of chosen.filter(({ manager }) => manager === 'company'))
    if (key !== 'pos_time_pricing533')
      await expect(shop.invoke('settings:save', { [key]: other }), key).rejects.toThrow(
        'controladas pelo computador Host',
      )

  // This key passes the check on company settings, yet an operation of its own writes it, so
  // nothing would be stored.
  await expect(shop.invoke('settings:save', { tef_enabled: '1' })).rejects.toThrow('Nada foi salvo')

  const before: Record<string, string> = settingsMap()
  // Only company settings whose value really differs may be reported. The computer's own keys are
  // sent along to show that they are ignored.
  const company = all.filter(({ key, manager, other }) => manager === 'company' && before[key] !== other)
  const { changedKeys } = applyHostMasterSettings(Object.fromEntries(all.map(({ key, other }) => [key, other])))
  expect(changedKeys.toSorted()).toEqual(company.map(({ key }) => key).toSorted())
})
