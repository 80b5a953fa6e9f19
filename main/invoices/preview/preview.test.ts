/*
 * Covers the preview of supplier invoices: what the catalog suggests for a line, how an invoice
 * that is already entered is named, which files are refused and how a fetch by key ends. Each test
 * opens its own shop, as the person signed in and the need for the cloud differ. Some go through
 * the channels and so meet the guards too, while others call the preview directly with a file.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { invoiceFile, invoiceKey } from '../../../tests/invoice-files'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { previewIncomingPurchaseInvoiceFile } from './preview'

let shop: Shop
afterEach(() => shop.close())

const gtin = '7890000000093'

test('a supplier’s file is shown with what the catalog knows about it, and stores nothing', async () => {
  shop = await openShop({ login: ritaPin })
  // The document is stored with dots and strokes, and the supplier must be found all the same.
  shop.db.exec(
    `INSERT INTO suppliers (id, name, document, created_at, updated_at) VALUES (7, 'Zumbá', '98.765.432/0001-98', '', '')`,
  )
  const beer = stockProduct({ name: 'Cerveja Colibri', barcode: gtin, category: 'Bebidas', stock: 5 })
  // This product has no barcode here, so its likeness in name and its NCM must lead to it. The NCM
  // is written with dots here and without them in the file.
  const coffee = stockProduct({ name: 'Café Torrado Moído 500g', category: 'Mercearia', ncm: '0901.21.00' })
  // The tea shares its NCM with the third line but not its name, so its category is proposed and
  // the product itself is not.
  stockProduct({ name: 'Chá', category: 'Chás', ncm: '09024000' })
  const path = invoiceFile(
    shop,
    {
      lines: [
        { code: 'A', name: 'CERV COLIBRI', ean: gtin, quantity: 2, price: 7 },
        { code: 'B', name: 'CAFE TORRADO 500G', ncm: '09012100', quantity: 1, price: 17 },
        { code: 'C', name: 'ERVA XYZ', ncm: '09024000', quantity: 1, price: 3 },
      ],
    },
    'NOTA.XML',
  )
  // `total_changes` counts the rows that this connection has inserted, updated or deleted. The
  // same number after the preview shows that nothing was stored.
  const before = shop.db.prepare('SELECT total_changes()').pluck().get()
  shop.desktop.answers.push([path])
  const preview = await shop.invoke('fiscal:purchase:preview')
  expect(preview).toMatchObject({
    filePath: path,
    fileName: 'NOTA.XML',
    matchedSupplier: { id: 7 },
    duplicate: null,
    invoice: {
      items: [
        { matchedProductId: beer, matchedProductStock: 5, matchType: 'catalog_identity', suggestionReason: 'exact' },
        {
          matchedProductId: null,
          suggestedProductId: coffee,
          suggestedProductCategory: 'Mercearia',
          suggestionConfidence: expect.closeTo(0.945),
          suggestionReason: 'similar_product',
        },
        {
          suggestedProductId: null,
          suggestedProductCategory: 'Chás',
          suggestionConfidence: 0,
          suggestionReason: 'same_ncm',
        },
      ],
    },
  })
  expect(shop.db.prepare('SELECT total_changes()').pluck().get()).toBe(before)
})

test('a crate that nobody knows is shown with the known bottle in it', async () => {
  shop = await openShop({ login: ritaPin })
  const bottle = stockProduct({ name: 'Cerveja Colibri', barcode: gtin, category: 'Bebidas' })
  // The crate's barcode is the bottle's with a 1 in front and a check digit of its own, and the
  // catalog does not have it. The barcode of the taxed unit is the bottle's, so the bottle is
  // suggested but not matched.
  const lines = [{ name: 'CX CERV', ean: '17890000000090', taxedEan: gtin, unit: 'CX12', quantity: 2, price: 60 }]
  const { invoice } = await previewIncomingPurchaseInvoiceFile(invoiceFile(shop, { lines }))
  expect(invoice.items[0]).toMatchObject({
    matchedProductId: null,
    suggestedProductId: bottle,
    suggestedProductCategory: 'Bebidas',
    suggestionReason: 'similar_product',
  })
})

test('an invoice that is there already is named', async () => {
  shop = await openShop({ login: ritaPin })
  const invoice = { lines: [{ name: 'Bala', quantity: 1, price: 1 }] }
  const path = invoiceFile(shop, invoice)
  const duplicate = async () => (await previewIncomingPurchaseInvoiceFile(path)).duplicate
  shop.db.exec(
    `INSERT INTO purchases (id, access_key, entry_date, created_at, updated_at) VALUES (5, '${invoiceKey(invoice)}', '', '', 'x')`,
  )
  // There is no row in `purchase_invoices` yet, so both ids are those of the purchase.
  expect(await duplicate()).toEqual({ id: 5, purchaseId: 5, status: 'received', updatedAt: 'x', hasInvoice: false })
  shop.db.exec(
    `INSERT INTO purchase_invoices (id, purchase_id, access_key, created_at, updated_at) VALUES (9, 5, '${invoiceKey(invoice)}', '', 'y')`,
  )
  // Now `id` is that of the invoice's own row, while `purchaseId` still names the purchase.
  expect(await duplicate()).toMatchObject({ id: 9, purchaseId: 5, hasInvoice: true })
})

test.each(['nota.txt', 'sumiu.xml'])('the file %s is none', async name => {
  shop = await openShop({ login: ritaPin })
  // Just nota.txt is written. It is refused although it holds an invoice, and sumiu.xml because it
  // does not exist; both get the same words.
  invoiceFile(shop, { lines: [] }, 'nota.txt')
  await expect(previewIncomingPurchaseInvoiceFile(join(shop.desktop.root, name))).rejects.toThrow(
    'Selecione um arquivo XML válido da NF-e.',
  )
})

/**
 * After the series 001 come the nine digits 000000077, hence the number 77 that is expected below.
 */
const key = `${'35260198765432000198550010000000771234567'}890`
const fetched = (accessKey: string) => shop.invoke('fiscal:purchase:fetch-by-key', { accessKey })
/**
 * Folder and name must agree with those that the fetch uses, or the checks that nothing was kept
 * would pass for the wrong reason.
 */
const stored = (accessKey: string) => existsSync(join(tenantAssetDirectory('incoming-nfe'), `NFe-${accessKey}.xml`))

test('an invoice is fetched by its key, kept as a file and shown', async () => {
  shop = await openShop({ login: ritaPin, cloud: true })
  // The key is sent with a blank in it, but the answer and the file's name have it without.
  const answer = await fetched(`${key.slice(0, 20)} ${key.slice(20)}`)
  expect(answer).toMatchObject({
    fetchedByKey: true,
    source: 'sefaz_dist_dfe',
    invoice: { accessKey: key, number: '77' },
  })
  expect(stored(key)).toBe(true)
})

test('a key with letters is fetched as it is', async () => {
  shop = await openShop({ login: ritaPin, cloud: true })
  const issuer = { document: '12ABC34501DE35', name: 'Atacado Novo' }
  const accessKey = invoiceKey({ issuer, lines: [] })
  // The blank falls right before the letters of the issuer's document, which must outlast the
  // tidying of the key and appear in the file's name.
  const typed = `${accessKey.slice(0, 8).toLowerCase()} ${accessKey.slice(8)}`
  expect(await fetched(typed)).toMatchObject({ invoice: { accessKey } })
  expect(stored(accessKey)).toBe(true)
})

// The first key is too short to be asked for at all. The others have 44 digits and differ in their
// endings, and with them the server's answer differs.
test.each([
  ['43 digits', '1'.repeat(43), 'Informe a chave completa da NF-e, com 44 dígitos.'],
  [
    'a mere summary',
    `${'1'.repeat(40)}0001`,
    'A consulta não devolveu o XML completo da NF-e. Nenhum lançamento foi realizado.',
  ],
  [
    'somebody else’s invoice',
    `${'1'.repeat(40)}0002`,
    'A consulta devolveu outra NF-e. Nenhum lançamento foi realizado.',
  ],
  ['a tax office that is busy', `${'1'.repeat(40)}0004`, 'Consumo Indevido'],
])('%s is refused and nothing is kept', async (_, accessKey, refusal) => {
  shop = await openShop({ login: ritaPin, cloud: true })
  await expect(fetched(accessKey)).rejects.toThrow(refusal)
  // The answer is checked before it is written, so a refusal leaves no file behind.
  expect(stored(accessKey)).toBe(false)
})

test('who may not enter goods fetches no invoice', async () => {
  // No cloud is opened here, since the refusal concerns the person's role and not the answer of a
  // server.
  shop = await openShop({ login: julianaPin })
  await expect(fetched(key)).rejects.toThrow(
    'Somente o proprietário ou um administrador pode buscar a NF-e pela chave.',
  )
})

test('a corrected invoice begins with the flavour that was chosen, where the barcode is that of all flavours', async () => {
  shop = await openShop({ login: ritaPin })
  const product = stockProduct({ name: 'Biscoito', barcode: gtin })
  // Both flavours belong to the product with the barcode, so the barcode alone cannot tell which
  // of them came.
  const [, berry] = ['Chocolate', 'Morango'].map(name => stockVariant({ product_id: product, name }))
  const lines = [{ code: 'A', name: 'BISCOITO', ean: gtin, quantity: 2, price: 7 }]
  const filePath = invoiceFile(shop, { lines })
  const itemOverrides = [{ index: 0, productId: product, variantId: berry }]
  // This entry records the choice of Morango. Previewing the same file again must then begin with
  // that flavour instead of leaving it open.
  await shop.invoke('fiscal:purchase:import', { filePath, itemOverrides })
  const { invoice } = await previewIncomingPurchaseInvoiceFile(filePath)
  expect(invoice.items).toMatchObject([{ matchedProductId: product, matchedVariantId: berry }])
})
