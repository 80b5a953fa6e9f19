/*
 * Exercises the library through the shop's invoke calls, against a test cloud whose state can be
 * filled, damaged or told to refuse. Each test opens its own shop and cloud, and most call keep
 * first to put the photos there. The checks read the answers, the product rows, the saved files
 * and the cloud's own catalog, so both sides of a link are covered.
 */
import { readFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShopWithPhotos, sha256, webp } from '../../../tests/photo-shop'
import { julianaPin, type Shop } from '../../../tests/shop'
import { attendChanges } from '../../changes/schedule'
import { setSetting } from '../../frame/settings'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { publishProducts } from '../../sync/catalog/upload/publish'
import { productById } from '../product-rows'

let shop: Shop
let cloud: Shop['cloud']
beforeEach(async () => {
  ;({ shop, cloud } = await openShopWithPhotos())
  // Registers the real publisher, through which the library code sends products to the cloud.
  attendChanges({ publish: publishProducts })
})
afterEach(async () => {
  await shop.close()
  await cloud.close()
})

const coffee = '7891000100103'
/**
 * Three different sizes give three different files, and so three digests.
 */
const photos = [1, 2, 3].map(side => webp(side, side))
const digests = photos.map(sha256)
/**
 * Stores the files and one library entry under the coffee's barcode. Tests that link by digest
 * need only the files; searching and bulk matching need the entry.
 */
const keep = () => {
  for (const photo of photos) cloud.keepFile(photo, 'image/webp')
  cloud.state.library.push({ barcode: coffee, name: 'Café', photos: digests })
}
/**
 * A product without a gallery reads as an empty list.
 */
const galleryOf = (id: number) => JSON.parse(productById(id)!.storefront_gallery_json ?? '[]')
const address = (digest = '') => `${cloud.secureUrl}/files/${digest}`

test('chosen photos are linked to a product that the cloud did not know, and shown here', async () => {
  keep()
  // Not published beforehand, so the first link is refused and the product has to be sent before
  // the second.
  const id = stockProduct({ name: 'Café', barcode: coffee, cloud_stock_force: 1, cloud_image_remove_pending: 1 })
  stockVariant({ product_id: id, name: 'Forte' })
  // The 'x' is no digest and must be dropped, which leaves the three downloads expected below. The
  // second photo is named as the main one.
  const request = { productId: id, imageSha256s: [...digests, 'x'], canonicalSha256: digests[1] }
  const applied = await shop.invoke('image-library:apply', request)
  expect(applied).toMatchObject({
    ok: true,
    unchanged: false,
    downloaded: 3,
    catalogSync: { published: 1, applied: 1 },
  })
  const product = productById(id)!
  // The main photo is a file on this computer, while the gallery holds the cloud addresses of the
  // other two in their order.
  expect(readFileSync(product.image_path!)).toEqual(photos[1])
  expect(galleryOf(id)).toEqual([address(digests[0]), address(digests[2])])
  // The photo that was to be removed is replaced by this one.
  expect(product).toMatchObject({ cloud_revision: 1, cloud_stock_force: 0, cloud_image_remove_pending: 0 })
  expect(cloud.state.companies[0]!.catalog.get(product.cloud_sync_key!)!.product).toMatchObject({
    name: 'Café',
    stock: 100,
    variants: [{ name: 'Forte' }],
  })

  // The same request again finds the product in the cloud and the photos in place: nothing is
  // published or scheduled, and the audit log still has one entry.
  const again = await shop.invoke('image-library:apply', request)
  expect(again).toMatchObject({ ok: true, unchanged: true, syncScheduled: false, catalogSync: { skipped: true } })
  expect(shop.db.prepare("SELECT count(*) FROM audit_logs WHERE action LIKE 'image_library%'").pluck().get()).toBe(1)
})

test('photos are added to the gallery that a product has', async () => {
  keep()
  const own = { path: 'C:/fotos/a.png' }
  const id = stockProduct({ name: 'Café', storefront_gallery_json: JSON.stringify([own]) })
  await shop.invoke('image-library:apply', { productId: id, imageSha256s: digests.slice(0, 2), replace: false })
  // No main photo was named, so the first digest becomes it and only the second joins the gallery,
  // after the product's own entry.
  expect(galleryOf(id)).toEqual([own, address(digests[1])])
})

test('one photo that arrives damaged leaves the product as it was, and says what the cloud has done', async () => {
  keep()
  const id = stockProduct({ name: 'Café', image_path: 'https://loja/cafe.png' })
  // Cuts the third file to 20 bytes, so its content no longer fits its digest. The two good photos
  // must not be applied either.
  cloud.state.files.get(digests[2]!)!.base64 = photos[2]!.subarray(0, 20).toString('base64')
  const applied = await shop.invoke('image-library:apply', { productId: id, imageSha256s: digests })
  expect(applied).toMatchObject({ ok: false, status: 502, cloudAssigned: true })
  expect(productById(id)).toMatchObject({ image_path: 'https://loja/cafe.png', storefront_gallery_json: '[]' })
})

test('a search without words asks for the product at hand, and a photo can be taken into a form', async () => {
  keep()
  const id = stockProduct({ name: 'Café', barcode: coffee })
  // No query is given, so the product's barcode serves as the words.
  const found = await shop.invoke('image-library:search', { productId: id })
  expect(found).toMatchObject({ ok: true, count: 1, nextOffset: 1, hasMore: false, localProduct: { id } })
  const choice = { imageSha256: digests[0], imageUrl: address(digests[0]) }
  const { imagePath, ...draft } = await shop.invoke('image-library:download-selection', choice)
  expect(draft).toMatchObject({ draftOnly: true, imageWidth: 1, imageHeight: 1 })
  expect(readFileSync(imagePath)).toEqual(photos[0])
  // The photo was only fetched for a form; the product itself is unchanged.
  expect(productById(id)!.image_path).toBe('')
  // A well-formed digest for which the cloud holds no file.
  const gone = { imageSha256: 'a'.repeat(64), imageUrl: address('a'.repeat(64)) }
  await expect(shop.invoke('image-library:download-selection', gone)).rejects.toThrow(
    'Não foi possível preparar a imagem escolhida neste computador.',
  )
  // The refusal's own text and access details must reach the caller, and a 403 must not pass for
  // being offline.
  const refusal = { error: 'Seu plano não inclui a Biblioteca.', access: { allowed: false } }
  cloud.when('/api/image-library/access', { status: 403, body: refusal })
  expect(await shop.invoke('image-library:access')).toMatchObject({
    ok: false,
    status: 403,
    offline: false,
    ...refusal,
  })
})

test('many products get their photos at once; a dry run only tells', async () => {
  keep()
  const id = stockProduct({ name: 'Café', barcode: coffee })
  const other = stockProduct({ name: 'Pão' })
  const gone = stockProduct({ name: 'Velho', deleted_at: '2026-01-01' })
  const scope = { scope: 'selected' as const, productIds: [other, id, gone] }
  const dry = await shop.invoke('image-library:bulk-apply', { ...scope, dryRun: true })
  // The deleted product counts in the total but not among the local candidates. Only the coffee
  // has a barcode that the library knows, so it alone is in the preview.
  expect(dry).toMatchObject({ ok: true, total: 3, localCandidates: 2, preview: [{ productId: id }] })
  // The dry run has left the product without a photo.
  expect(productById(id)!.image_path).toBe('')
  const applied = await shop.invoke('image-library:bulk-apply', scope)
  expect(applied).toMatchObject({ ok: true, localApplied: 1, localUnchanged: 0, localErrors: [], syncScheduled: true })
  expect(readFileSync(productById(id)!.image_path!)).toEqual(photos[0])
  // With nothing but a deleted product selected, the call throws instead of returning an empty
  // page.
  await expect(shop.invoke('image-library:bulk-apply', { scope: 'selected', productIds: [gone] })).rejects.toThrow(
    'Nenhum dos produtos selecionados está disponível no catálogo ativo.',
  )
})

// Each case changes one condition of an otherwise working shop; the call then rejects rather than
// answering with ok false.
test.each([
  ['a cashier', () => shop.login(julianaPin), 'Somente o proprietário ou um administrador pode consultar'],
  ['a terminal', () => setSetting('device_role', 'terminal'), 'são gerenciados pelo computador Host'],
  ['nobody’s account', () => setSetting('auth_token', ''), 'Entre na conta Cloud da empresa'],
])('%s has no library', async (_, become, message) => {
  become()
  await expect(shop.invoke('image-library:access')).rejects.toThrow(message)
})
