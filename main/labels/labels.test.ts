/*
 * Drives labels from the outside, through the channels that a window would call, in a shop opened
 * for each test. Products are put in stock first, then a preview, print or settings call is made,
 * and its answer, the HTML or the recorded print jobs are compared. Settings carry over from one
 * call to the next within a test, among them the next free place on a sheet, so the order of calls
 * matters there. The refusals are compared by their Portuguese sentences, which therefore belong
 * to what is tested.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type LabelRequest, labelDefaults } from '../../common/printing/labels'
import { julianaPin, openShop, type Shop } from '../../tests/shop'
import { saveProductSurchargeConfig } from '../catalog/product-surcharge'
import { setSetting, setSettings } from '../frame/settings'
import { state } from '../frame/state'
import { stockProduct, stockVariant } from '../sale/sale-fixtures'
import { variantDescription } from './lines/description'
import { labelPresets } from './presets'

let shop: Shop
// Some cases below name product 1 outright, so each test needs a shop whose first stocked product
// gets that id.
beforeEach(async () => {
  shop = await openShop({ login: julianaPin, at: '2026-07-31T12:00:00.000Z' })
})
afterEach(() => shop.close())

/**
 * The dot does not match a line break, so a label has to be written on one line to be counted.
 * Empty places have another class and are left out; without a match the answer is an empty list,
 * not null.
 */
const labelsIn = (html: string) => html.match(/<section class="label .*?<\/section>/g) ?? []
const preview = (request: LabelRequest) => shop.invoke('labels:preview', request)

/**
 * Five by thirteen places, 65 in all. Were this id renamed, undefined would spread to nothing and
 * the tests would quietly run on the default roll.
 */
const sheet = labelPresets.find(({ id }) => id === 'pimaco-a4251')!
const printer = 'Etiquetas'
/**
 * No printer is there until this is called, which the test of a refused print relies on. The empty
 * displayName makes the settings fall back to the name.
 */
const plugIn = () =>
  shop.desktop.paper.printers.push({ name: printer, displayName: '', description: '', status: 0, isDefault: false })

// A name is left out when it only repeats colour, size or both, in either order and whatever the
// case or separator: "m-AZUL" is compared as "m azul", which is size and colour. "Kit presente"
// says more and stays in front.
test.each([
  [{ name: 'Azul / M', color: 'Azul', size: 'M' }, 'Tam.: M · Cor: Azul'],
  [{ name: 'm-AZUL', color: 'Azul', size: 'M' }, 'Tam.: M · Cor: Azul'],
  [{ name: 'M', color: 'Azul', size: 'M' }, 'Tam.: M · Cor: Azul'],
  [{ name: 'Kit presente', size: 'G' }, 'Kit presente · Tam.: G'],
  [{ name: 'Azul', color: '', size: '' }, 'Azul'],
])('%j is described once', ({ name, ...attributes }, description) => {
  expect(variantDescription({ name, attributes_json: JSON.stringify(attributes) })).toBe(description)
})

test('each size has a line of its own, at the price that the till charges', async () => {
  // No minimum is given for the quantity price of 8, and labelRow takes 6 where the rule has none.
  const shirt = stockProduct({ name: 'Camiseta', price: 9.99, sku: '500', quantity_price_value: 8, unit: 'PC' })
  const blue = stockVariant({ product_id: shirt, name: 'Azul', sku: ' 501 ', stock: 2 })
  const red = stockVariant({ product_id: shirt, name: 'Vermelha', price: 12, attributes_json: '{"sale_unit":"CX"}' })
  stockVariant({ product_id: shirt, name: 'Verde', active: 0 })
  // With 10% on top, 9.99 becomes 10.989 and so 10.99, the 12 of the red one becomes 13.20, and
  // the quantity price of 8 becomes 8.80.
  saveProductSurchargeConfig({ id: shirt }, { pos_surcharge_enabled: 1, pos_surcharge_percent: 10 })

  const offer = { minimum: 6, price: 8.8 }
  // The product is asked for twice but its lines come once. An array in toMatchObject must match
  // in length as well, so this also shows that the inactive green one has no line.
  expect(await shop.invoke('labels:products', { ids: [shirt, shirt] })).toMatchObject([
    { id: `v:${shirt}:${blue}`, sku: '501', unit: 'PC', stock: 2, price: 10.99, quantity_offer: offer },
    { id: `v:${shirt}:${red}`, sku: '', barcode: '', unit: 'CX', price: 13.2, promotion_active: false },
  ])
  // The product's key means all of its sizes, and a size may have a number of its own.
  const quantities = { [shirt]: 2, [`v:${shirt}:${red}`]: '3' }
  // The red one has neither SKU nor barcode, so both have to be switched off for the batch to be
  // accepted.
  const { labelCount } = await preview({ ids: [String(shirt)], quantities, showBarcode: false, showSku: false })
  // Two of the blue one, by the product's key, and three of the red one, whose own key wins: 2 + 3
  // = 5.
  expect(labelCount).toBe(5)
})

test('what is sold by the box and loose has no promotion, as at the till', async () => {
  const promoted = { price: 5, promotion_enabled: 1, promotion_price: 3.99 }
  // Loose at 5.00 each or 48.00 for a box of 12. Either way the promotion price of 3.99 must not
  // show up.
  const boxes = { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 5, sale_package_price: 48 }
  const juice = stockProduct({ name: 'Suco', sku: '700', ...promoted, ...boxes })
  expect(await shop.invoke('labels:products', { ids: [juice] })).toMatchObject([{ price: 5, promotion_active: false }])
})

test('an offer with all that it says, and nothing from the catalog as markup', async () => {
  const promoted = { promotion_enabled: 1, promotion_price: 7.99, quantity_price_value: 7, quantity_price_min: 3 }
  // Name, unit, category and company hold between them <, >, quotes, an apostrophe and an
  // ampersand, so that each kind of escape is seen in the result.
  const cheese = stockProduct({
    name: '<b>Queijo</b>',
    unit: '"KG',
    category: "D'água",
    barcode: '7891000315507',
    ...promoted,
  })
  setSetting('company_name', 'Pão & Cia')
  const ids = [String(cheese)]
  // Tags become bars, and runs of them a single one, which leaves the texts in their order. A name
  // that got through as markup would vanish here and fail the comparison. Only real non-breaking
  // spaces turn into plain ones; the written entity stays as it is.
  const words = async (request: LabelRequest) =>
    labelsIn((await preview({ ids, ...request })).html)[0]!
      .replace(/<[^>]+>/g, '|')
      .replace(/\|+/g, '|')
      .replaceAll('\u00a0', ' ')
  // The promotion text is trimmed and cut after 24 characters. The badge rounds the saving: from
  // 10.00 to 7.99 is 20.1%, shown as 20%.
  expect(await words({ promotionText: ' Só hoje, leve três e pague dois ' })).toBe(
    '|&lt;b&gt;Queijo&lt;/b&gt;|&quot;KG|De R$ 10,00|R$ 7,99|Só hoje, leve três e pag|20%&nbsp;OFF|7891000315507|A partir de 3: R$ 7,00 / &quot;KG|Pão &amp; Cia|D&#39;água|',
  )
  // Without its promotion shown a label still bears 7.99, since that is what is charged; the old
  // price, the badge and the quantity offer go. The bars are still drawn, but have no text to be
  // seen here.
  expect(await words({ showPromotion: false, showSku: false, showCompany: false, showCategory: false })).toBe(
    '|&lt;b&gt;Queijo&lt;/b&gt;|&quot;KG|R$ 7,99|',
  )
})

test('a preview shows the first pages of the batch, after the places that are used up', async () => {
  const ids = [String(stockProduct({ name: 'Prego', sku: '123' }))]
  // A roll has one label to a page, so three pages show three labels, while the counts are those
  // of the whole batch.
  expect(await preview({ ids, copies: 500 })).toMatchObject({ previewCount: 3, labelCount: 500, pageCount: 500 })
  const onSheet = await preview({ ...sheet, ids, copies: 500, startPosition: 64 })
  // Starting at 64 leaves two places on the first sheet. The other 498 need eight more sheets of
  // 65, which makes nine pages.
  expect(onSheet).toMatchObject({ previewCount: 120, labelCount: 500, pageCount: 9 })
  const pages = onSheet.html.split('<div class="page">').slice(1)
  // Each pair is the empty places and the labels of one page. The preview stops at 120 labels, 2 +
  // 65 + 53, and so in the middle of its third sheet.
  expect(pages.map(page => [page.split('class="empty"').length - 1, labelsIn(page).length])).toEqual([
    [63, 2],
    [0, 65],
    [0, 53],
  ])
})

type Product = Parameters<typeof stockProduct>[0]

// Each case stocks one product and then asks for a preview. The cases with a key of 1 count on it
// being the first product of a new shop. Limits are tried just past their edge, as with 41
// characters where 40 are allowed. A quantity of 0 is fine for one product, but a batch with no
// label at all is refused.
test.each<[string, Product, LabelRequest, string]>([
  ['no code', {}, {}, 'Código ausente ou conflitante em Prego. Corrija'],
  ['no code, without bars', {}, { showBarcode: false }, 'Esta variação ainda não tem código.'],
  ['an inactive product', { sku: '5', active: 0 }, {}, 'Código ausente ou conflitante em Prego. Corrija'],
  ['letters that bars cannot say', { sku: 'ÁGUA-1' }, {}, 'O código ÁGUA-1 contém caracteres incompatíveis'],
  ['a code that is too long', { sku: '1'.repeat(41) }, {}, 'Este código excede 40 caracteres.'],
  ['a deleted product', { sku: '5', deleted_at: '2026-01-01' }, {}, 'foi excluído ou não existe mais.'],
  ['a forged key', {}, { ids: ['v:0:3'] }, 'Seleção de etiqueta inválida.'],
  ['a size that is gone', { sku: '5' }, { ids: ['v:1:3'] }, 'Produto ou variação excluído/inativo.'],
  ['copies beyond all paper', { sku: '5' }, { quantities: { 1: '1e9' } }, 'use um inteiro entre 0 e 1.000.'],
  ['nothing to print', { sku: '5' }, { quantities: { 1: 0 } }, 'O lote deve conter de 1 a 10.000 etiquetas.'],
  ['no product', {}, { ids: [] }, 'Selecione de 1 a 2.000 produtos ou variações.'],
])('%s: a sentence, and no labels', async (_, product, request, message) => {
  const id = stockProduct({ name: 'Prego', ...product })
  // The request is spread last, so a case can put its own ids in place of the stocked product's.
  await expect(preview({ ids: [String(id)], ...request })).rejects.toThrow(message)
})

test('a code that two products have is on no label', async () => {
  // The triggers go before anything is stocked, so that none of them can act on the two products
  // that share a code. The names are read to the end first, as the schema changes inside the loop.
  const triggers = shop.db.prepare("SELECT name FROM sqlite_master WHERE type = 'trigger'").pluck().all()
  for (const name of triggers) shop.db.exec(`DROP TRIGGER ${name}`)
  // A leading zero makes no difference, nor does the field: barcode 0123 of one product and SKU
  // 123 of the other count as the same code.
  stockProduct({ name: 'Parafuso', barcode: '0123' })
  const ids = [String(stockProduct({ name: 'Prego', sku: '123' }))]
  await expect(preview({ ids })).rejects.toThrow('Código 123 repetido: ')
  // Without bars the same selection is accepted.
  expect((await preview({ ids, showBarcode: false })).labelCount).toBe(1)
})

test('the next sheet begins where the last one ended, and only after paper came out', async () => {
  const ids = [String(stockProduct({ name: 'Prego', sku: '123' }))]
  // Undefined as long as no place has been stored.
  const place = async () => (await shop.invoke('labels:settings')).config.startPosition
  const request = { ...sheet, ids, copies: 3, startPosition: 64, printerName: printer }
  // Neither a refused print nor a PDF uses up a sheet, so after both of them there is still no
  // place.
  await expect(shop.invoke('labels:print', request)).rejects.toThrow('Nenhuma impressora encontrada.')
  await shop.invoke('labels:export-pdf', request)
  expect(await place()).toBeUndefined()

  plugIn()
  // Both are started before either is awaited, so the second meets the first while it is running
  // and is refused rather than queued.
  const [first, second] = await Promise.allSettled([
    shop.invoke('labels:print', request),
    shop.invoke('labels:print', request),
  ])
  // Three labels from place 64 fill 64 and 65 and then place 1 of a new sheet, so the next free
  // one is 2.
  expect(first).toMatchObject({ value: { ok: true, labelCount: 3, widthMm: 210, nextPosition: 2 } })
  expect(second).toMatchObject({ reason: { message: expect.stringContaining('já está em andamento') } })
  // One job only, from the first call. The page is given in thousandths of a millimetre: 210 mm is
  // 210,000.
  expect(shop.desktop.paper.printed.map(({ options }) => options)).toEqual([
    { silent: true, printer, margins: 'none', page: { width: 210_000, height: 297_000 } },
  ])
  expect(await place()).toBe(2)

  // What was not said anew is as it was; without a printer the system asks for one.
  expect(await shop.invoke('labels:print', { ids, startPosition: 65, copies: 1, printerName: '' })).toMatchObject({
    nextPosition: 1,
  })
  expect(shop.desktop.paper.printed[1]!.options.silent).toBe(false)
  // A place can also be set by hand, with nothing printed.
  expect(await shop.invoke('labels:position-save', { ids, startPosition: 40 })).toEqual({ ok: true, nextPosition: 40 })
  expect(await shop.invoke('labels:print', { ids, mode: 'roll', rows: 1, columns: 1, startPosition: 1 })).toMatchObject(
    {
      nextPosition: 1,
    },
  )
})

test('a sheet that is half used keeps its place, whatever is printed or saved meanwhile', async () => {
  const ids = [String(stockProduct({ name: 'Prego', sku: '123' }))]
  plugIn()
  // The defaults come first so that nothing stored by an earlier print slips into the next; ids
  // and copies come last so that no preset replaces them.
  const print = (request: LabelRequest) => shop.invoke('labels:print', { ...labelDefaults, ...request, ids, copies: 2 })
  // So it was stored when there was one place for all.
  setSetting('label_layout_v368', JSON.stringify({ ...sheet, startPosition: 40, printerName: printer }))
  const other = labelPresets.find(({ id }) => id === 'sheet-a4')!
  const roll = labelPresets.find(({ id }) => id === 'roll-2')!
  expect(await print(roll)).toMatchObject({ nextPosition: 1 })
  expect(await print(other)).toMatchObject({ nextPosition: 3 })
  await shop.invoke('labels:profile-save', { name: 'Bobina', config: roll })
  // Places are kept by grid, columns by rows. The 3 × 7 sheet began at 1 and took two labels, so
  // it goes on at 3, while the 5 × 13 one is still at 40.
  expect(await shop.invoke('labels:settings')).toMatchObject({ places: { '5x13': 40, '3x7': 3 } })
  // 40 + 2 = 42, although a roll, another sheet and a saved model came in between.
  expect(await print(sheet)).toMatchObject({ nextPosition: 42 })
})

test('a long batch that ends halfway says how far it came, and the sheet goes on from there', async () => {
  const ids = [1, 2, 3].map(n => String(stockProduct({ name: `Prego ${n}`, sku: `50${n}` })))
  plugIn()
  const { paper } = shop.desktop
  // Stands in for the list's own push: as soon as one job has come out, the printer refuses the
  // next. The 1 is only there because push returns a length.
  paper.printed.push = () => {
    paper.refusal = 'Sem papel.'
    return 1
  }
  // 3 products × 1000 copies are 3000 labels, three to a page. From place 2 the first page takes
  // 2, so 1000 pages hold 2 + 999 × 3 = 2999 and the last label falls into a second job.
  const request = { ids, copies: 1000, mode: 'sheet', rows: 3, startPosition: 2, printerName: printer } as const
  await expect(shop.invoke('labels:print', request)).rejects.toThrow(
    'Só 2999 das 3000 etiquetas foram enviadas. Sem papel.',
  )
  // Those 2999 labels filled their last page, so the next one begins at place 1.
  expect((await shop.invoke('labels:settings')).config.startPosition).toBe(1)
})

test('another company, opened while labels are printed, keeps its own place', async () => {
  const ids = [String(stockProduct({ name: 'Prego', sku: '123' }))]
  plugIn()
  const { printed } = shop.desktop.paper
  // Counting the epoch up while the job is handed over acts as if another company had been opened
  // between the printing and the storing of the place. The print still succeeds, but answers with
  // a warning and stores no place.
  printed.push = () => ++state.tenantRuntimeEpoch
  const answer = await shop.invoke('labels:print', { ...sheet, ids, printerName: printer })
  expect(answer.warning).toContain('confira a posição da cartela')
  expect((await shop.invoke('labels:settings')).config.startPosition).toBeUndefined()
})

test('models: the company’s come from the Host, a till’s own stay there, the sheet stays where it was', async () => {
  const save = (name: string, columns: number) =>
    shop.invoke('labels:profile-save', {
      name,
      config: { columns, rows: 9, mode: 'sheet', startPosition: 7, ids: ['1'] },
    })
  // Each model as name, columns and first place, and at the end the place of the current settings.
  // Models always show 1, whereas the 7 belongs to the sheet in use.
  const shown = async () => {
    const { profiles, config } = await shop.invoke('labels:settings')
    return [...profiles.map(({ name, config }) => [name, config.columns, config.startPosition]), config.startPosition]
  }
  await save(' Gôndola ', 1)
  await save('Roupas', 2)
  await save('Gôndola', 3)
  // Names are compared after trimming. Saving under a name that exists replaces that model and
  // puts it last.
  expect(await shown()).toEqual([['Roupas', 2, 1], ['Gôndola', 3, 1], 7])

  const fromHost = shop.db.prepare("SELECT value FROM settings WHERE key = 'label_profiles_v368'").pluck()
  const before = fromHost.get()
  // As a terminal the till keeps its own version of "Roupas" and shows that one, while the stored
  // list of the Host must remain as it was, letter for letter.
  setSetting('device_role', 'terminal')
  await save('Roupas', 4)
  expect(await shown()).toEqual([['Gôndola', 3, 1], ['Roupas', 4, 1], 7])
  expect(fromHost.get()).toBe(before)
  setSetting('device_role', 'host')
  await save('Roupas', 5)
  expect(await shown()).toEqual([['Gôndola', 3, 1], ['Roupas', 5, 1], 7])

  await expect(save('  ', 1)).rejects.toThrow('Dê um nome ao modelo.')
  // 28 more beside the two that exist make 30. The next new name is refused, but replacing one of
  // the 30 still works.
  for (let n = 3; n <= 30; n++) await save(`Modelo ${n}`, 1)
  await expect(save('Mais um', 1)).rejects.toThrow('Limite de 30 modelos por empresa.')
  await save('Modelo 3', 2)
})

test('what cannot be read any more counts as nothing', async () => {
  // The first value is broken JSON, the second is valid but no list, and the width is empty. Each
  // falls back by itself, and the printer's name, which can be read, is kept.
  setSettings({ label_layout_v368: '{', label_profiles_v368: '{"name":1}', printer_name: 'Balcão', label_width_mm: '' })
  plugIn()
  expect(await shop.invoke('labels:settings')).toMatchObject({
    config: { widthMm: 50, heightMm: 30, printerName: 'Balcão', silent: false },
    profiles: [],
    companyName: 'Mercearia da Rita',
    printers: [{ name: printer, displayName: printer, isDefault: false }],
  })
})
