import { expect, onTestFinished, test } from 'vitest'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import { openDepot } from '../delivery-fixtures'

test('whoever types a stock hears what a driver has with him, also after a count', async () => {
  const { shop, gas, order, leave, bring } = await openDepot()
  onTestFinished(() => shop.close())
  const away = () => shop.invoke('stock:away', { productId: gas })
  const made = await order([{ productId: gas, quantity: 4 }])
  expect(await away()).toEqual([])
  await leave(made)
  expect(await away()).toEqual([{ where: 'na rua', quantity: 4 }])
  shop.login(ritaPin)
  await shop.invoke('products:save', { id: gas, data: { stock: 6 } })
  expect(await away()).toEqual([{ where: 'na rua', quantity: 4 }])
  shop.login(julianaPin)
  await bring(made)
  expect(await away()).toEqual([])
})
