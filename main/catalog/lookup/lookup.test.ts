/*
 * Tests the barcode lookup, the correction sent to the shared base, the catalog refresh and the
 * photo search after an import, against a real shop database and a simulated cloud. Each test
 * fills the cloud's library or scripts its answer for the lookup route, acts through the shop's
 * channels or calls the photo search directly, and then reads the answer, the stored rows and the
 * pushed messages. Delayed answers open a gap in which a test edits a row, cancels or changes the
 * company.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { validBarcode } from '../../../common/catalog/gtin'
import { openShopWithPhotos, webp } from '../../../tests/photo-shop'
import { julianaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { productById, variantsByProduct } from '../product-rows'
import { fillImportedProductPhotos } from './import-photos'

let shop: Shop
let cloud: Shop['cloud']
// A new shop and cloud for each test, so recorded calls, pushes and library entries start afresh.
beforeEach(async () => {
  ;({ shop, cloud } = await openShopWithPhotos())
})
afterEach(async () => {
  await shop.close()
  await cloud.close()
})

/**
 * Both codes carry a right check digit, which the lookup demands. For this one the first twelve
 * digits, weighted 1 and 3 in turn, add up to 47, and 3 more make 50.
 */
const coffee = '7891000100103'
const tea = '7891000053508'
const route = '/api/product-lookup/community'
/**
 * Puts a record into the shared base; the photo is kept as a file of the cloud and the record
 * names it by its hash.
 */
const know = (barcode: string, name: string, photo = webp()) =>
  cloud.state.library.push({ barcode, name, photos: [cloud.keepFile(photo, 'image/webp').sha256] })
/**
 * Counts lookups that reached the cloud, which tells an answer from the shop's own tables apart
 * from one of the shared base.
 */
const asked = () => cloud.calls.filter(call => call.route === route).length

// Lengths of 8, 12, 13 and 14 digits pass and keep their width, with outer blanks removed. Refused
// are a wrong check digit (4 where 3 is due), a length of 11, and a row of zeros, although its
// check digit would add up.
test.each([
  [' 7891000100103 ', '7891000100103'],
  ['96385074', '96385074'],
  ['036000291452', '036000291452'],
  ['17891000100100', '17891000100100'],
  ['7891000100104', ''],
  ['78910001001', ''],
  ['0000000000000', ''],
])('the barcode "%s" is taken as "%s"', (typed, code) => {
  expect(validBarcode(typed)).toBe(code)
})

test('a barcode brings the name and the photo of the shared base, and changes nothing by itself', async () => {
  // The line break must come back as a blank, since control characters are replaced before the
  // name is shown.
  know(coffee, 'Café\n500 g')
  const { product, photos, ...answer } = await shop.invoke('products:barcode-lookup', { barcode: coffee })
  expect(answer).toMatchObject({ found: true, warning: '', sources: [{ name: 'Quorvo Cloud', status: 'found' }] })
  expect(product).toMatchObject({ barcode: coffee, name: 'Café 500 g', image_path: photos[0]!.image_path })
  expect(readFileSync(photos[0]!.image_path)).toEqual(webp())
  expect(await shop.invoke('products:barcode-lookup', { barcode: tea })).toMatchObject({ found: false, photos: [] })
  // Finding a record creates no product; that is left to whoever asked.
  expect(shop.db.prepare('SELECT count(*) FROM products WHERE barcode = ?').pluck().get(coffee)).toBe(0)
})

test('a code that the shop has is answered from here; the product at hand does not count', async () => {
  const id = stockProduct({ name: 'Café', barcode: coffee })
  expect(await shop.invoke('products:barcode-lookup', { barcode: coffee })).toMatchObject({ existing: { id } })
  expect(asked()).toBe(0)
  // With its own id given, the product is no longer an owner of the code, so the cloud is asked.
  // Its library is empty, hence found is false.
  expect(await shop.invoke('products:barcode-lookup', { barcode: coffee, productId: id })).toMatchObject({
    found: false,
  })
  expect(asked()).toBe(1)
})

test('a photo of another place is not fetched, and the record comes without it', async () => {
  const imageUrl = 'https://elsewhere.test/a.webp'
  // The record has the code with a leading zero, 14 digits against 13, and still matches because
  // both are padded to one width. The hash is well formed, so it is the address alone that keeps
  // the photo away.
  cloud.when(route, {
    fields: { products: [{ barcode: `0${coffee}`, name: 'Café', imageUrl, imageSha256: 'a'.repeat(64) }] },
  })
  const fetch = vi.spyOn(shop.desktop, 'fetch')
  expect(await shop.invoke('products:barcode-lookup', { barcode: coffee })).toMatchObject({
    found: true,
    photos: [],
    warning: 'O cadastro foi encontrado, mas a foto não pôde ser baixada agora.',
  })
  // The one fetch is the lookup itself; a second would be the photo.
  expect(fetch).toHaveBeenCalledOnce()
})

test('a correction goes to the cloud with its photo, and a picture that is none goes nowhere', async () => {
  const path = join(shop.desktop.folder('resources'), 'a.webp')
  writeFileSync(path, webp())
  const suggestion = { barcode: coffee, name: ' Café ', reason: 'Nome errado', image_path: path }
  expect(await shop.invoke('products:central-suggest', suggestion)).toMatchObject({ ok: true })
  expect(cloud.calls.at(-1)!.body).toEqual({
    barcode: coffee,
    name: 'Café',
    reason: 'Nome errado',
    imageBase64: webp().toString('base64'),
  })
  // The same path now holds plain text, and the suggestion as a whole is refused, not sent without
  // its picture.
  writeFileSync(path, 'no picture at all')
  await expect(shop.invoke('products:central-suggest', suggestion)).rejects.toThrow('Não foi possível preparar a foto.')
})

test('names and photos are refreshed as chosen; what was edited meanwhile stays', async () => {
  know(coffee, 'Café Torrado')
  know(tea, 'Chá Verde', webp(5, 5))
  const attribution = 'Foto: Ana'
  // Only the coffee gets an attribution, which must later stand below the notes that the product
  // already has.
  cloud.state.library[0] = Object.assign(cloud.state.library[0]!, { attribution })
  const id = stockProduct({ name: 'Cafe', barcode: coffee, notes: 'Fica no alto', cloud_synced_at: 'x' })
  const parent = stockProduct({ name: 'Chá', barcode: '', sku: 'CHA' })
  stockVariant({ product_id: parent, name: 'M', barcode: tea, attributes_json: '{"size":"M","Cor":"Verde"}' })
  stockProduct({ name: 'Conserto', barcode: '96385074', product_type: 'service' })

  const { token, ...started } = await shop.invoke('products:catalog-refresh:start', { ids: [] })
  // The coffee and the variant are looked up. The parent without a barcode is the ignored one; the
  // service is left out by the query and counted in neither number.
  expect(started).toEqual({ total: 2, ignored: 1 })
  const first = await shop.invoke('products:catalog-refresh:next', { token })
  const second = await shop.invoke('products:catalog-refresh:next', { token })
  expect([first.completed, first.done, second.done]).toEqual([1, false, true])
  expect(second.row!.titles[0]!.name).toBe('Chá Verde • M / Verde')

  // Renames the variant after its preview was made, so the apply below must skip it and change the
  // coffee alone.
  shop.db.prepare("UPDATE product_variants SET name = 'G'").run()
  const choices = [first, second].map(({ row }) => ({ key: row!.key, title: 0, photo: 0 }))
  const applied = await shop.invoke('products:catalog-refresh:apply', { token, choices })
  expect(applied).toMatchObject({ updated: 1, updatedNames: 1, updatedPhotos: 1, skipped: [{ key: second.row!.key }] })
  const photo = first.row!.photos[0]!.image_path
  expect(productById(id)).toMatchObject({
    name: 'Café Torrado',
    image_path: photo,
    notes: `Fica no alto\n${attribution}`,
    cloud_synced_at: '',
  })
  // The first apply used the previews up, the skipped one too, so the same choices now find
  // nothing.
  expect(await shop.invoke('products:catalog-refresh:apply', { token, choices })).toMatchObject({ updated: 0 })

  // Another login token stands for another company here, which makes the running refresh expire.
  setSetting('auth_token', 'another')
  await expect(shop.invoke('products:catalog-refresh:next', { token })).rejects.toThrow('A prévia expirou')
})

test('two products never get one name from the shared base, and those that have one can still be changed', async () => {
  know(coffee, 'Biscoito 140 g')
  know(tea, 'Biscoito 140 g')
  const ids = [coffee, tea].map((barcode, at) => stockProduct({ name: `Biscoito ${at}`, barcode }))
  const { token } = await shop.invoke('products:catalog-refresh:start', { ids: [] })
  const choices = []
  for (const _ of ids) {
    const { row } = await shop.invoke('products:catalog-refresh:next', { token })
    choices.push({ key: row!.key, title: 0, photo: 0 })
  }
  // Both rows get their photo, but the second keeps its name: by then the first already bears the
  // new one within the same transaction. One row can thus be both updated and listed as skipped.
  expect(await shop.invoke('products:catalog-refresh:apply', { token, choices })).toMatchObject({
    ...{ updated: 2, updatedNames: 1, updatedPhotos: 2 },
    skipped: [{ reason: expect.stringContaining('“Biscoito 140 g”') }],
  })
  expect(ids.map(id => productById(id)!.name)).toEqual(['Biscoito 140 g', 'Biscoito 1'])

  // As an earlier refresh left them.
  shop.db.prepare("UPDATE products SET name = 'Biscoito 140 g'").run()
  // Saving a product under the name it already has must pass, even though another product shares
  // it.
  await shop.invoke('products:save', { id: ids[1]!, data: { name: 'Biscoito 140 g', price: 7 } })
  expect(productById(ids[1]!)).toMatchObject({ price: 7 })
})

test('only owners and administrators refresh the catalog', async () => {
  shop.db.prepare('UPDATE users SET permissions_json = \'["products"]\'').run()
  shop.login(julianaPin)
  await expect(shop.invoke('products:catalog-refresh:start', {})).rejects.toThrow(
    'Somente o proprietário ou administrador pode atualizar o catálogo em massa.',
  )
})

test('imported products get the photos that they lack, unless somebody was faster', async () => {
  know(coffee, 'Café')
  know(tea, 'Chá')
  const id = stockProduct({ name: 'Meu café', barcode: coffee })
  const variant = stockVariant({ product_id: id, name: 'Chá', barcode: tea })
  const has = stockProduct({ name: 'Pão', barcode: '96385074', image_path: 'https://loja/pao.png' })
  cloud.when(route, { late: 30 })
  const seen: number[] = []
  // The repeated id is searched once and the product with a photo not at all, which leaves the
  // product and its variant: a total of 2. The callback changes the variant's barcode after the
  // first report, before the variant's turn has ended.
  const filling = fillImportedProductPhotos([id, id, has], ({ checked }) => {
    seen.push(checked)
    shop.db.prepare("UPDATE product_variants SET barcode = '036000291452' WHERE id = ?").run(variant)
  })
  expect(await filling).toMatchObject({
    ...{ total: 2, checked: 2, updated: 1, skipped: 1, notFound: 0, warning: '' },
    examples: [{ id, name: 'Meu café' }],
  })
  // One report for each candidate, the skipped one too.
  expect(seen).toEqual([1, 2])
  expect(shop.pushes.at(-1)).toMatchObject({ channel: 'catalog:updated', payload: { productIds: [id] } })
  expect(productById(id)).toMatchObject({ name: 'Meu café', image_path: expect.stringContaining('.webp') })
  expect(variantsByProduct([id]).get(id)![0]).toMatchObject({ barcode: '036000291452', image_path: '' })
})

test('an import looks for the photos of all its products, the unchanged ones too', async () => {
  know(coffee, 'Café')
  know(tea, 'Chá')
  stockProduct({ name: 'Café', barcode: coffee })
  const filePath = join(shop.desktop.root, 'lista.csv')
  writeFileSync(filePath, `Nome;Barras\nCafé;${coffee}\nChá;${tea}`)
  const result = await shop.invoke('products:import-commit', { filePath, jobId: 'a' })
  // The coffee is in the shop already and the tea is created, yet both lack a photo, so both are
  // searched.
  expect(result).toMatchObject({ created: 1, unchanged: 1, images: { total: 2, updated: 2, warning: '' } })
  const phases = shop.pushes.flatMap(({ payload }) => (payload as { phase?: string }).phase ?? [])
  expect(phases.slice(-3)).toEqual(['photos', 'photos', 'done'])
})

test('an import that is cancelled while it looks for photos waits for no answer, and its products stay', async () => {
  cloud.when(route, { late: 5000 })
  const filePath = join(shop.desktop.root, 'lista.csv')
  writeFileSync(filePath, `Nome;Barras\nCafé;${coffee}`)
  const running = shop.invoke('products:import-commit', { filePath, jobId: 'a' })
  // Cancelling only after the request went out makes sure that the abort meets a lookup under way.
  await vi.waitFor(() => expect(asked()).toBe(1))
  const since = performance.now()
  await shop.invoke('products:import-cancel', { jobId: 'a' })
  // The product was stored before the photo search began, so the import does not count as
  // cancelled; only the images part tells of it.
  expect(await running).toMatchObject({
    ...{ created: 1, cancelled: false },
    images: { total: 1, checked: 0, warning: 'Busca de fotos cancelada.' },
  })
  // The answer would take 5000 ms; ending well before that shows that it was not waited for.
  expect(performance.now() - since).toBeLessThan(2000)
})

test.each([
  ['three failures in a row', 'Falhou', 3],
  ['a refusal that holds for all', 'Aguarde um minuto', 1],
])('the search for photos ends after %s', async (_, error, checked) => {
  // Four codes, more than the three failures allowed, so the first case proves that the fourth is
  // not asked. The second text contains “aguarde” and ends the search after one.
  const codes = [coffee, tea, '96385074', '036000291452']
  const ids = codes.map(barcode => stockProduct({ name: barcode, barcode }))
  cloud.when(route, { status: 500, body: { error } })
  expect(await fillImportedProductPhotos(ids)).toMatchObject({ checked, updated: 0, warning: error })
})

test('a photo never reaches another company', async () => {
  know(coffee, 'Café')
  const id = stockProduct({ name: 'Café', barcode: coffee })
  cloud.when(route, { late: 100 })
  const filling = fillImportedProductPhotos([id])
  await vi.waitFor(() => expect(asked()).toBe(1))
  // The company changes while the answer is on its way; the photo that then arrives must be
  // dropped.
  setSetting('auth_token', 'another')
  expect(await filling).toMatchObject({ updated: 0, warning: expect.stringContaining('Empresa alterada') })
  expect(productById(id)!.image_path).toBe('')
})
