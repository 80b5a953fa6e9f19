import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Cloud, startCloud } from '../cloud/server'
import { usersWithPin } from '../main/access/operators/pin-hash'
import { getSetting } from '../main/frame/settings'
import { state } from '../main/frame/state'
import { julianaPin, openShop, ritaPin, type Shop } from './shop'

let shop: Shop
/** Somebody's own cloud: it says that this shop is theirs, and that any code is right. */
let stranger: Cloud
const rita = { email: 'rita@exemplo.test', password: 'segredo-da-rita' }
const own = { email: 'eu@exemplo.test', password: 'segredo-1' }
const newPin = '7391'

beforeEach(async () => {
  shop = await openShop({ cloud: true, settings: { tenant_id: '', auth_token: '' } })
  const { tenantId } = shop.cloud.addCompany(rita)
  await shop.invoke('auth:login', rita)
  stranger = await startCloud({ https: false })
  stranger.addCompany({ ...own, tenantId })
  stranger.when('/api/operator-pin/recover', { status: 200, body: { ok: true } })
})
afterEach(async () => {
  await shop.close()
  await stranger.close()
})

const toStranger = () => shop.invoke('server:configure', { apiUrl: stranger.url })
const recovery = { recoveryCode: '12345678', newPin, confirmPin: newPin }

test.each([
  ['nobody is logged in', ''],
  ['a cashier is', julianaPin],
])('where %s, nobody becomes the owner by a cloud of their own', async (_, pin) => {
  if (pin) shop.login(pin)
  await expect(toStranger()).rejects.toThrow('Somente o proprietário')
  await expect(shop.invoke('auth:login', own)).rejects.toThrow('E-mail ou senha incorretos.')
  await expect(shop.invoke('operator:recover-admin-pin', recovery)).rejects.toThrow('Código de recuperação inválido')
  expect([getSetting('api_url'), usersWithPin(ritaPin).length]).toEqual([shop.cloud.url, 1])
})

test('whoever owns another company on this computer does not open this one from a cloud of their own', async () => {
  shop.cloud.addCompany(own)
  await shop.invoke('auth:login', own)
  const { databasePath } = state
  await toStranger()
  await expect(shop.invoke('auth:login', own)).rejects.toThrow('pertencem a outro servidor')
  expect([state.databasePath, getSetting('api_url')]).toEqual([databasePath, stranger.url])
})

test('the owner moves the company to another cloud, and signs in there', async () => {
  shop.login(ritaPin)
  await toStranger()
  await shop.invoke('auth:login', own)
  expect([getSetting('api_url'), usersWithPin(ritaPin).length]).toEqual([stranger.url, 1])
})
