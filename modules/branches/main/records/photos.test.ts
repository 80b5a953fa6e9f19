/*
 * Runs importPhoto on real files below the user data folder of a shop that is opened anew for each
 * test.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../../tests/shop'
import { importPhoto } from './photos'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

const store = (path: string, content: string | Buffer = 'foto') => {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, content)
  return path
}

test('a photo comes along only from this program’s own folder', () => {
  const own = shop.desktop.folder('userData')
  const outside = store(join(own, '..', 'segredo.png'))
  // The upper-case ending still counts as a picture, since endings are compared in lower case.
  const found = importPhoto(store(join(own, 'companies', 'outra', 'foto.PNG')))
  expect(readFileSync(found, 'utf8')).toBe('foto')
  expect(dirname(found)).toBe(join(own, 'product-images', 'branches'))
  // In order: outside the folder, climbing out of it, climbing by a relative path, no picture
  // ending, one byte over the limit, and missing.
  for (const path of [
    outside,
    `${own}/companies/../../segredo.png`,
    'fotos/../../segredo.png',
    store(join(own, 'secrets.key')),
    store(join(own, 'grande.png'), Buffer.alloc(10 * 1024 * 1024 + 1)),
    join(own, 'não existe.png'),
  ])
    expect(importPhoto(path)).toBe('')
  for (const path of ['HTTPS://cloud.test/foto', 'modelos/cafe.png', '']) expect(importPhoto(path)).toBe(path)
})
