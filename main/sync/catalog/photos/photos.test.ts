/*
 * Exercises the download of shared photos, the WebP check and the preparation of a photo for
 * upload, in a shop opened anew for each test. The download tests queue the network's answers and
 * then look at the returned path, the requests made and the contents of the cache folder. The WebP
 * tests build files chunk by chunk, so that each refusal comes from one known defect. The upload
 * test writes pictures into the shop's folders and compares what would be sent.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sha256, webp } from '../../../../tests/photo-shop'
import { openShop, type Shop } from '../../../../tests/shop'
import { sharedCatalogImageUpload } from '../../../catalog/images/photo-upload'
import { downloadSharedCatalogImage, sharedCatalogImageCacheFolder } from '../../../catalog/images/shared-photo'
import { validateSharedCatalogWebpBuffer } from '../../../catalog/images/webp'
import { tenantAssetDirectory } from '../../../database/companies/active-account'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

const photo = webp(20, 10)
const address = 'https://cloud.test/photo'
/**
 * Each answer serves one request, in the order given. The returned spy lets a test read which
 * addresses were asked for.
 */
const answers = (...all: Response[]) => {
  const fetch = vi.spyOn(shop.desktop, 'fetch')
  for (const answer of all) fetch.mockResolvedValueOnce(answer)
  return fetch
}
/**
 * The cache folder may not exist before a photo is stored, so a missing folder counts as an empty
 * one. The listing shows every file, leftovers of an unfinished download included.
 */
const stored = () => (existsSync(sharedCatalogImageCacheFolder()) ? readdirSync(sharedCatalogImageCacheFolder()) : [])
/**
 * The response begins with status 200, but its body fails in the first pull, so reading it ends in
 * an error and not at a normal end.
 */
const broken = () =>
  new ReadableStream({
    pull(stream) {
      if (stream.desiredSize === 1) stream.enqueue(photo.subarray(0, 20))
      stream.error(new Error('aborted'))
    },
  })

test('a photo is fetched once, kept by its content, and fetched again when its file was damaged', async () => {
  const moved = new Response(null, { status: 302, headers: { location: '/elsewhere' } })
  const fetch = answers(moved, new Response(photo), new Response(photo))
  // Two calls at once must share one download: the redirect and the first photo are all they may
  // use up. A second download would show as extra addresses in the list below.
  const both = await Promise.all([1, 2].map(() => downloadSharedCatalogImage(address, sha256(photo))))
  expect(new Set(both).size).toBe(1)
  expect(await downloadSharedCatalogImage(address, sha256(photo))).toBe(both[0])
  // The relative location is resolved against the first address. Two requests after three calls
  // also prove that the third was answered from the stored file.
  expect(fetch.mock.calls.map(([url]) => url)).toEqual([address, 'https://cloud.test/elsewhere'])
  // The name still carries the right hash but the content no longer matches it, so the next call
  // has to use the third answer.
  writeFileSync(both[0]!, 'half')
  await downloadSharedCatalogImage(address, sha256(photo))
  expect(readFileSync(both[0]!)).toEqual(photo)
  expect(await downloadSharedCatalogImage('http://cloud.test/photo')).toBe('')
  expect(stored()).toEqual([`${sha256(photo)}.webp`])
})

// Answers are built by functions, because the body of a Response can be read once. The photo has
// 20 × 10 = 200 pixels, one more than the limit of 199.
test.each<[string, () => Response, string, object?]>([
  ['an error', () => new Response('', { status: 500 }), 'HTTP 500'],
  ['a web page', () => new Response('<html>', { headers: { 'content-type': 'text/html' } }), 'não devolveu uma imagem'],
  ['nothing', () => new Response(new Uint8Array()), 'arquivo vazio'],
  ['another photo', () => new Response(webp(1, 1)), 'assinatura da foto não confere'],
  ['a broken connection', () => new Response(broken()), 'a conexão caiu antes do fim da foto'],
  ['too many bytes', () => new Response(photo), 'arquivo maior que 1 KB', { maxBytes: 32 }],
  ['too many pixels', () => new Response(photo), 'a resolução total da foto', { maxPixels: 199 }],
  [
    'a way to an unsafe place',
    () => new Response(null, { status: 302, headers: { location: 'http://10.0.0.1/' } }),
    'a foto mudou de endereço',
  ],
])('%s in place of a photo is refused and leaves nothing behind', async (_, answer, message, limits = {}) => {
  answers(answer())
  await expect(downloadSharedCatalogImage(address, sha256(photo), limits)).rejects.toThrow(message)
  expect(stored()).toEqual([])
})

/** A WebP file of these chunks. */
function file(...chunks: [kind: string, data: Buffer][]): Buffer {
  const body = chunks.map(([kind, data]) => {
    const header = Buffer.from(`${kind}\0\0\0\0`, 'latin1')
    // A chunk's length is little-endian and leaves out the padding: 3 bytes of data are written as
    // 3, then one zero byte makes the total even.
    header.writeUInt32LE(data.length, 4)
    return Buffer.concat([header, data, Buffer.alloc(data.length % 2)])
  })
  const whole = Buffer.concat([Buffer.from('RIFF\0\0\0\0WEBP', 'latin1'), ...body])
  // The RIFF length counts what follows its own first 8 bytes, so a file of 100 bytes says 92.
  whole.writeUInt32LE(whole.length - 8, 4)
  return whole
}

/**
 * A VP8X chunk stores width and height less one, in three little-endian bytes each: hex 63 is 99,
 * hence 100 wide, and hex 31 is 49, hence 50 high.
 */
const canvas: [string, Buffer] = ['VP8X', Buffer.from('00000000630000310000', 'hex')]
/**
 * The first 20 bytes are the 12 of the file header and the 8 of the chunk header; what remains is
 * the picture's data.
 */
const lossless: [string, Buffer] = ['VP8L', photo.subarray(20)]

test('a whole photo tells its size, the canvas before the picture on it', () => {
  expect(validateSharedCatalogWebpBuffer(photo)).toEqual({ width: 20, height: 10 })
  // A frame has 16 bytes of its own header before its chunks, and the cut at 12 drops the inner
  // file header. The picture inside is 20 by 10, yet the canvas of 100 by 50 must win.
  const animated = file(canvas, ['ANMF', Buffer.concat([Buffer.alloc(16), file(lossless).subarray(12)])])
  expect(validateSharedCatalogWebpBuffer(animated)).toEqual({ width: 100, height: 50 })
})

test.each([
  ['cut off', photo.subarray(0, -2), 'tamanho RIFF da foto WebP não confere'],
  ['without a picture', file(canvas), 'foto WebP não contém pixels decodificáveis'],
  ['with an empty frame', file(canvas, ['ANMF', Buffer.alloc(32)]), 'quadro animado WebP sem imagem'],
  ['with a block that is too long', file(canvas, ['VP8 ', Buffer.alloc(12)]), 'bitstream VP8 da foto não é válido'],
  ['that is a GIF', Buffer.from('GIF89a'.padEnd(40)), 'a foto compartilhada precisa estar em WebP'],
])('a photo %s is refused', (_, bytes, message) => {
  expect(() => validateSharedCatalogWebpBuffer(bytes)).toThrow(message)
})

test('a photo for the cloud is small, and comes from the shop’s own folders alone', async () => {
  const folder = tenantAssetDirectory('product-images')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'a.webp'), photo)
  const upload = { imageBase64: photo.toString('base64'), imageMime: 'image/webp', imageSha256: sha256(photo) }
  expect(await sharedCatalogImageUpload(join(folder, 'a.webp'))).toMatchObject(upload)

  // Four bytes per pixel, 2400 by 10. The upload halves both sides to 1200 by 5, so the
  // proportions stay.
  writeFileSync(join(folder, 'b.png'), shop.desktop.pictureFrom(Buffer.alloc(2400 * 10 * 4, 255), 2400, 10).png())
  const large = await sharedCatalogImageUpload(join(folder, 'b.png'))
  expect(large).toMatchObject({ imageMime: 'image/jpeg' })
  const shown = await shop.desktop.picture(Buffer.from(large!.imageBase64, 'base64'))
  expect([shown.width, shown.height]).toEqual([1200, 5])

  // The other computers would refuse it for ever.
  writeFileSync(join(folder, 'c.webp'), photo.subarray(0, -2))
  // Null would pass here as well as a re-encoded picture; what must not happen is that the damaged
  // file goes out as WebP.
  expect((await sharedCatalogImageUpload(join(folder, 'c.webp')))?.imageMime).not.toBe('image/webp')

  // The same bytes as a.webp, which was accepted, so the folder alone decides. The answer is null,
  // not an error.
  writeFileSync(join(shop.desktop.root, 'outside.webp'), photo)
  expect(await sharedCatalogImageUpload(join(shop.desktop.root, 'outside.webp'))).toBeNull()
})
