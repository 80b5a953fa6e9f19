/*
 * Runs the two photo pickers through the shop's channels, with files written to its temporary
 * folder. Each test queues the file dialog's answers in `shop.desktop.answers`, then checks what
 * was stored or refused.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { webp } from '../../../tests/photo-shop'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Writes WebP bytes unless told otherwise, so a name's ending and its content can disagree.
 */
function file(name: string, bytes = webp()): string {
  const folder = shop.desktop.folder('temp')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, name), bytes)
  return join(folder, name)
}

// With no answer queued the result is null. The .JPG holds WebP bytes, so it is stored as .webp.
test('a chosen photo becomes a file of the shop, whatever its name says it is', async () => {
  expect(await shop.invoke('product:choose-image')).toBeNull()
  shop.desktop.answers.push([file('Foto nova (1).JPG')])
  const stored = await shop.invoke('product:choose-image')
  expect(stored).toMatchObject({ width: 4, height: 3, format: 'webp', mime: 'image/webp' })
  expect(stored!.path).toMatch(/product-images[\\/]\d+-[0-9a-f]{8}-Foto_nova_1\.webp$/)
  shop.desktop.answers.push([join(shop.desktop.root, 'gone.png')])
  await expect(shop.invoke('product:choose-image')).rejects.toThrow('A imagem é inválida ou ultrapassa 20 MB.')
})

// Thirteen files are chosen and twelve taken: the empty one fails, 0.webp to 10.webp are stored,
// and 11.webp is left out. When none is usable, the call itself fails.
test('of the first twelve gallery photos the good ones are stored and the others named', async () => {
  const files = Array.from({ length: 12 }, (_, i) => file(`${i}.webp`))
  shop.desktop.answers.push([file('vazia.png', Buffer.alloc(0)), ...files])
  const { paths, errors } = await shop.invoke('product:choose-gallery-images')
  expect(paths).toHaveLength(11)
  expect(paths[0]).toMatch(/product-images[\\/]gallery[\\/]/)
  expect(errors).toEqual(['vazia.png: A imagem é inválida ou ultrapassa 20 MB.'])
  shop.desktop.answers.push([file('texto.png', Buffer.from('no picture at all'))])
  await expect(shop.invoke('product:choose-gallery-images')).rejects.toThrow('texto.png: Use uma imagem JPG')
})
