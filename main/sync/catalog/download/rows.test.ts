/*
 * Checks what a page of catalog rows does to a shop's database, first on a till and then on the
 * Host. Most tests apply rows built by catalogRow, often in several rounds with rising revisions,
 * and compare the stored products after each. The main themes are which product a row belongs to,
 * what local data it may replace, and how codes move between products and sizes. Two tests let
 * something happen while rows are still being stored: sales in one, a change of company in the
 * other.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import type { Shop } from '../../../../tests/shop'
import { productById, variantsOf } from '../../../catalog/product-rows'
import { setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { cash, openTill, stockProduct, stockVariant } from '../../../sale/sale-fixtures'
import { catalogRow, here, keyOf } from './catalog-fixtures'
import { sharedCatalogDeferredActiveCount } from './conflicts'
import { applySharedCatalogRows } from './rows'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ settings: { device_role: 'terminal' } })
})
afterEach(() => shop.close())

/**
 * The payment fits products that cost 10. The request id is made of product and quantity, so a
 * test has to vary one of them for each sale.
 */
const sell = (id: number, quantity: number) =>
  shop.invoke('sales:create', {
    requestId: `r${id}-${quantity}`,
    items: [{ id, quantity }],
    payments: [cash(10 * quantity)],
  })

describe('a till', () => {
  test('knows a product by what it is, never by its number', async () => {
    // Each local product sets a trap: one has the right barcode under another name, one the right
    // name under a foreign key, and two can't be told apart.
    const leftover = stockProduct({ name: 'Coca lata', barcode: '789' })
    const bound = stockProduct({ name: 'Arroz', sku: 'ARROZ', cloud_sync_key: keyOf('other'), cloud_revision: 3 })
    const twins = [stockProduct({ name: 'Feijão' }), stockProduct({ name: 'Feijão' })]
    // The numbers in the first two rows point to the wrong products here on purpose.
    await applySharedCatalogRows([
      catalogRow('Coca', 1, { id: bound, barcode: '789' }),
      catalogRow('Arroz', 2, { localId: twins[0], sku: 'A2' }),
      catalogRow('Feijão', 3),
    ])
    // The barcode found this one, although the row's id pointed to the product named Arroz.
    expect(productById(leftover)).toMatchObject({ name: 'Coca', cloud_sync_key: keyOf('Coca'), cloud_revision: 1 })
    expect(productById(bound)!.cloud_sync_key).toBe(keyOf('other'))
    // With two equal candidates neither is taken, and the row makes a third Feijão.
    expect(twins.map(id => productById(id)!.cloud_sync_key)).toEqual(['', ''])
    // Four were here and two are new, Arroz and Feijão; Coca took over an existing one.
    expect(here('name').map(({ name }) => name)).toEqual(['Arroz', 'Arroz', 'Coca', 'Feijão', 'Feijão', 'Feijão'])
  })

  test('takes over what the Host changed, but what nobody said or nobody can read', async () => {
    await applySharedCatalogRows([catalogRow('Arroz', 5, { barcode: '1', notes: 'bom' })])
    const [{ id }] = here('id') as [{ id: number }]
    // Price, cost and stock can't be read as numbers and keep their values. The empty barcode can
    // be read and removes the old one, while notes, which the row doesn't mention, stay.
    const next = catalogRow('Arroz', 6, { price: 'grátis', cost: null, stock: {}, sku: 'A', barcode: '' })
    expect(await applySharedCatalogRows([next])).toMatchObject({ applied: 1 })
    expect(productById(id)).toMatchObject({ price: 10, cost: 4, stock: 100, sku: 'A', barcode: null, notes: 'bom' })
    // Neither the same row again nor an older revision changes anything.
    expect(await applySharedCatalogRows([next, catalogRow('Arroz', 4, { price: 1 })])).toMatchObject({ applied: 0 })

    // The product is newer but its stock isn't, so the price is taken and the 50 is not.
    await applySharedCatalogRows([catalogRow('Arroz', 7, { price: 11, stock: 50 }, { stockRevision: 6 })])
    expect(productById(id)).toMatchObject({ price: 11, stock: 100 })
    await applySharedCatalogRows([catalogRow('Arroz', 8, {}, { deleted: true })])
    // The deleted product stays as a row, but without its codes, so that others can have them.
    expect(productById(id)).toMatchObject({
      active: 0,
      barcode: null,
      sku: '',
      deleted_at: expect.stringContaining('2026'),
    })
  })

  test('numbers a container by its key, whichever comes first; what has a number and no key yet keeps it', async () => {
    const bottle = (container: string, returnable_enabled = 1) => ({
      returnable_enabled,
      return_product_catalog_key: container && keyOf(container),
    })
    // These two containers are never given a catalog key. Guaraná has only a number and the key
    // that Água names belongs to nobody here, so both links have to survive every step below.
    const old = stockProduct({ name: 'Garrafa antiga' })
    stockProduct({ name: 'Guaraná', ...bottle(''), return_product_id: old })
    const made = stockProduct({ name: 'Garrafão' })
    stockProduct({ name: 'Água', ...bottle('Garrafão'), return_product_id: made })
    const containers = () =>
      here('name', '(SELECT c.name FROM products c WHERE c.id = products.return_product_id) AS container').flatMap(
        ({ name, container }) => (container ? [[name, container]] : []),
      )
    const others = [
      ['Guaraná', 'Garrafa antiga'],
      ['Água', 'Garrafão'],
    ]
    // Cerveja names a container that isn't here yet, so it has none for now.
    await applySharedCatalogRows([catalogRow('Cerveja', 1, bottle('600 ml')), catalogRow('1 litro', 2)])
    expect(containers()).toEqual(others)
    await applySharedCatalogRows([catalogRow('600 ml', 3)])
    // Only the container arrived in this page; the link of Cerveja was completed without a row of
    // its own.
    expect(containers()).toEqual([['Cerveja', '600 ml'], ...others])
    await applySharedCatalogRows([catalogRow('Cerveja', 4, bottle('1 litro'))])
    expect(containers()).toEqual([['Cerveja', '1 litro'], ...others])
    // The Host has named one that is still to come: the former one is charged no longer.
    await applySharedCatalogRows([catalogRow('Cerveja', 5, bottle('2 litros'))])
    expect(containers()).toEqual(others)
    // On the Host a container may have been chosen before anybody else could know it.
    setSetting('device_role', 'host')
    // Cerveja still has the key of the missing 2 litros, but on the Host a number set by hand
    // stays.
    shop.db.exec(`UPDATE products SET return_product_id = ${made} WHERE name = 'Cerveja'`)
    await applySharedCatalogRows([catalogRow('Arroz', 6)])
    expect(containers()).toEqual([['Cerveja', 'Garrafão'], ...others])
    // A Host that took over long ago has no numbers, and nothing new arrives there.
    shop.db.exec(`UPDATE products SET return_product_id = NULL, return_product_catalog_key = '${keyOf('1 litro')}'
      WHERE name = 'Cerveja'`)
    // Even a call without rows resolves the key into a number.
    await applySharedCatalogRows([])
    expect(containers()).toEqual([['Cerveja', '1 litro'], ...others])
  })

  test('sells while thousands of products arrive, and no sale is lost from the stock', async () => {
    const names = Array.from({ length: 400 }, (_, at) => `Produto ${at}`)
    await applySharedCatalogRows(names.map((name, at) => catalogRow(name, at + 1)))
    const ids = here('id').map(({ id }) => Number(id))
    // The second round is newer and lowers each stock from 100 to 50 while the sales below run.
    const arriving = applySharedCatalogRows(names.map((name, at) => catalogRow(name, at + 1000, { stock: 50 })))
    let [sold, done] = [0, false]
    arriving.finally(() => {
      done = true
    })
    // 37 and 400 have no common divisor, so the 20 picks are 20 different products and each is
    // sold once.
    while (!done && sold < 20) await sell(ids[(sold++ * 37) % ids.length]!, 2)
    await arriving
    // Makes sure that sales really got in between; otherwise the counts below would prove little.
    expect(sold).toBeGreaterThan(3)
    const stocks = here('stock').map(({ stock }) => stock)
    // Both orders have to end at 48: a sale before the new stock arrives is taken off the 50
    // again, and a later one simply reduces it.
    expect(stocks.filter(stock => stock === 48)).toHaveLength(sold)
    expect(stocks.filter(stock => stock === 50)).toHaveLength(names.length - sold)
  })

  // One definition for each way a value can give way: a required number, a required text, and an
  // optional column that may be NULL.
  test.each(['INTEGER NOT NULL DEFAULT 0', "TEXT NOT NULL DEFAULT ''", 'INTEGER'])(
    'whose file has an old column that allows each value once (%s) gets every product',
    async definition => {
      // With a required column every new product brings the same default, so the second one is
      // already refused until the first has given way.
      shop.db.exec(`ALTER TABLE products ADD COLUMN old_number ${definition};
        CREATE UNIQUE INDEX old_numbers ON products (old_number)`)
      const names = ['Arroz', 'Café', 'Feijão']
      await applySharedCatalogRows(names.map((name, at) => catalogRow(name, at + 1)))
      expect(here('name')).toEqual(names.map(name => ({ name })))
    },
  )

  test('follows the Host in sizes: a code may move, a name may not be guessed', async () => {
    // Each size has a key made of its name, so it can be told apart even while its barcode
    // changes.
    const size = (name: string, barcode: string, stock = 5) => ({
      name,
      barcode,
      stock,
      catalogKey: keyOf(`size ${name}`),
    })
    // From revision 2 on the shirt itself has barcode 30, which belonged to size G before.
    const shirt = (revision: number, ...variants: object[]) =>
      applySharedCatalogRows([catalogRow('Camisa', revision, { barcode: revision > 1 ? '30' : '', variants })])
    await shirt(1, size('P', '10'), size('M', '20'), size('G', '30'))
    const [{ id }] = here('id') as [{ id: number }]
    const before = new Map(variantsOf(id).map(variant => [variant.name, variant.id]))
    // P and M exchange 10 and 20, and G disappears and leaves its 30 to the shirt. All of this has
    // to work in one step.
    expect(await shirt(2, size('P', '20', 4), size('M', '10'))).toMatchObject({ applied: 1, conflicts: 0 })
    expect(variantsOf(id).map(({ name, barcode, stock }) => [name, barcode, stock])).toEqual([
      ['P', '20', 4],
      ['M', '10', 5],
    ])
    // The sizes kept their rows; they were not deleted and made again.
    expect(variantsOf(id).map(variant => variant.id)).toEqual([before.get('P'), before.get('M')])
    // P asks for 30 while the same row still gives it to the shirt itself, so the product is
    // refused as a whole.
    expect(await shirt(3, size('P', '30'), size('M', ''))).toMatchObject({ conflicts: 1 })
    // Once the row no longer claims 30 for the shirt, P can have it, and the empty barcode of M is
    // stored as NULL.
    await applySharedCatalogRows([catalogRow('Camisa', 4, { variants: [size('P', '30'), size('M', '')] })])
    expect(variantsOf(id).map(({ barcode }) => barcode)).toEqual(['30', null])

    const unclear = stockProduct({ name: 'Meia' })
    for (const sku of ['1', '2']) stockVariant({ product_id: unclear, name: 'Única', sku: `meia ${sku}` })
    // The received Única has neither key nor SKU and fits both stored ones. Neither is changed or
    // deleted, and only Par is added.
    await applySharedCatalogRows([catalogRow('Meia', 9, { variants: [{ name: 'Única', stock: 1 }, { name: 'Par' }] })])
    expect(variantsOf(unclear).map(({ name }) => name)).toEqual(['Única', 'Única', 'Par'])
  })
})

describe('one code for two products', () => {
  const twice = [
    catalogRow('Arroz', 1, { barcode: '789' }),
    catalogRow('Feijão', 2, { barcode: '789' }),
    catalogRow('Café', 3),
  ]
  const notices = async () =>
    (await shop.invoke('notifications:important')).rows.filter(({ id }) => String(id).startsWith('catalog-pending-'))

  test('that product alone waits, and a notice leads to it', async () => {
    // Feijão comes second and waits for 789, but Café after it in the same page is stored all the
    // same.
    const { conflicts, warning } = await applySharedCatalogRows(twice)
    expect(conflicts).toBe(1)
    expect(warning).toMatch(/^1 produto\(s\) aguardam correção de código duplicado\..*“Feijão”.*“Arroz”/)
    expect(here('name')).toEqual([{ name: 'Arroz' }, { name: 'Café' }])
    expect(sharedCatalogDeferredActiveCount()).toBe(1)
    // The notice opens Arroz, which holds the code, since the waiting product has no row here yet.
    const [rice] = here('id')
    expect(await notices()).toMatchObject([
      { route: `/produtos?edit=${rice!.id}`, message: expect.stringContaining('789') },
    ])

    // Its stock moves on meanwhile; the page that comes again doesn't hurry it.
    await applySharedCatalogRows([catalogRow('Feijão', 2, { barcode: '789', stock: 7 }, { stockRevision: 4 })])
    // The row has the same revision and only a newer stock, so the waiting time isn't restarted or
    // skipped. The exact comparison relies on the shop's clock standing still.
    expect(shop.db.prepare('SELECT retry_after FROM catalog_sync_conflicts').pluck().get()).toBe(Date.now() + 30_000)
  })

  // A waiting product is tried again after 30 seconds, hence the 31. A correction of its own or a
  // deletion works at once, and a clock set back by an hour must not make it wait that hour.
  test.each([
    { name: 'itself corrected', rows: [catalogRow('Feijão', 5, { barcode: '790' })], after: 0 },
    { name: 'the other one corrected', rows: [catalogRow('Arroz', 5, { barcode: '790' })], after: 31_000 },
    { name: 'the clock set back', rows: [catalogRow('Arroz', 5, { barcode: '790' })], after: -3_600_000 },
    { name: 'the other one deleted', rows: [catalogRow('Arroz', 5, {}, { deleted: true })], after: 0 },
  ])('$name, it arrives by itself', async ({ rows, after }) => {
    await applySharedCatalogRows(twice)
    await applySharedCatalogRows(rows)
    shop.clock.advance(after)
    // The empty call is what gives a waiting product its turn when nothing new arrives.
    expect(await applySharedCatalogRows([])).toMatchObject({ conflicts: 0, warning: '' })
    expect(here('name')).toContainEqual({ name: 'Feijão' })
    expect(await notices()).toEqual([])
  })

  test('two that exchanged their codes are stored together, in whatever order they come', async () => {
    const codes = (revision: number, [a, b, c]: string[]) => [
      catalogRow('A', revision, { barcode: a, sku: a }),
      catalogRow('B', revision + 1, { barcode: b, sku: b }),
      catalogRow('C', revision + 2, { barcode: c, sku: c }),
    ]
    await applySharedCatalogRows(codes(1, ['100', '200', '300']))
    // A wants the code of B, B that of C and C that of A, so no order works if they are stored one
    // at a time.
    expect(await applySharedCatalogRows(codes(5, ['200', '300', '100']))).toMatchObject({ conflicts: 0, applied: 3 })
    expect(here('name', 'barcode', 'sku')).toEqual([
      { name: 'A', barcode: '200', sku: '200' },
      { name: 'B', barcode: '300', sku: '300' },
      { name: 'C', barcode: '100', sku: '100' },
    ])
    // A stays as it was when the third one cannot follow.
    stockProduct({ name: 'D', barcode: '400' })
    // D isn't part of the page and keeps 400. So B can't move, A can't get 300 from B, and C can't
    // get 200 from A: all three wait, and no code changes.
    expect(await applySharedCatalogRows(codes(9, ['300', '400', '200']))).toMatchObject({ conflicts: 3 })
    expect(here('barcode')).toEqual(['200', '300', '100', '400'].map(barcode => ({ barcode })))
  })
})

test('a product that gives its codes to two others keeps its new ones', async () => {
  // The parameter first is the barcode of C, and its size gets the same with a 1 behind it: 30 and
  // 301, later 40 and 401.
  const codes = (revision: number, first: string, a: string[], b: string[]) =>
    applySharedCatalogRows(
      [['A', ...a] as const, ['B', ...b] as const, ['C', first, `${first}1`] as const].map(
        ([name, barcode, size], at) =>
          catalogRow(name!, revision + at, { barcode, variants: size ? [{ name: 'P', barcode: size }] : [] }),
      ),
    )
  await codes(1, '30', ['10'], ['20'])
  // C gives 30 to a size of A and 301 to B, while A also takes 20 from B. C must end up with 40
  // and 401 and not lose them when its old codes are taken away.
  expect(await codes(5, '40', ['20', '30'], ['301'])).toMatchObject({ applied: 3, conflicts: 0 })
  expect(here('barcode')).toEqual([{ barcode: '20' }, { barcode: '301' }, { barcode: '40' }])
  expect(shop.db.prepare('SELECT barcode FROM product_variants ORDER BY barcode').pluck().all()).toEqual(['30', '401'])
})

describe('the Host', () => {
  // Runs after the outer hook, so the shop opens as a terminal and becomes the Host before each
  // test.
  beforeEach(() => setSetting('device_role', 'host'))

  test('keeps what was changed there and not sent yet, and takes the stock that the tills moved', async () => {
    await applySharedCatalogRows([catalogRow('Arroz', 1), catalogRow('Feijão', 2), catalogRow('Café', 3)])
    // The rows are sorted by id so that each of the three changes below goes to a known product.
    const [cafe, rice, beans] = (here('id', 'name') as { id: number }[]).sort((a, b) => a.id - b.id).map(({ id }) => id)
    // Three kinds of unsent changes: a price, a stock that is to be forced on the cloud, and a
    // deletion.
    shop.db.prepare('UPDATE products SET price = 12 WHERE id = ?').run(cafe)
    shop.db.prepare('UPDATE products SET stock = 80, cloud_stock_force = 1 WHERE id = ?').run(rice)
    shop.db.prepare("UPDATE products SET active = 0, deleted_at = 'x' WHERE id = ?").run(beans)
    const sold = (name: string, at: number) => catalogRow(name, at, { stock: 97 }, { stockRevision: 10 })
    // The product revisions are the ones already here and only the stock is newer. All three keep
    // their local data, and just the first takes the 97.
    expect(await applySharedCatalogRows([sold('Arroz', 1), sold('Feijão', 2), sold('Café', 3)])).toMatchObject({
      preserved: 3,
      stockOnlyApplied: 1,
    })
    // The empty hash shows that the new price still counts as unsent after the stock was taken.
    expect(productById(cafe!)).toMatchObject({ price: 12, stock: 97, cloud_stock_revision: 10, cloud_payload_hash: '' })
    expect(productById(rice!)).toMatchObject({ stock: 80, cloud_stock_force: 1 })
    expect(productById(beans!)).toMatchObject({ active: 0, deleted_at: 'x', stock: 100 })
  })
})

test('another company’s database gets nothing of a page that is under way', async () => {
  // With 300 rows the work is spread over several turns, so the change of company falls in the
  // middle. What was stored before it may stay, but the rest must not follow.
  const arriving = applySharedCatalogRows(Array.from({ length: 300 }, (_, at) => catalogRow(`Produto ${at}`, at + 1)))
  await new Promise(setImmediate)
  state.tenantRuntimeEpoch++
  await expect(arriving).rejects.toMatchObject({ code: 'TENANT_TRANSITION' })
  expect(here('id').length).toBeLessThan(300)
})
