/*
 * Checks which look a register ends up with and who may change the shared one. The table feeds the
 * normalizer directly, own choices over the company's; the other tests go through the shop's
 * channels, so rights, storage and pushes take part. They open a shop each, while the table's rows
 * open none, hence the optional call in afterEach.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { state } from '../frame/state'
import { normalizeHostManagedPosDisplay } from './pos-display-choices'

let shop: Shop
afterEach(() => shop?.close())

// The third object is matched in part. A grid of 9 is not taken, so the company's 4 stands, with 2
// rows; a scale of 3 comes down to 1.35. The model counter holds only with galleryDefaultVersion
// 521 beside it, otherwise it reads as showcase.
test.each([
  [{ grid: 9 }, { grid: 4 }, { grid: 4, rows: 2 }],
  [{ scale: 3 }, {}, { scale: 1.35 }],
  [{ model: 'counter' }, {}, { model: 'showcase' }],
  [{ model: 'counter', galleryDefaultVersion: 521 }, {}, { model: 'counter' }],
  [{ autoPrintReceipt: '1' }, {}, { receiptPrintMode: 'always', autoPrintReceipt: true }],
  [{ askQuantity: false }, { askQuantity: '1' }, { askQuantity: false }],
])('reads %j over %j', (own, company, expected) => {
  expect(normalizeHostManagedPosDisplay(own, company)).toMatchObject(expected)
})

test('a register has its own look, the company’s is for those who may change it', async () => {
  shop = await openShop({ login: julianaPin })
  const here = { deviceScope: 'loja--caixa-01' }
  const counter = { model: 'counter', grid: 4 }
  await shop.invoke('pos-display:save', { ...here, preferences: counter })
  expect(shop.pushes.at(-1)?.channel).toBe('pos:display-settings-changed')
  expect(await shop.invoke('pos-display:get', here)).toMatchObject({ local: true, preferences: counter })
  expect(await shop.invoke('pos-display:get', {})).toMatchObject({ local: false, preferences: { model: 'showcase' } })

  const company = { preferences: { model: 'reference' }, scope: 'company' as const }
  await expect(shop.invoke('pos-display:save', company)).rejects.toThrow()
  shop.login(ritaPin)
  expect(await shop.invoke('pos-display:save', company)).toMatchObject({ companyPreferences: { model: 'reference' } })
  // The register's own record still wins after the company's has changed.
  expect(await shop.invoke('pos-display:get', here)).toMatchObject({ preferences: counter })
})

test('with nobody logged in, neither the company’s look nor its prices by the clock change', async () => {
  shop = await openShop({ login: ritaPin })
  const { config } = await shop.invoke('pricing:schedule:get')
  // The schedule is read before the operator goes, so the refused save below sends a complete
  // config.
  state.currentOperator = null
  const settings = () => shop.db.prepare('SELECT * FROM settings ORDER BY key').all()
  const before = settings()
  const look = { preferences: { model: 'reference' }, scope: 'company' as const }
  await expect(shop.invoke('pos-display:save', look)).rejects.toThrow('Somente o proprietário')
  const raised = { ...config, enabled: true, percent: 50 }
  await expect(shop.invoke('pricing:schedule:save', { config: raised })).rejects.toThrow('Somente o proprietário')
  expect(settings()).toEqual(before)
})
