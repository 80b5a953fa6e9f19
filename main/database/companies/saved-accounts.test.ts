/*
 * Saves companies through the vault of a shop signed in as loja-1, then checks the limit of three,
 * the order of the summaries and the refusal to write unprotected. The summaries are compared
 * whole, so a token among their fields would fail the test.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import {
  readSavedAccountVault,
  rememberCurrentAccount,
  rememberSavedAccount,
  removeSavedAccount,
} from './saved-accounts'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ settings: { tenant_id: 'loja-1', auth_token: 'segredo', account_email: 'Rita@Loja.com ' } })
})
afterEach(() => shop.close())

test('three companies are remembered, the one used last first, and no token is told', () => {
  rememberCurrentAccount()
  for (const tenantId of ['loja-2', 'loja-3']) rememberSavedAccount({ tenantId, token: 't' })
  expect(() => rememberSavedAccount({ tenantId: 'loja-4', token: 't' })).toThrow('já possui 3 empresas salvas')
  // The order follows lastUsedAt, so loja-1 needs a later time than the other two to come first.
  shop.clock.advance(1000)
  // No email is given here; the one stored by the first call is kept, already in lower case.
  const { accounts, canAdd } = rememberSavedAccount({ tenantId: 'loja-1', token: 'novo', tenantName: 'Mercearia' })
  expect(canAdd).toBe(false)
  expect(accounts[0]).toEqual({
    tenantId: 'loja-1',
    tenantName: 'Mercearia',
    email: 'rita@loja.com',
    active: false,
    lastUsedAt: new Date().toISOString(),
  })
  // This company was saved with neither name nor email, so the last fallback is shown.
  expect(accounts[1]?.tenantName).toBe('Empresa QuorvoOnline')
  expect(readSavedAccountVault().find(account => account.tenantId === 'loja-1')?.token).toBe('novo')
  expect(removeSavedAccount('loja-2').canAdd).toBe(true)
})

test('without protected storage nothing is written in the clear', () => {
  shop.desktop.protects = false
  expect(() => rememberSavedAccount({ tenantId: 'loja-1', token: 't' })).toThrow('O cofre seguro do Windows')
  expect(() => readFileSync(join(shop.desktop.folder('userData'), 'saved-company-accounts.v1.bin'))).toThrow()
})
