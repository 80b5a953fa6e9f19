import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { upgrade } from '../../database/upgrade'
import { programSteps } from '../../program/steps'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { productById } from '../product-rows'

let shop: Shop
let ham: number
let sandwich: number
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  ham = stockProduct({ name: 'Presunto', unit: 'KG', package_unit: 'KG', product_type: 'weight', stock: 2 })
  const recipe_items_json = [{ componentProductId: ham, quantity: 300, unit: 'G' }]
  const data = { name: 'Sanduíche', price: 10, recipe_enabled: 1, recipe_items_json }
  sandwich = (await shop.invoke('products:save', { data })).id
})
afterEach(() => shop.close())

const sell = (quantity: number) =>
  shop.invoke('sales:create', { items: [{ id: sandwich, quantity }], payments: [cash(10 * quantity)] })

/** Closed packages, and what is used of the open one. */
const held = () => {
  const { stock, stock_in_use } = productById(ham)!
  return [stock, stock_in_use]
}

function startAgain(): void {
  upgrade(shop.db)
  for (const step of programSteps) if ('later' in step) for (const _ of step.later(shop.db));
}

function importSheet(text: string) {
  const filePath = join(shop.desktop.root, 'lista.csv')
  writeFileSync(filePath, text)
  return shop.invoke('products:import-commit', { filePath, options: { lookupMissingImages: false } })
}

const edit = (data: Record<string, unknown>) => shop.invoke('products:save', { id: ham, data })

const roads: [road: string, take: () => unknown][] = [
  ['the next start', startAgain],
  ['an edit', () => edit({ price: 60 })],
  ['a record', () => shop.invoke('db:update', { table: 'products', id: ham, data: { name: 'Presunto', price: 60 } })],
  ['a quick edit', () => shop.invoke('pos:product-quick-update', { productId: ham, data: { price: 60 } })],
  ['a price list', () => importSheet('Nome;Preço\nPresunto;60')],
  [
    'the last combo that went, and a start',
    async () => {
      await shop.invoke('products:bulk-status', { ids: [sandwich], active: false } as never)
      startAgain()
    },
  ],
]

test.each(roads)('what was taken from an opened package is gone after %s, too', async (_, take) => {
  await sell(3)
  expect(held()).toEqual([2, 900])
  await take()
  expect(held()).toEqual([2, 900])
})

test('what the scale says of a shelf is all that is there', async () => {
  await sell(3)
  await edit({ stock: '1,1' })
  expect(held()).toEqual([1.1, 0])
  await sell(1)
  await shop.invoke('products:bulk-update', { ids: [ham], changes: { stock: 0.8 } })
  expect(held()).toEqual([0.8, 0])
})

test('an empty shelf owes what was sold beyond it', async () => {
  await sell(7)
  expect(held()).toEqual([0, 100])
  await edit({ price: 60 })
  startAgain()
  expect(held()).toEqual([0, 100])
})

const boxes = { package_quantity: 6, package_unit: 'L', sale_package_unit: 'CX' }
const measures: [road: string, change: (id: number) => unknown][] = [
  [
    'the editor',
    id => shop.invoke('products:save', { id, data: { ...boxes, fraction_sale_enabled: 1, sale_package_price: 50 } }),
  ],
  [
    'a sheet',
    () =>
      importSheet('Nome;Venda fracionada ativa;Quantidade embalagem;Unidade do conteúdo;Nome embalagem\nRum;S;6;L;CX'),
  ],
  [
    'the bulk edit',
    id =>
      shop.invoke('products:bulk-fraction', { ids: [id], packageQuantity: 6, packageUnit: 'L', salePackageUnit: 'CX' }),
  ],
]

test.each(measures)(
  'what is open is poured out of the stock that %s counts in litres from now on',
  async (_, change) => {
    const rum = stockProduct({ name: 'Rum', package_unit: 'L', stock: 3, stock_in_use: 700 })
    await change(rum)
    expect(productById(rum)).toMatchObject({ fraction_sale_enabled: 1, stock: 2.3, stock_in_use: 0 })
  },
)
