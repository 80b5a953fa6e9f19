import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join, win32 } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { photoFile } from './photo-cell'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

test.each([
  ['pao.png', 'C:\\Listas\\pao.png'],
  ['fotos/pao.png', 'C:\\Listas\\fotos\\pao.png'],
  ['..pao.png', 'C:\\Listas\\..pao.png'],
  ['\\\\computador\\fotos\\pao.png', ''],
  ['//computador/fotos/pao.png', ''],
  ['\\\\?\\UNC\\computador\\fotos\\pao.png', ''],
  ['..\\Documentos\\pao.png', ''],
  ['fotos\\..\\..\\pao.png', ''],
  ['D:pao.png', ''],
  ['C:\\Listas antigas\\pao.png', ''],
])('the cell “%s” of a sheet on Windows names “%s”', (cell, file) => {
  expect(photoFile(cell, 'C:\\Listas\\produtos.xlsx', win32)).toBe(file)
})

test('a picture outside the sheet’s folder is neither shown nor taken, but for the company’s own', async () => {
  const own = join(tenantAssetDirectory('product-images'), 'bolo.png')
  const foreign = join(shop.desktop.root, 'segredo.png')
  const filePath = join(shop.desktop.root, 'listas', 'lista.csv')
  for (const file of [own, foreign, filePath]) {
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, await shop.desktop.pictureFrom(new Uint8Array(64).fill(255), 4, 4).png())
  }
  writeFileSync(filePath, `Nome;Foto\nBolo;${own}\nPão;${foreign}\nChá;../segredo.png`)
  const { importRows } = await shop.invoke('products:import-inspect', { filePath })
  expect(importRows.map(row => row.image_path)).toEqual([own, undefined, undefined])
  await shop.invoke('products:import-commit', { filePath, options: { lookupMissingImages: false } })
  expect(shop.db.prepare('SELECT image_path FROM products ORDER BY name').pluck().all()).toEqual([own, '', ''])
})
