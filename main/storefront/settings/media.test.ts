import { mkdirSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { refreshStorefrontProvisioning } from '../provisioning'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  shop.cloud.openStore(shop.cloud.state.companies[0]!)
  // The channel begins with `requireStorefrontCreated`, so the shop has to know of its store
  // first.
  await refreshStorefrontProvisioning()
})
afterEach(() => shop.close())

function send(kind: 'video' | 'logo', name: string, bytes: number) {
  const folder = shop.desktop.folder('temp')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, name), '')
  // Stretches the empty file with zero bytes to the wanted size.
  truncateSync(join(folder, name), bytes)
  shop.desktop.answers.push([join(folder, name)])
  return shop.invoke('storefront:choose-upload-media', { kind })
}
const mebibyte = 1024 * 1024

test('a film goes in pieces, and no further where the cloud doesn’t follow', async () => {
  const film = () => send('video', 'loja.mp4', mebibyte)
  expect(await film()).toMatchObject({ complete: true, url: expect.stringMatching(/\.mp4$/) })
  const pieces = () => shop.cloud.calls.filter(({ route }) => route.endsWith('video-upload432')).map(({ body }) => body)
  // 1 MiB is two pieces of 512 KiB, at 0 and 524288, and then the finish.
  expect(pieces()).toMatchObject([{ offset: 0 }, { offset: mebibyte / 2 }, { finish: true }])
  // Offset 0 after the first piece is no progress, so the upload must stop.
  shop.cloud.when('/api/storefront/video-upload432', { status: 200, body: { offset: 0 } })
  await expect(film()).rejects.toThrow('O servidor não confirmou o envio do vídeo.')
})

test.each([
  ['video', 'grande.mp4', 30 * mebibyte + 1, 'Envie um vídeo de até 30 MB.'],
  ['video', 'vazio.webm', 0, 'Envie um vídeo de até 30 MB.'],
  ['logo', 'grande.png', 8 * mebibyte + 1, 'Envie uma imagem de até 8 MB.'],
  ['logo', 'senhas.txt', 10, 'Envie uma imagem de até 8 MB.'],
] as const)('%s: %s is not sent', async (kind, name, bytes, refusal) => {
  await expect(send(kind, name, bytes)).rejects.toThrow(refusal)
})
