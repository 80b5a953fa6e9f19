import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Json } from '../../../cloud/state'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { cacheStorefrontProvisioning } from '../provisioning'
import { syncStorefront } from './publish'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  shop.cloud.openStore(shop.cloud.state.companies[0]!)
  cacheStorefrontProvisioning({ created: true, slug: 'loja' })
})
afterEach(() => shop.close())

const save = async (data: Json, id?: number) =>
  Number((await shop.invoke('products:save', { id, data: { unit: 'UN', storefront_published: 1, ...data } } as never) as Json).id)

const store = () => shop.cloud.state.companies[0]!.store!.published!
const writes = () => shop.db.prepare('SELECT total_changes()').pluck().get()
const asked = (what: string) => shop.cloud.calls.filter(({ route }) => route === `/api/storefront/${what}/sync`)

test('x', async () => {
  const id = await save({ name: 'Arroz', price: 10, stock: 5 })
  console.log(await syncStorefront())
  console.log(JSON.stringify(store(), null, 1))
  const before = writes()
  await syncStorefront()
  expect(writes()).toBe(before)
})
