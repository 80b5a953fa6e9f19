/*
 * Takes photographed invoices through the shop's channels from start to end: photos are chosen,
 * read or typed, parsed into a draft and entered as a purchase, whose page copies lie in one
 * folder. The shop, that folder and one stocked product are made anew before each test. The
 * helpers draw the pictures, queue the answer to the file dialog and build a request whose sums
 * fit, so a test states just what differs from that.
 */
import { existsSync, readdirSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { invoiceFile, invoiceKey } from '../../../tests/invoice-files'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { beginTenantRuntimeTransition } from '../../database/companies/switch'
import { stockProduct } from '../../sale/sale-fixtures'
import type { PurchaseRequest } from '../../stock/purchases/types'

let shop: Shop
let folder: string
let coffee: number
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
  folder = join(shop.desktop.folder('userData'), 'invoice-photos')
  // The stock of 10 is where later counts start: one purchase of 10 makes it 20, and goods counted
  // twice would make it 30.
  coffee = stockProduct({ name: 'Café Sabiá', unit: 'UN', stock: 10, cost: 4 })
})
afterEach(() => shop.close())

/** A photo of its own for each name. */
function photo(name: string): string {
  const file = join(shop.desktop.root, name)
  // The name is repeated over 30 × 10 pixels of 4 bytes. Different names so give different
  // pictures, and the same name gives the same pixels again, which the tests that choose a photo
  // twice rely on.
  writeFileSync(file, shop.desktop.pictureFrom(Buffer.alloc(30 * 10 * 4, name), 30, 10).png())
  return file
}
async function choose(...files: string[]) {
  // The files have to be queued before the call, which takes them as the answer to its dialog.
  // With nothing queued the choice counts as cancelled.
  shop.desktop.answers.push(files)
  return (await shop.invoke('purchase:photos:choose')).pages
}
/**
 * The folder need not exist yet, and an absent one counts as empty.
 */
const copies = () => (existsSync(folder) ? readdirSync(folder) : [])

/**
 * The defaults add up: 10 × 5 of goods and 2 of freight are the total of 52. What `more` holds
 * replaces whole fields, so a changed item has to be given with all its parts.
 */
const purchase = (photoPageIds: string[], more: PurchaseRequest = {}): PurchaseRequest => ({
  photoPageIds,
  photoReviewed: true,
  invoiceNumber: '77',
  total: 52,
  freight: 2,
  items: [{ productId: coffee, description: 'CAFE SABIA', unit: 'un', quantity: 10, unitCost: 5, updateStock: true }],
  ...more,
})

test('photos are put in order, read or typed, and become a purchase once', async () => {
  const [front, back] = [photo('frente.png'), photo('verso.png')]
  // The front is chosen twice in one go and still becomes one page with one copy.
  const pages = await choose(front, back, front)
  expect(pages.map(({ name, read }) => [name, read])).toEqual([
    ['frente.png', false],
    ['verso.png', false],
  ])
  expect(pages[0]!.thumbnail).toMatch(/^data:image\/png;base64,/)
  expect(copies()).toHaveLength(2)
  const { image } = (await shop.invoke('purchase:photos:preview', { ids: [pages[0]!.id] }))[0]!
  // A PNG keeps its width as a big-endian number at byte 16, after the signature of 8 bytes and
  // the length and type of the first chunk. So the preview is as wide as the picture that was
  // drawn.
  expect(Buffer.from(image.split(',')[1]!, 'base64').readUInt32BE(16)).toBe(30)

  // The last argument is the path of the page. The front yields one line of goods and the other
  // page fails with words of its own, so one test has both a page that is read and one that must
  // be typed.
  shop.machine.answer = ({ args }) =>
    args.at(-1)!.endsWith(pages[0]!.file)
      ? { output: '12 Café Sabiá UN 10 5,00 50,00\r\n' }
      : { code: 1, errors: 'Sem idioma.' }
  for (const { id } of pages) await shop.invoke('purchase:photos:read', { id })
  // Chosen again, they know what was read.
  const again = await choose(back, front)
  // The ids are those of the first choice, but the order is that of the second.
  expect(again.map(({ id, error }) => [id, error])).toEqual([
    [pages[1]!.id, 'Sem idioma.'],
    [pages[0]!.id, ''],
  ])
  expect(copies()).toHaveLength(2)

  // The back brings typed text, while the front sends its id alone and is parsed from what was
  // read before. As the back comes first here, the coffee is found on page 2.
  const typed = { id: pages[1]!.id, text: 'FRETE 2,00\nTOTAL DA NOTA 52,00' }
  const read = await shop.invoke('purchase:photos:parse', { pages: [typed, { id: pages[0]!.id }] })
  expect(read).toMatchObject({
    draft: { freight: 2, total: 52 },
    items: [{ productId: coffee, productSearch: 'Café Sabiá', matchedProductUnit: 'UN', page: 2, needsReview: false }],
    difference: 0,
    pageIds: [pages[1]!.id, pages[0]!.id],
  })

  // Each entry spoils one part of a purchase that would otherwise pass. The text 'true' does not
  // count as a review, and a total two cents off is already refused.
  const refused: [wrong: PurchaseRequest, refusal: string][] = [
    [{ photoReviewed: 'true' }, 'Confira as fotos, produtos e valores antes de registrar.'],
    [{ items: [{ description: 'Café', quantity: '1', unitCost: '' }] }, 'Confira a descrição, quantidade e custo'],
    [{ total: 52.02 }, 'O total da nota deve corresponder aos itens'],
    [{ items: [{ ...purchase([]).items![0], unit: 'CX' }] }, 'A unidade da nota difere do cadastro.'],
    [{ items: [{ ...purchase([]).items![0], productId: 0 }] }, 'Vincule cada item marcado para estoque'],
    [{ photoPageIds: [pages[0]!.id, pages[0]!.id] }, 'Selecione de 1 a 30 páginas diferentes'],
    [{ photoPageIds: ['x'] }, 'A leitura expirou ou pertence a outra empresa.'],
  ]
  for (const [wrong, refusal] of refused)
    await expect(shop.invoke('purchases:create', purchase(read.pageIds, wrong)), refusal).rejects.toThrow(refusal)
  // The refusals have used up nothing: the same page ids still make a purchase.
  const { invoiceId } = await shop.invoke('purchases:create', purchase(read.pageIds))
  // Turning the order of the pages round does not make them new.
  await expect(shop.invoke('purchases:create', purchase(read.pageIds.toReversed()))).rejects.toThrow(
    'Estas fotos já foram registradas. Abra a nota existente para editar.',
  )
  // 10 in stock and 10 bought: the refused second call added nothing.
  expect(shop.db.prepare('SELECT stock FROM products').pluck().get()).toBe(20)
  // The page that was asked for comes with its picture, the same as in the preview; the other has
  // an empty one.
  expect(await shop.invoke('purchase:photos:originals', { id: invoiceId, page: 2 })).toMatchObject([
    { name: 'verso.png', page: 1, image: '', missing: false },
    { name: 'frente.png', page: 2, image, missing: false },
  ])
})

test('the file of a photographed invoice takes its place, and its photos', async () => {
  const invoice = { number: '77', lines: [{ name: 'Café Sabiá', quantity: 10, price: 5 }], freight: 2 }
  const pages = await choose(photo('nota.png'))
  const ids = pages.map(({ id }) => id)
  // The photographed purchase gets the key of the very invoice whose file is imported next, and by
  // that the import can find what it replaces.
  await shop.invoke('purchases:create', purchase(ids, { accessKey: invoiceKey(invoice) }))
  const entered = await shop.invoke('fiscal:purchase:import', {
    filePath: invoiceFile(shop, invoice),
    replaceExisting: true,
    itemOverrides: [{ index: 0, productId: coffee }],
  })
  // The answer may come without a `localId`; this check narrows its type for the lines below.
  if (!('localId' in entered)) throw new Error('Nothing was entered.')
  // One purchase is left and the stock is 20, not 30, so the goods of the replaced entry no longer
  // count.
  expect(shop.db.prepare('SELECT (SELECT stock FROM products), (SELECT count(*) FROM purchases)').raw().get()).toEqual([
    20, 1,
  ])
  const [page] = await shop.invoke('purchase:photos:originals', { id: entered.localId })
  expect(page).toMatchObject({ name: 'nota.png', missing: false })
  await expect(shop.invoke('purchases:create', purchase(ids))).rejects.toThrow('Estas fotos já foram registradas.')

  // Another purchase with one page more keeps the copy that both have.
  const more = await choose(photo('nota.png'), photo('outra.png'))
  // Sharing one page with an earlier purchase is no obstacle, as the pages taken together differ.
  const second = await shop.invoke('purchases:create', purchase(more.map(({ id }) => id)))
  const remove = (id: number) => shop.invoke('fiscal:purchase:remove', { id, pin: ritaPin, reason: 'Engano' })
  expect(await remove(entered.localId)).toMatchObject({ photoCleanupPending: [] })
  expect(copies()).toHaveLength(2)
  await remove(second.invoiceId)
  expect(copies()).toEqual([])
  // Once no purchase names the photo, it can be chosen, copied and entered again.
  await shop.invoke('purchases:create', purchase((await choose(photo('nota.png'))).map(({ id }) => id)))
})

test('what is no photo of an invoice is refused in words, and other companies’ photos are unknown', async () => {
  const large = photo('grande.png')
  // This lengthens the file to one byte more than 20 MB.
  truncateSync(large, 20 * 1024 * 1024 + 1)
  const nothing = join(shop.desktop.root, 'vazia.jpg')
  writeFileSync(nothing, '')
  // All 31 files are too large as well, yet the refusal speaks of their number, so that is checked
  // first. The photo named .gif holds PNG data and is refused for its ending.
  const refused: [files: string[], refusal: string][] = [
    [Array(31).fill(large), 'Selecione no máximo 30 fotos por nota.'],
    [[large], 'Use fotos de até 20 MB, somando até 100 MB por seleção.'],
    [[shop.desktop.root], 'Use fotos de até 20 MB'],
    [[photo('nota.gif')], 'Selecione imagens JPG, PNG, WEBP ou BMP.'],
    [[nothing], 'A foto vazia.jpg não pôde ser aberta.'],
  ]
  for (const [files, refusal] of refused) await expect(choose(...files), refusal).rejects.toThrow(refusal)
  expect(await shop.invoke('purchase:photos:choose')).toEqual({ canceled: true, pages: [] })

  const [page] = await choose(photo('nota.png'))
  const { invoiceId } = await shop.invoke('purchases:create', purchase([page!.id]))
  // The stored file name now leads out of the photo folder. Names from the database become paths,
  // so they have to be checked when they are read too.
  shop.db.exec(
    'UPDATE purchases SET photo_pages_json = replace(photo_pages_json, \'.png","name\', \'/../../quorvo.db","name\')',
  )
  await expect(shop.invoke('purchase:photos:originals', { id: invoiceId })).rejects.toThrow('Anexo inválido.')

  // Signing in as the same person does not bring the page back: it belongs to the context in which
  // it was chosen.
  beginTenantRuntimeTransition()
  shop.login(ritaPin)
  await expect(shop.invoke('purchase:photos:read', { id: page!.id })).rejects.toThrow('A leitura expirou')
  shop.login(julianaPin)
  await expect(shop.invoke('purchase:photos:choose')).rejects.toThrow('Somente o proprietário ou um administrador pode')
})
