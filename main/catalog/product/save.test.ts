/*
 * Runs whole product saves through the shop's `products:save` channel and then reads the database
 * to see what was kept. Each test gets a newly opened shop with one operator logged in, so ids,
 * settings and stock start afresh. Most tests follow one pattern: store a product, change
 * something behind the form's back or send a partial form, save again and compare rows. Refusals
 * are checked by their message or by the field they name, and one test also compares whole tables
 * before and after.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSetting } from '../../frame/settings'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { sharedCatalogKeyForProduct } from '../keys/keys'
import { productById, variantsByProduct } from '../product-rows'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Id 0 creates, another id edits. No `variantIds` are sent here, so a stored variant missing from
 * a sent list counts as removed; the test that needs them calls the channel itself.
 */
const save = (data: Record<string, unknown>, id = 0) => shop.invoke('products:save', { id, data })
const variantsOf = (id: number) => variantsByProduct([id]).get(id)!
/**
 * A movement counts as pending while its `synced_at` is null or empty.
 */
const pending = () =>
  shop.db.prepare("SELECT count(*) FROM stock_adjustments WHERE COALESCE(synced_at, '') = ''").pluck().get()
/**
 * Records one piece leaving without setting `synced_at`, so `pending()` counts it until a save
 * retires it. Tests that need the product's own stock to differ set it separately.
 */
const moved = (id: number) =>
  shop.db.prepare("INSERT INTO stock_adjustments (product_id, quantity, created_at) VALUES (?, -1, '')").run(id)

test('a new product is stored with its category, codes and surcharge, and everybody hears of it', async () => {
  // The values are untidy on purpose: spaces round the name and barcode, and a decimal comma in
  // the price. The cloud key is well filled so that the empty one read back below proves that a
  // new product drops any binding the form brings.
  const { id, product, created, stockMode } = await save({
    name: ' Pão ',
    price: '12,50',
    category: 'padaria',
    ensure_category: true,
    barcode: ' 789 ',
    cloud_sync_key: 'a'.repeat(64),
    pos_surcharge_enabled: 1,
    pos_surcharge_percent: 10,
    stock: 5,
  })
  // A product without a stored row has no earlier stock to preserve, so its mode is absolute.
  expect([created, stockMode]).toEqual([true, 'absolute'])
  expect(product).toMatchObject({ name: 'Pão', price: 12.5, barcode: '789', stock: 5, pos_surcharge_percent: 10 })
  expect(productById(id)).toMatchObject({ cloud_sync_key: '', cloud_stock_force: 1, category: 'padaria' })
  // Both channels must report the change exactly once: `toMatchObject` compares array lengths too,
  // so a third message would fail as surely as a missing one.
  const told = shop.pushes.filter(({ channel }) => /^(catalog:updated|sync:data-updated)$/.test(channel))
  expect(told.map(({ payload }) => payload)).toMatchObject(
    Array(2).fill({ productIds: [id], source: 'product-create' }),
  )
  expect(getSetting('storefront_pending_sync')).toBe('1')
  expect(await shop.invoke('products:get', { id, invoicePrices451: true })).toMatchObject({
    purchase_invoice_count: 0,
    invoicePrices451: { unitPrice: 12.5, packagePrice: 0, combos: [] },
  })
})

test('a form that was open during a sale gives no stock back', async () => {
  const id = stockProduct({ name: 'Pão', cloud_revision: 7 })
  moved(id)
  shop.db.exec('UPDATE products SET stock = 97')
  // The form holds revision 3 while the row is at 7, and says nothing of stock. `draftOf` takes
  // columns that begin with `cloud_` from the stored row, so 7 survives; the stock stays 97 and
  // the movement stays pending.
  const loaded = { cloud_revision: 3, notes: 'novo', name: 'Pão', price: 11 }
  expect(await save(loaded, id)).toMatchObject({ stockMode: 'preserve', retiredPendingStockMovements: 0 })
  expect(productById(id)).toMatchObject({
    stock: 97,
    notes: 'novo',
    price: 11,
    cloud_revision: 7,
    cloud_stock_force: 0,
  })
  // A typed 50 differs from the stored 97, which makes the save absolute: the one pending movement
  // is retired and `cloud_stock_force` becomes 1.
  expect(await save({ stock: 50 }, id)).toMatchObject({ stockMode: 'absolute', retiredPendingStockMovements: 1 })
  expect([productById(id)!.cloud_stock_force, pending()]).toEqual([1, 0])
})

test('variants keep what the form leaves out and give their product its figures', async () => {
  // The fourth entry has no name and is dropped, so three rows are stored. G has no price of its
  // own and sells below zero stock, which is allowed.
  const { id } = await save({
    name: 'Camisa',
    price: 99,
    variants: [
      { name: 'P', stock: 2, cost: 10, price: 60, sku: 'A', attributes: { size: 'P', color: 'Azul' } },
      { name: 'M', stock: 0, cost: 20, price: 50, sku: 'B' },
      { name: 'G', stock: -1, cost: 30 },
      { name: '', price: 1 },
    ],
  })
  // The sizes decide the product's figures, not the 99 that was typed: stock is 2 + 0 - 1 = 1, and
  // the price is 50, the lowest of 60, 50 and 99.
  expect(productById(id)).toMatchObject({ stock: 1, cost: 10, price: 50 })
  const [p, m, g] = variantsOf(id)
  // G falls back to the product's 99. Its place is counted from zero, hence 2 for the third.
  expect(g).toMatchObject({ price: 99, sort_order: 2 })

  // Without a `variants` field the stored ones are taken as the list, so none is lost.
  await save({ notes: 'x' }, id)
  expect(variantsOf(id)).toHaveLength(3)
  // Two change codes, one is gone, and a sale went on meanwhile.
  shop.db.prepare('UPDATE product_variants SET stock = 1 WHERE id = ?').run(p!.id)
  const kept = { stockMode: 'preserve' }
  // An undefined stock is removed before the merge, so P keeps the 1 that was written meanwhile.
  // No size differs from its stored row and the mode stays `preserve`.
  expect(await save({ variants: [p, m, g].map(row => ({ ...row, stock: undefined })) }, id)).toMatchObject(kept)
  // P and M exchange their SKUs while G is left out and therefore deleted. Stock and cloud key are
  // not sent and must come from the stored rows.
  await save(
    {
      variants: [
        { id: p!.id, name: 'P', sku: 'B' },
        { id: m!.id, name: 'M', sku: 'A' },
      ],
    },
    id,
  )
  expect(variantsOf(id)).toMatchObject([
    { id: p!.id, sku: 'B', stock: 1, cloud_sync_key: p!.cloud_sync_key },
    { id: m!.id, sku: 'A' },
  ])
  // An empty list differs from a missing one: it removes all variants.
  await save({ variants: [], price: 5 }, id)
  expect(variantsOf(id)).toEqual([])
})

test('a size that somebody added while the form was open stays; one that the form knew and left out goes', async () => {
  const { id } = await save({
    name: 'Blusa',
    variants: [
      { name: 'P', price: 50, stock: 3 },
      { name: 'M', price: 50 },
    ],
  })
  // Taken before G exists, so these ids stand for what an older form was opened with.
  const known = variantsOf(id).map(variant => variant.id)
  const [small] = known
  // Entries with nothing but an id are enough to keep P and M, as the rest is filled in from their
  // rows.
  await save({ variants: [...known.map(id => ({ id })), { name: 'G', price: 55, stock: 2 }] }, id)
  // M is in `variantIds` but not in the list, so it goes. G is in neither, so the save adds it
  // back to the list. P takes the price 60 and keeps its stock of 3.
  await shop.invoke('products:save', { id, data: { variants: [{ id: small, price: 60 }] }, variantIds: known })
  expect(variantsOf(id)).toMatchObject([
    { id: small, name: 'P', price: 60, stock: 3 },
    { name: 'G', price: 55, stock: 2 },
  ])
})

test('two sizes change their barcodes with each other', async () => {
  const { id } = await save({
    name: 'Blusa',
    price: 50,
    variants: [
      { name: 'P', barcode: '111' },
      { name: 'M', barcode: '222' },
    ],
  })
  const [p, m] = variantsOf(id)
  // Ids are matched before codes, so P stays P although it now carries the barcode that M still
  // has in the database.
  const swapped = [
    { id: p!.id, barcode: '222' },
    { id: m!.id, barcode: '111' },
  ]
  await save({ variants: swapped }, id)
  expect(variantsOf(id)).toMatchObject(swapped)
})

test('a combo is priced by its parts and has no variants; a box shares one stock', async () => {
  const rum = stockProduct({ name: 'Rum', cost: 8, stock: 3, unit: 'L', package_unit: 'L' })
  const combo = await save({
    name: 'Dose',
    price: 10,
    recipe_enabled: 1,
    recipe_items_json: [{ componentProductId: rum, quantity: 250, unit: 'ML' }],
    variants: [{ name: 'P' }],
  })
  // A dose uses 250 ML of a litre that costs 8, so it costs 0.25 × 8 = 2. Three litres give 3 /
  // 0.25 = 12 doses, and the margin is (10 - 2) / 2 = 400 %. The variant sent along is ignored
  // because the recipe is switched on.
  expect(combo.product).toMatchObject({ cost: 2, stock: 12, variants: [], margin_percent: 400 })

  const box = (variants: object[]) => ({
    name: 'Chá',
    price: 1,
    cost: 0.01,
    fraction_sale_enabled: 1,
    package_quantity: 5000,
    package_unit: 'ML',
    sale_package_unit: 'GL',
    stock: 1000,
    variants,
  })
  // Nothing in this variant says how much it takes from the shared stock, so the save is refused.
  await expect(save(box([{ name: 'Copo' }]))).rejects.toThrow('Informe quanto a variação “Copo” consome')
  // Here the name alone gives the content, 300 ml.
  const { id } = await save(box([{ name: 'Copo 300 ml', price: 9 }]))
  expect(productById(id)).toMatchObject({ stock: 1000, price: 1 })
  // 1000 / 300 rounds down to 3 portions, each costing 300 × 0.01 = 3. The product above keeps its
  // own 1000, as portions do not add up to its stock.
  expect(variantsOf(id)).toMatchObject([{ stock: 3, price: 9, cost: 3 }])
  expect(JSON.parse(variantsOf(id)[0]!.attributes_json)).toMatchObject({ fraction_quantity: 300, shared_stock: 1 })
})

test('a photo or barcode that is taken away is taken away in the cloud too', async () => {
  const id = stockProduct({ name: 'Pão', barcode: '789', image_path: '/a.png', cloud_image_url: 'https://x/a' })
  const other = stockProduct({ name: 'Leite', cloud_image_url: 'https://x/b' })
  const marker = `catalog_barcode_clear:${sharedCatalogKeyForProduct({ id })}` as const
  // Both fields are sent empty, which is a removal, unlike fields left out. The old barcode is
  // kept in a setting for the cloud.
  await save({ barcode: '', image_path: '' }, id)
  expect(productById(id)).toMatchObject({ barcode: null, cloud_image_remove_pending: 1, cloud_image_url: '' })
  expect(getSetting(marker)).toBe('789')
  // A new photo and a new barcode each cancel the removal noted before.
  await save({ barcode: '456', image_path: '/b.png' }, id)
  expect([productById(id)!.cloud_image_remove_pending, getSetting(marker)]).toEqual([0, ''])
  // Its photo has not arrived here yet.
  await save({ notes: 'x', image_path: '' }, other)
  // The local path was empty before and after, so this is no removal and the cloud address stays.
  expect(productById(other)).toMatchObject({ cloud_image_remove_pending: 0, cloud_image_url: 'https://x/b' })
})

test('what would lead the till astray is refused, and nothing is stored', async () => {
  const milk = stockProduct({ name: 'Leite', barcode: '789', sku: 'L1' })
  const shirt = stockProduct({ name: 'Camisa' })
  stockVariant({ product_id: shirt, name: 'Azul', barcode: '555' })
  await shop.invoke('categories:save', { data: { name: 'Bebidas' } })
  // The parent is given as a number, which relies on `Bebidas` having id 1 in the new shop.
  await shop.invoke('categories:save', { data: { name: 'Sucos', parent_id: 1 } })
  const size = (color: string, name: string) => ({ name, attributes: { size: 'M', color }, price: 1 })
  const everything = () => ['products', 'product_variants', 'categories', 'audit_logs'].map(rows)
  const rows = (table: string) => shop.db.prepare(`SELECT * FROM ${table}`).all()
  // Rows are compared whole, the audit log included, so a refused save may leave neither a record
  // nor a trace of a category it had begun to add.
  const before = everything()
  const cases: [Record<string, unknown>, string][] = [
    [{ name: ' ' }, 'Informe o nome do produto para salvar.'],
    [{ price: 0 }, 'Informe um preço de venda maior que zero para “Novo”.'],
    [{ price: 0, variants: [{ name: 'P' }] }, 'maior que zero para a variação “P”.'],
    [{ subcategory: 'Sucos' }, 'Escolha a categoria principal antes da subcategoria.'],
    [{ category: 'Frios', subcategory: 'Sucos' }, 'A subcategoria “Sucos” não pertence à categoria “Frios”.'],
    [{ name: 'LEITE' }, 'O nome “LEITE” já identifica o produto “Leite”.'],
    [{ sku: 'l1' }, 'O código L1 já pertence a “Leite”, nesta empresa.'],
    [{ barcode: '0555' }, 'já pertence a “Azul” (variação de “Camisa”)'],
    [{ variants: [size('Azul', 'A'), size('azul ', 'B')] }, 'Tamanho e cor repetidos: B.'],
    [{ variants: [{ name: 'A', barcode: '789' }] }, 'O código de barras 789 já pertence ao produto “Leite”.'],
    [{ category: 'Nova', ensure_category: true, variants: [{ name: 'A', sku: 'L1' }] }, 'já pertence a “Leite”'],
    [{ pos_surcharge_enabled: 1, pos_surcharge_percent: 0 }, 'Informe um acréscimo maior que zero'],
    [{ fraction_sale_enabled: 1, sale_package_unit: 'UN' }, 'use um nome de embalagem diferente'],
    [{ returnable_enabled: 1, return_product_id: 99 }, 'vasilhame não está mais ativo.'],
  ]
  // Each case is laid over a product that would otherwise be accepted, so its own fields cause the
  // refusal. The case with the category `Nova` fails only at its variants, after the category was
  // added, and thus needs the rollback.
  for (const [data, message] of cases) await expect(save({ name: 'Novo', price: 1, ...data })).rejects.toThrow(message)
  await expect(save({}, 99)).rejects.toThrow('Produto não encontrado para edição.')
  const deleted = (at: string) => shop.db.prepare('UPDATE products SET deleted_at = ? WHERE id = ?').run(at, shirt)
  // An edit of a deleted product is refused as if it did not exist. The mark is cleared again so
  // that the tables can match `before`.
  deleted('2026-07-30')
  await expect(save({ barcode: '777' }, shirt)).rejects.toThrow('Produto não encontrado para edição.')
  deleted('')
  // Category names are found whatever their capitals and outer spaces. This save succeeds, so its
  // product and log entry are removed before the comparison.
  expect(await save({ name: 'Suco', price: 1, category: ' bebidas', subcategory: 'SUCOS' })).toMatchObject({ ok: true })
  shop.db.exec(`DELETE FROM products WHERE name = 'Suco'; DELETE FROM audit_logs WHERE action = 'product.create'`)
  expect(everything()).toEqual(before)

  shop.login(julianaPin)
  await expect(save({ price: 2 }, milk)).rejects.toThrow(
    'Seu funcionário não tem permissão para alterar este cadastro.',
  )
})

test('a refusal names the field that puts it right, whatever its sentence speaks of', async () => {
  stockProduct({ name: 'Leite', barcode: '789' })
  // `asks` names the part of the form to correct. A barcode refused on a variant asks for
  // `variants`, while the same barcode on the product asks for `codes`.
  const cases: [Record<string, unknown>, string][] = [
    [{ name: 'Leite' }, 'name'],
    [{ barcode: '789' }, 'codes'],
    [{ subcategory: 'Sucos' }, 'category'],
    [{ returnable_enabled: 1, return_product_id: 99 }, 'stock'],
    [{ variants: [{ name: 'A', barcode: '789' }] }, 'variants'],
  ]
  for (const [data, asks] of cases)
    await expect(save({ name: 'Novo', price: 1, ...data })).rejects.toMatchObject({ asks })
})

test('a fashion shop numbers its sizes, and a refused product takes no number', async () => {
  setSetting('fashion_internal_codes_enabled', '1')
  setSetting('subscription_cache', '{"businessModule":"fashion"}')
  const shirt = { name: 'Camisa', price: 50, variants: [{ name: 'P' }, { name: 'G', active: 0 }, { name: 'M' }] }
  // The clash of the two barcodes is found while variants are stored, after numbers were handed
  // out in the same transaction. The rollback frees them, so the next product still starts at 100.
  await expect(save({ ...shirt, barcode: '1', variants: [{ name: 'P', barcode: '1' }] })).rejects.toThrow('principal')
  const { id, product } = await save(shirt)
  expect([product.sku, ...variantsOf(id).map(({ sku }) => sku)]).toEqual(['100', '101', '102', ''])
})

test('the stock of a component is corrected in whole packages and what is open', async () => {
  const rum = stockProduct({ name: 'Rum', unit: 'L', package_unit: 'L' })
  moved(rum)
  const set = (stock: unknown, stockInUse: unknown = 0) =>
    shop.invoke('products:component-stock-set', { id: rum, stock, stockInUse })
  // The 2500 in use hold two whole packages of 1000 and 500 more. The two come off the 3, leaving
  // 1 in stock and 500 open.
  await set('3', 2500)
  expect(productById(rum)).toMatchObject({ stock: 1, stock_in_use: 500, cloud_stock_force: 1 })
  // A corrected count is absolute, so the movement recorded above no longer waits.
  expect(pending()).toBe(0)
  await expect(set('x')).rejects.toThrow('Informe um saldo de estoque válido.')
})
