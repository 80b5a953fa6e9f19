/*
 * Checks the catalog export by sending its workbook back through the import against a real shop
 * database. Most tests go the same way: they fill the shop, export, change the database or cells
 * of the sheet, import, and compare the stored rows. `exportCatalog`, `edit` and `saveAsText`
 * stand for what an owner does with the file, and they work on the same `catalogo` name in the
 * shop's folder. The last part of that path, text without the hidden page, exercises the notes
 * kept on the computer. Each test gets a shop of its own, so ids and files do not carry over.
 */
import { existsSync, readdirSync, readlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import exceljs from 'exceljs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { enterInvoice } from '../../invoices/entry/entry-fixtures'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, settings: { default_ncm: '22030000', default_origin: '2' } })
})
afterEach(() => shop.close())

const tables = ['products', 'product_variants', 'categories', 'suppliers', 'stock_adjustments'] as const
/**
 * Whole rows are compared, timestamps and sync columns included, so even a write that stores the
 * same values again would show if it touched one of them.
 */
const everything = () => tables.map(table => shop.db.prepare(`SELECT * FROM ${table} ORDER BY id`).all())

async function exportCatalog(): Promise<string> {
  const path = join(shop.desktop.root, 'catalogo.xlsx')
  // The answer must be queued before the export asks for its target. With nothing queued the
  // export counts as canceled, as the last test expects.
  shop.desktop.answers.push(path)
  expect(await shop.invoke('products:export')).toMatchObject({ ok: true, filePath: path })
  return path
}

const importAll = (filePath: string) =>
  shop.invoke('products:import-commit', {
    filePath,
    selection: { mode: 'all' },
    options: { lookupMissingImages: false },
  })

/** Products as the form stores them, and as older versions, other computers and other roads left them. */
async function fillCatalog(): Promise<void> {
  await shop.invoke('categories:save', { data: { name: 'Bebidas' } })
  const [{ id: parent }] = shop.db.prepare("SELECT id FROM categories WHERE name = 'Bebidas'").all() as [{ id: number }]
  await shop.invoke('categories:save', { data: { name: 'Sucos', parent_id: parent } })
  const save = async (data: Record<string, unknown>) =>
    (await shop.invoke('products:save', { data: { price: 7.9, cost: 3.333333, stock: 12.5, ...data } })).id
  // The id is kept for the recipe of Combo below. The leading zeros in the codes are lost if a
  // cell is ever turned into a number.
  const juice = await save({ name: 'Suco', category: 'Bebidas', subcategory: 'Sucos', sku: '00123', barcode: '0789' })
  // The stock is 0.30000000000000004, so rounding anywhere on the way would show up as a change.
  await save({ name: 'Arroz a granel', product_type: 'weight', scale_code: '0042', stock: 0.1 + 0.2 })
  await save({ name: 'Fita', product_type: 'meter' })
  await save({ name: 'Conserto', product_type: 'service' })
  await save({ name: 'Meia', unit: 'PAR', notes: 'linha 1\r\nlinha 2', brand: ' Lupo ' })
  // Sold in fractions of a package, with sizes at 200 / 20 = 10 and 300 / 20 = 15.
  await save({
    name: 'Sabão líquido',
    fraction_sale_enabled: 1,
    package_quantity: 5000,
    package_unit: 'ML',
    sale_package_unit: 'GL',
    sale_unit_price: 0.02,
    stock: 7300,
    variants: [200, 300].map(size => ({
      name: `${size} ml`,
      price: size / 20,
      attributes_json: JSON.stringify({ fraction_quantity: size, fraction_unit: 'ML' }),
    })),
  })
  // The attributes use Portuguese keys in one variant and English ones in the next, and the third
  // has none. All have to survive the trip as they were stored.
  await save({
    name: 'Camiseta',
    barcode: '111',
    variants: [
      { name: 'P azul', sku: 'CP', cost: 10, price: 30, stock: 4, attributes_json: '{"tamanho":"P","cor":"Azul"}' },
      { name: 'M azul', sku: 'CM', cost: 12, price: 32, stock: 1, attributes_json: '{"size":"M","reference":"R1"}' },
      { name: 'G', barcode: '222', price: 35, stock: 0, active: 0 },
    ],
  })
  await save({ name: 'Combo', recipe_enabled: 1, recipe_items_json: [{ productId: juice, quantity: 2, unit: 'UN' }] })

  shop.db.exec("INSERT INTO suppliers (id, name, created_at, updated_at) VALUES (5, 'Atacadão', '', '')")
  // From here on the rows come from the fixtures instead of `products:save`, so they can hold a
  // category without a record, a short NCM or a negative stock.
  stockProduct({ name: '=HYPERLINK("http://x","Clique")', category: 'Sem cadastro', supplier_id: 5 })
  stockProduct({ name: '★★', unit: 'KIT', ncm: '123', cest: '9', origin: '', image_path: '/foto que sumiu.jpg' })
  // Same name, and SKUs that differ in punctuation alone: the import must still tell the two
  // apart.
  stockProduct({ name: 'Igual', sku: 'A-1', price: 1 })
  stockProduct({ name: 'Igual', sku: 'A.1', price: 2 })
  stockProduct({ name: 'Gêmeo', price: 3, cost: 0 })
  stockProduct({ name: 'Gêmeo', price: 4, stock: -2, unit: 'cx' })
  stockProduct({ name: 'Parado', active: 0, promotion_enabled: 1, promotion_price: 50 })
  stockProduct({ name: 'Apagado', active: 0, deleted_at: '2026-01-01', sku: 'X' })
  const twins = stockProduct({ name: 'Sem código', stock: 3 })
  // Two variants share a name and have no code here, so a match by name alone would mix up their
  // stock and price.
  stockVariant({ product_id: twins, name: 'Único', stock: 1, price: 5 })
  stockVariant({ product_id: twins, name: 'Único', stock: 2, price: 6, sort_order: 1 })
}

test('an export that comes back untouched changes nothing', async () => {
  await fillCatalog()
  const before = everything()
  const path = await exportCatalog()
  const result = await importAll(path)
  expect(result.errors).toEqual([])
  expect(result.warnings).toEqual([])
  expect(everything()).toEqual(before)
  // All products must be counted as unchanged: a row that is skipped or rewritten with equal
  // values would also fail here.
  expect(result).toMatchObject({ created: 0, updated: 0, skipped: 0, variantsUpdated: 0, unchanged: result.total })
})

test('what was sold and bought since the export is not taken back', async () => {
  const id = stockProduct({ name: 'Água', stock: 30, cost: 2, price: 4 })
  const shirt = stockProduct({ name: 'Camiseta' })
  const size = stockVariant({ product_id: shirt, name: 'P', stock: 8, price: 40 })
  const rum = stockProduct({ name: 'Rum', package_unit: 'L', stock: 3, stock_in_use: 100 })
  const path = await exportCatalog()
  // The sheet still says 30 and 2, which is exactly what its hidden notes say, so the import must
  // leave 25 and 2.5 alone.
  shop.db.exec(`UPDATE products SET stock = 25, cost = 2.5 WHERE id = ${id}`)
  shop.db.exec(`UPDATE product_variants SET stock = 6, cost = 21 WHERE id = ${size}`)
  // Doses that were taken from the open bottle.
  shop.db.exec(`UPDATE products SET stock_in_use = 700 WHERE id = ${rum}`)
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(path)
  const sheet = workbook.worksheets[0]!
  // ExcelJS starts row values at index 1, so the index of a title is already its column number.
  const titles = sheet.getRow(1).values as string[]
  sheet.eachRow((row, at) => {
    if (at === 1) return
    row.getCell(titles.indexOf('Preço de venda')).value = 5
    const sizePrice = row.getCell(titles.indexOf('Preço da variação'))
    // Rows of products without variants have no price here and must stay blank.
    if (sizePrice.value) sizePrice.value = 45
  })
  await workbook.xlsx.writeFile(path)

  const { sheetNames } = await shop.invoke('products:import-inspect', { filePath: path })
  expect(sheetNames).not.toContain('Valores exportados')
  const { warnings } = await importAll(path)
  // The loop also put 5 into the product price of Camiseta, whose price comes from its sizes, and
  // the import says so.
  expect(warnings).toEqual([expect.stringContaining('o preço de “Camiseta” é o dos tamanhos ou cores')])
  const row = (table: string, id: number) => shop.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id)
  expect(row('products', id)).toMatchObject({ price: 5, stock: 25, cost: 2.5 })
  expect(row('product_variants', size)).toMatchObject({ price: 45, stock: 6, cost: 21 })
  expect(row('products', rum)).toMatchObject({ price: 5, stock: 3, stock_in_use: 700 })

  // To another company the sheet is a count like any other.
  shop.db.exec("INSERT OR REPLACE INTO settings (key, value) VALUES ('tenant_id', 'outra')")
  // The notes begin with the mark of the company that exported. It no longer matches, so they are
  // ignored and the 30 and 2 of the sheet are taken as they stand.
  await importAll(path)
  expect(row('products', id)).toMatchObject({ stock: 30, cost: 2 })
})

test('boxes that were opened since the export stay bottles, at the price of a bottle', async () => {
  const id = stockProduct({ name: 'Guaraná', unit: 'CX', stock: 3, price: 60, cost: 30 })
  const path = await exportCatalog()
  const lines = [{ code: 'G6', name: 'GUARANA', unit: 'CX6', quantity: 4, price: 30 }]
  // The invoice brings 4 boxes of 6 and converts the product to bottles: (3 + 4) × 6 = 42, and a
  // box at 60 makes a bottle cost 10. The sheet still speaks of 3 boxes at 60.
  await enterInvoice(shop, { number: '9', lines }, { itemOverrides: [{ productId: id, packageDecision: 'convert' }] })
  // Changing the brand gives the import something to write, so the old figures in the same row get
  // their chance to do harm.
  await edit(path, [['Guaraná', 'Marca', 'Serrana']])
  const { warnings } = await importAll(path)
  expect(warnings).toEqual([expect.stringContaining('“Guaraná” era contado em CX')])
  const opened = { unit: 'UN', fraction_sale_enabled: 1, package_quantity: 6, price: 10, sale_package_price: 60 }
  expect(shop.db.prepare('SELECT * FROM products').get()).toMatchObject({ ...opened, brand: 'Serrana', stock: 42 })
})

test('a price that is raised in an export takes its boxes along, and a list that names theirs is right', async () => {
  const boxes = { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 4, sale_package_price: 48 }
  stockProduct({ name: 'Suco', price: 4, cost: 2, margin_percent: 100, ...boxes })
  const figures = () => shop.db.prepare('SELECT price, sale_package_price, margin_percent FROM products').raw().get()
  const path = await exportCatalog()
  await edit(path, [['Suco', 'Preço de venda', 5]])
  await importAll(path)
  // The price per unit went from 4 to 5, so the box follows to 5 × 12 = 60, and the margin over a
  // cost of 2 is 3 / 2 = 150%.
  expect(figures()).toEqual([5, 60, 150])
  const list = join(shop.desktop.root, 'lista.csv')
  writeFileSync(list, 'Nome;Preço;Preço caixa\nSuco;6;60')
  await importAll(list)
  // The list names the box price itself, so it stays at 60 instead of following to 6 × 12 = 72.
  // The margin becomes 4 / 2 = 200%.
  expect(figures()).toEqual([6, 60, 200])
})

const openFiles = () =>
  readdirSync('/proc/self/fd').map(file => {
    try {
      return readlinkSync(`/proc/self/fd/${file}`)
    } catch {
      // A descriptor can be closed between the listing and this look, as the one that read the
      // directory is.
      return ''
    }
  })

test.skipIf(!existsSync('/proc/self/fd'))('an export that breaks off keeps no file, not even open', async () => {
  stockProduct({ name: 'Pão' })
  const path = join(shop.desktop.root, 'catalogo.xlsx')
  shop.desktop.answers.push(path)
  // The lookup of supplier names now fails, at a point where the file is already open and the
  // first sheet has begun.
  shop.db.exec('ALTER TABLE suppliers RENAME TO gone')
  await expect(shop.invoke('products:export')).rejects.toThrow('Não foi possível concluir')
  const left = readdirSync(shop.desktop.root).filter(name => name.startsWith('catalogo'))
  // Comparing by prefix also catches an unfinished file whose name merely begins with that of the
  // target.
  expect([openFiles().filter(file => file.startsWith(path)), left]).toEqual([[], []])
})

/** Changes cells of the exported sheet, as its owner would: by the product's name, or its variant's, and the title. */
async function edit(path: string, changes: [name: string, title: string, value: string | number][]): Promise<void> {
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(path)
  const sheet = workbook.getWorksheet('Produtos')!
  const titles = sheet.getRow(1).values as string[]
  for (const [name, title, value] of changes)
    sheet.eachRow(row => {
      // A product's name matches all of its rows, one per variant, while a variant's name matches
      // just the rows of that variant.
      const names = [row.getCell(1).value, row.getCell(titles.indexOf('Nome da variação')).value]
      if (names.includes(name)) row.getCell(titles.indexOf(title)).value = value
    })
  await workbook.xlsx.writeFile(path)
}

test('an edited export changes the edited products alone', async () => {
  await fillCatalog()
  const before = everything()[0] as { name: string }[]
  const path = await exportCatalog()
  await edit(path, [
    ['Sabão líquido', 'Preço de venda', 0.03],
    ['300 ml', 'Preço da variação', 18],
    ['P azul', 'Estoque da variação', 9],
    ['Meia', 'Marca', 'Outra'],
  ])
  expect(await importAll(path)).toMatchObject({ errors: [], created: 0, variantsUpdated: 2 })
  const after = everything()[0] as { name: string }[]
  const changed = after.filter((row, at) => JSON.stringify(row) !== JSON.stringify(before[at]))
  // Camiseta now has 9 + 1 + 0 = 10 in stock, and its cost is weighted by that stock: (9 × 10 + 1
  // × 12) / 10 = 10.2. The rows come in order of id, as `everything` reads them.
  expect(changed).toMatchObject([
    { name: 'Meia', brand: 'Outra', unit: 'PAR' },
    { name: 'Sabão líquido', price: 0.03, sale_unit_price: 0.03, stock: 7300 },
    { name: 'Camiseta', price: 30, stock: 10, cost: 10.2, cloud_stock_force: 1 },
  ])
})

/** Saves the first sheet as spreadsheet programs in Brazil save a text: numbers as they are shown. */
async function saveAsText(path: string, alphabet: 'utf8' | 'windows'): Promise<string> {
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(path)
  const sheet = workbook.getWorksheet('Produtos')!
  // Two decimals are all that is left: 3.333333 becomes 3,33 and 1250.5 becomes 1.250,50. Texts
  // are quoted, with inner quotes doubled, so a semicolon or line break stays inside its cell.
  const shown = (value: unknown) =>
    typeof value === 'number'
      ? value.toLocaleString('pt-BR', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
      : `"${String(value ?? '').replaceAll('"', '""')}"`
  const lines = Array.from({ length: sheet.rowCount }, (_, row) =>
    Array.from({ length: sheet.columnCount }, (_, column) => shown(sheet.getCell(row + 1, column + 1).value)),
  )
  const text = lines.map(cells => cells.join(';')).join('\r\n')
  // The dash has a byte of its own in the Windows alphabet, 0x96. Letters such as á already fit in
  // one byte, and what does not fit, like ★, turns into a question mark.
  const inWindows = text.replaceAll('–', '\x96').replace(/[^\x00-\xff]/g, '?')
  const file = join(shop.desktop.root, 'catalogo.csv')
  writeFileSync(file, alphabet === 'utf8' ? `\ufeff${text}` : Buffer.from(inWindows, 'latin1'))
  return file
}

test.each(['xlsx', 'utf8', 'windows'] as const)(
  'a column that was edited in an export changes with what follows it, and nothing else does: %s',
  async way => {
    const goods = { price: 10, sale_unit_price: 10, cost: 3.333333, margin_percent: 200, stock: 1250.5, ncm: '' }
    stockProduct({ name: 'Pá – 30 cm ★', ...goods })
    const boxes = { fraction_sale_enabled: 1, package_quantity: 12, sale_package_price: 59.9 }
    stockProduct({ name: 'Cerveja', ...goods, ...boxes, price: 4.99, sale_unit_price: 4.99 })
    const weighed = { product_type: 'weight', unit: 'KG', package_unit: 'KG', scale_code: '42' }
    stockProduct({ name: 'Picanha', ...goods, ...weighed })
    stockProduct({
      name: 'Corte',
      ...goods,
      product_type: 'service',
      fiscal_item_type: 'service',
      unit: 'SERV',
      stock: 0,
    })
    const shirt = stockProduct({ name: 'Camiseta', barcode: '789', ...goods, stock: 4 })
    stockVariant({ product_id: shirt, name: 'P', price: 10, cost: 3.333333, stock: 4 })

    const products = () => shop.db.prepare('SELECT * FROM products ORDER BY id').all() as Record<string, unknown>[]
    // Each call starts from what the previous one left in the database and makes a fresh export,
    // so the expectations below build on one another.
    const changesOf = async (title: string, value: string | number) => {
      const before = products()
      const path = await exportCatalog()
      await edit(
        path,
        before.map(({ name }) => [String(name), title, title.startsWith('Nome') ? `${name}${value}` : value]),
      )
      // As text the sheet has no hidden page, and the import has to use the notes that the export
      // kept on this computer.
      const sheet = way === 'xlsx' ? path : await saveAsText(path, way)
      expect(await importAll(sheet)).toMatchObject({ errors: [], created: 0 })
      // Both lists are ordered by id, so the same index means the same product. Sync, timestamp
      // and sorting columns are left out, since they may move with any edit.
      return products().map((row, at) =>
        Object.fromEntries(
          Object.entries(row).filter(
            ([column, now]) => now !== before[at]![column] && !/^(cloud_|updated_at|natural_)/.test(column),
          ),
        ),
      )
    }
    expect(await changesOf('Marca', 'Serra')).toEqual(Array(5).fill({ brand: 'Serra' }))
    // With a cost of 3.333333, a price of 20 leaves a margin of 500%. For the beer the box follows
    // as well: 20 × 12 = 240.
    const priced = { price: 20, sale_unit_price: 20, margin_percent: 500 }
    expect(await changesOf('Preço de venda', 20)).toEqual([
      priced,
      { ...priced, sale_package_price: 240 },
      priced,
      priced,
      // Its sizes have prices of their own.
      {},
    ])
    expect(await changesOf('Estoque mínimo', 1500)).toMatchObject([{ min_stock: 1500 }, {}, {}, {}, {}])
    const names = await changesOf('Nome do produto', ' 2')
    // No product was created, so the rows were recognized although all their names had changed.
    expect(names.map(Object.keys)).toEqual(Array(5).fill(['name']))
  },
)

test('what was sold since an export that was saved as text is not taken back either', async () => {
  const id = stockProduct({ name: 'Água', stock: 1250, cost: 3.333333 })
  const counted = stockProduct({ name: 'Suco', stock: 8 })
  const path = await exportCatalog()
  // Água drops to 1245 and Suco to 3. The text still shows the old 1.250,00 and 3,33, which must
  // count as untouched although the cost was cut to two decimals.
  shop.db.exec(`UPDATE products SET stock = stock - 5, cost = 4 WHERE id IN (${id}, ${counted})`)
  await edit(path, [
    ['Água', 'Marca', 'Serra'],
    ['Suco', 'Estoque atual', 7],
  ])
  await importAll(await saveAsText(path, 'windows'))
  const now = shop.db.prepare('SELECT brand, stock, cost FROM products ORDER BY id').all()
  // The 7 typed for Suco differs from the noted 8, so it is a real count and replaces the 3.
  expect(now).toMatchObject([{ brand: 'Serra', stock: 1245, cost: 4 }, { stock: 7 }])
})

test('the workbook lists products, variants and categories, and no name in it is a formula', async () => {
  await fillCatalog()
  const path = await exportCatalog()
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(path)
  // Each count includes the title row, where there is one. Produtos has 20 rows, since a product
  // with variants takes one row for each; Variações has 2 + 3 + 2 = 7; the notes hold 16 products
  // and 7 variants. The deleted product appears nowhere.
  expect(workbook.worksheets.map(({ name, rowCount }) => [name, rowCount])).toEqual([
    ['Produtos', 21],
    ['Variações', 8],
    ['Categorias', 3],
    ['Como importar', 7],
    ['Valores exportados', 24],
  ])
  const [products, , categories] = workbook.worksheets
  const titles = products!.getRow(1).values as string[]
  const column = (title: string) => products!.getColumn(titles.indexOf(title)).values
  const cells = (title: string, value: string, wanted: string[]) => {
    // Column values are indexed by row number, so a position found in one column also reads the
    // same row in the others.
    const at = column(title).indexOf(value)
    return wanted.map(name => column(name)[at])
  }
  expect(cells('Nome da variação', 'P azul', ['Tamanho da variação', 'Cor da variação'])).toEqual(['P', 'Azul'])
  expect(cells('Nome do produto', 'Parado', ['Ativo', 'Preço de venda'])).toEqual(['N', 10])
  // The name comes back as a plain string; had it been stored as a formula, ExcelJS would give an
  // object instead.
  expect(cells('Fornecedor', 'Atacadão', ['Nome do produto'])).toEqual(['=HYPERLINK("http://x","Clique")'])
  expect(products!.getCell('R2').numFmt).toBe('#,##0.00')
  // The filter drops the unused index 0 and the blank description, so the list is shorter than the
  // row.
  expect((categories!.getRow(3).values as unknown[]).filter(Boolean)).toEqual([
    'Subcategoria',
    'Bebidas',
    'Sucos',
    '#2563eb',
    20,
    'S',
  ])
  expect(await shop.invoke('products:export')).toEqual({ canceled: true })
})
