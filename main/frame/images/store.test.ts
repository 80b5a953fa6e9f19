/*
 * Follows pictures through serving, import and duplication, with real files in a shop opened anew
 * for each test. What the page would get is asked for by address, through the handler that
 * serveProductImages registers; import and copies are called directly and judged by the files they
 * leave.
 */
import { mkdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { productCopyImageCloner } from './copies'
import { productImageFallbackSize } from './format'
import { importProductImageFile } from './import'
import { serveProductImages } from './store'

let shop: Shop
let folder: string
// The order matters: the handler is registered on the desktop and the folder belongs to the active
// company, so the shop has to be open first.
beforeEach(async () => {
  shop = await openShop()
  serveProductImages()
  folder = tenantAssetDirectory('product-images')
  mkdirSync(folder, { recursive: true })
})
afterEach(() => shop.close())

/**
 * The encoding here is undone by the query; localProductImagePath then decodes the result a second
 * time.
 */
const ask = (source: string) => shop.desktop.resource(`quorvo-image://local/?source=${encodeURIComponent(source)}&v=1`)

test('the page gets pictures of the open company, a changed one at once', async () => {
  // The lone percent sign makes that second decoding fail, so the path has to be used as it
  // stands.
  const path = join(folder, 'Café 100%.png')
  writeFileSync(path, 'one')
  expect(await ask(path)).toMatchObject({
    status: 200,
    headers: { 'Content-Type': 'image/png' },
    body: Buffer.from('one'),
  })
  writeFileSync(path, 'two')
  // Both texts have three bytes, so the size cannot tell them apart. The set time makes the file's
  // version differ even where the clock is coarse.
  utimesSync(path, 1, 1)
  expect((await ask(path)).body).toEqual(Buffer.from('two'))
})

// The cases fail at different steps: the folder check, the extension, or the stat of a missing
// file. In the encoded one, %2e%2e turns into dots only at the second decoding, which must
// therefore come before the path is resolved and compared with the folders.
test.each([
  ['a file of the system', () => '/etc/passwd'],
  ['a way out of the folder', () => join(folder, '..', '..', 'company.db').concat('.png')],
  ['an encoded way out', () => `${folder}/%2e%2e/%2e%2e/x.png`],
  ['what is no picture', () => join(folder, 'a.txt')],
  ['a missing one', () => join(folder, 'a.png')],
  ['nothing', () => ''],
])('the page does not get %s', async (_, source) => {
  writeFileSync(join(folder, 'a.txt'), 'text')
  writeFileSync(join(folder, '..', 'x.png'), 'secret')
  // The whole answer is compared, so the page cannot learn from it which check refused.
  expect(await ask(source())).toEqual({ status: 404, headers: { 'Cache-Control': 'no-store' } })
})

test('a chosen photo is stored small enough and in its true format', async () => {
  // Four bytes for each pixel. The width of 2000 shrinks to the usual limit of 1600, a factor of
  // 0.8, which takes the height from 20 to 16.
  const bitmap = Buffer.alloc(2000 * 20 * 4, 255)
  const photo = join(shop.desktop.root, 'Foto da Loja.JPG')
  writeFileSync(photo, shop.desktop.pictureFrom(bitmap, 2000, 20).png())
  const stored = await importProductImageFile(photo, { gallery: true })
  expect(stored).toMatchObject({ width: 1600, height: 16, format: 'png', mime: 'image/png' })
  expect(stored.path).toMatch(/product-images[\\/]gallery[\\/]\d+-[0-9a-f]{8}-Foto_da_Loja\.png$/)
  // Padded because fewer than 16 bytes are refused before the kind is looked at. The 17 characters
  // of the later text pass that length, too, and so reach the message about formats.
  writeFileSync(photo, 'GIF89a'.padEnd(40, ' '))
  expect(readFileSync((await importProductImageFile(photo)).path, 'latin1')).toBe('GIF89a'.padEnd(40, ' '))
  writeFileSync(photo, 'no picture at all')
  await expect(importProductImageFile(photo)).rejects.toThrow('Use uma imagem JPG')
})

// The rest starts at byte 16 and fills the header to the 30 bytes that are required. VP8X and VP8L
// store the size less one: zeros mean 1, and ff3f read from the low byte is 16383, so 16384. VP8
// stores it directly: 2003 is 0x0320, or 800.
test.each([
  ['VP8X', '00'.repeat(14), 1, 1],
  ['VP8L', '000000002fff3f0000'.padEnd(28, '0'), 16384, 1],
  ['VP8 ', `${'00'.repeat(7)}9d012a20034002`, 800, 576],
])('a WebP picture of the kind %s tells its size', (kind, rest, width, height) => {
  const bytes = Buffer.concat([Buffer.from(`RIFF    WEBP${kind}`), Buffer.from(rest, 'hex')])
  expect(productImageFallbackSize(bytes, { extension: '.webp', mime: 'image/webp' })).toEqual({ width, height })
})

test('a duplicated product gets one copy of each photo and keeps what cannot be copied', () => {
  const photo = join(folder, 'a.png')
  writeFileSync(photo, 'bytes')
  const cloner = productCopyImageCloner()
  const copy = cloner.clone(photo)
  expect(readFileSync(copy, 'utf8')).toBe('bytes')
  // The photo stands here twice and was cloned once before, yet all three must share one copy. The
  // web address and the missing file come back unchanged.
  const gallery = [photo, { path: photo, url: 'https://loja/a.png' }, join(folder, 'gone.png')]
  expect(JSON.parse(cloner.gallery(JSON.stringify(gallery)))).toEqual([
    copy,
    { path: copy, url: 'https://loja/a.png' },
    gallery[2],
  ])
  cloner.rollback()
  expect(() => readFileSync(copy)).toThrow()
})
