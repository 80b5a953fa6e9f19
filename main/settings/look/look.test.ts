/*
 * Exercises the look channels in a shop that each test opens for itself, from the call down to
 * stored settings and pushed events. The colour tests show that a computer's overrides live apart
 * from the company's row and that a refused save leaves none behind. The shortcut tests show what
 * is filtered out before storing and who is turned away.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSetting } from '../../frame/settings'

let shop: Shop
afterEach(() => shop.close())

const primary = (color: string) => ({ tenant_primary_color: color })

test('a till takes colours of its own and gives them back', async () => {
  // The accent row is emptied to show that a read still yields a usable colour instead of an empty
  // string.
  shop = await openShop({ login: julianaPin, settings: { tenant_accent_color: '' } })
  const before = await shop.invoke('appearance:local:get')
  expect(before).toMatchObject({ customized: false, values: { tenant_accent_color: '#f59e0b' } })

  // ' #ABC ' is trimmed, lowercased and widened to #aabbcc. The expected value is the company's
  // colour, as nothing is overridden yet.
  const saved = await shop.invoke('appearance:local:save', { patch: primary(' #ABC '), expected: primary('#075bff') })
  expect(saved).toMatchObject({ customized: true, values: primary('#aabbcc'), branding: { primaryColor: '#aabbcc' } })
  expect(shop.pushes.at(-1)).toMatchObject({ channel: 'branding:changed', payload: { primaryColor: '#aabbcc' } })
  // The company's own row keeps its colour, for only the override was written.
  expect(getSetting('tenant_primary_color')).toBe('#075bff')

  const back = await shop.invoke('appearance:local:save', { reset: true })
  expect(back).toMatchObject({ customized: false, values: before.values })
})

test.each([
  ['a colour that changed in another window', primary('#111111'), primary('#222222'), 'em outra janela'],
  ['a colour whose former value is unknown', primary('#111111'), {}, 'em outra janela'],
  ['a word', primary('blue'), primary('#075bff'), 'Use o formato #075BFF.'],
  ['anything but colours', { ...primary('#111111'), tenant_logo_path: '/x' }, primary('#075bff'), 'pertencem ao Host'],
])('refuses %s and changes nothing', async (_, patch, expected, message) => {
  shop = await openShop({ login: julianaPin })
  await expect(shop.invoke('appearance:local:save', { patch, expected })).rejects.toThrow(message)
  expect(await shop.invoke('appearance:local:get')).toMatchObject({ customized: false })
})

test('keys and quick bar are stored for every register, without what nobody may assign', async () => {
  shop = await openShop({ login: ritaPin })
  // An emptied key is stored as it is, whereas the two ids that may not be assigned vanish without
  // an error.
  const answer = await shop.invoke('settings:shortcuts-save', {
    shortcuts: { open_pdv: ' F2 ', open_sales: '', open_deliveries524: 'F3', unknown: 'F4' },
    quickActions: ['open_pdv', 'open_shortcuts', 'open_pdv', 'open_cash'],
  })
  const stored = { shortcuts: { open_pdv: 'F2', open_sales: '' }, quickActions: ['open_pdv', 'open_cash'] }
  expect(answer).toMatchObject({ ...stored, syncedToCashRegisters: false, syncQueued: false })
  expect(JSON.parse(getSetting('pdv_shortcuts_json'))).toEqual(stored.shortcuts)
  expect(shop.pushes).toContainEqual({ channel: 'shortcuts:changed', payload: stored })
})

test.each([
  ['one key for two functions', ritaPin, 'host', 'O atalho f 2 está repetido.'],
  ['a cashier', julianaPin, 'host', 'Somente o proprietário'],
  ['a till where nobody is logged in', undefined, 'host', 'Somente o proprietário'],
  ['a terminal', ritaPin, 'terminal', 'gerenciados pelo computador Host'],
])('%s changes no keys', async (_, pin, role, message) => {
  shop = await openShop({ login: pin })
  setSetting('device_role', role)
  // The same doubled choice serves all the rows. Where person or role is wrong, the guard's
  // message must come and not the one about the repeated key.
  const choice = { shortcuts: { open_pdv: 'F2', open_sales: 'f 2' }, quickActions: [] }
  await expect(shop.invoke('settings:shortcuts-save', choice)).rejects.toThrow(message)
  expect(getSetting('pdv_shortcuts_json')).toBe('')
})
