/*
 * Runs deliveries through the shop's channels, from preview to receipt, and reads the tables
 * afterwards to see what was really written. The tests cover a normal delivery with its repeat, a
 * stock that changed after the preview, refusals in a large delivery, and who may receive goods on
 * which computer. Each test starts with a fresh shop, and the preview's entries are passed on
 * because they carry the stock that was seen.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { productById } from '../../catalog/product-rows'
import { setSetting } from '../../frame/settings'
import { putIntoKit, stockProduct, stockVariant } from '../../sale/sale-fixtures'

let shop: Shop
let coffee: number
let shirt: number
let small: number
beforeEach(async () => {
  // The hour is 01:30 UTC on 2 March, still 1 March in the shop's local time, which is why the
  // purchase date below is 2026-03-01. The clock stands still, so lot codes built from Date.now()
  // can be compared exactly.
  shop = await openShop({ login: ritaPin, at: '2026-03-02T01:30:00.000Z' })
  coffee = stockProduct({ name: 'Café', stock: 10, cost: 4 })
  // The product's 5 are the sum of its sizes, 2 of P and 3 of M, and a delivery to P must raise
  // both numbers.
  shirt = stockProduct({ name: 'Camisa', stock: 5, price: 50, cost: 20 })
  small = stockVariant({ product_id: shirt, name: 'P', stock: 2, price: 50, cost: 20 })
  stockVariant({ product_id: shirt, name: 'M', stock: 3, price: 50, cost: 20 })
})
afterEach(() => shop.close())

const all = (sql: string) => shop.db.prepare(sql).raw().all()
/**
 * Ordered by id, so coffee comes first and the shirt second.
 */
const stocks = () => all('SELECT stock FROM products ORDER BY id').flat()
/**
 * Built anew on each call. The space after the supplier's name must be gone when it is stored, and
 * the unit cost of 0 must leave the shirt's cost at 20. The second line has no lot code, so one is
 * made for it.
 */
const delivery = () => [
  { productId: coffee, quantity: 24, unitCost: 4.1234, supplierName: 'Atacado São Jorge ', lotCode: 'NF1' },
  { productId: shirt, variantId: small, quantity: 5, unitCost: 0, expirationDate: '2027-01-31' },
]

test('a delivery is checked, received once, and known again however often it is confirmed', async () => {
  const preview = await shop.invoke('stock:bulk-preview', { entries: delivery() })
  expect(preview.rows).toMatchObject([
    { name: 'Café', variantName: '', unit: 'UN', currentStock: 10, newStock: 34, productNewStock: 34 },
    { name: 'Camisa', variantName: 'P', currentStock: 2, newStock: 7, productCurrentStock: 5, productNewStock: 10 },
  ])
  // The preview works out 34 and 10 but writes nothing.
  expect(stocks()).toEqual([10, 5])

  const entry = { entries: preview.entries, requestId: 'delivery-0001' }
  const receipt = await shop.invoke('stock:bulk-add', entry)
  expect(receipt).toMatchObject({
    count: 2,
    deduplicated: false,
    results: [
      { productName: 'Café', previousStock: 10, newStock: 34, cost: 4.1234, purchase_date: '2026-03-01' },
      { productName: 'Camisa • P', previousStock: 2, newStock: 7, cost: 20, lot_code: `L${Date.now()}` },
    ],
  })
  // Only the flag differs in the second answer, and the stocks stay at 34 and 10 where a second
  // entry would have made them 58 and 15.
  expect(await shop.invoke('stock:bulk-add', entry)).toEqual({ ...receipt, deduplicated: true })
  expect(stocks()).toEqual([34, 10])
  expect(all('SELECT name, note FROM suppliers')).toEqual([['Atacado São Jorge', 'Criado na entrada de estoque']])
  // The cost and supplier of the delivery reach the product, but the expiry date stays with the
  // lot.
  expect(all('SELECT cost, supplier_id, expiration_date, cloud_stock_force FROM products ORDER BY id')).toEqual([
    [4.1234, 1, '', 0],
    [20, null, '', 0],
  ])
  expect(all('SELECT variant_id, quantity, available_quantity, expiration_date FROM product_batches')).toEqual([
    [null, 24, 24, ''],
    [small, 5, 5, '2027-01-31'],
  ])
  // Adjustments and lots are joined by product and creation time, which also shows that both carry
  // the same stamp.
  expect(
    all(`SELECT a.variant_id, a.quantity, a.previous_stock, a.new_stock, a.reason, a.sync_eligible, a.synced_at
      FROM stock_adjustments a JOIN product_batches b ON b.product_id = a.product_id AND b.created_at = a.created_at`),
  ).toEqual([
    [null, 24, 10, 34, 'Entrada lote NF1', 1, null],
    [small, 5, 2, 7, `Entrada lote L${Date.now()} • P`, 1, null],
  ])

  // The request id is known but the quantity is 25 and not 24, so this is refused and not answered
  // with the old receipt.
  const more = { ...entry, entries: [{ ...preview.entries[0]!, quantity: 25 }] }
  await expect(shop.invoke('stock:bulk-add', more)).rejects.toThrow('Esta entrada já foi enviada com outros dados.')
})

test('what a till sold meanwhile is named, and nothing of the delivery is entered', async () => {
  const { entries } = await shop.invoke('stock:bulk-preview', { entries: delivery() })
  // One P shirt is sold after the preview: the size goes from 2 to 1 and the product from 5 to 4.
  shop.db.exec(
    `UPDATE product_variants SET stock = 1 WHERE id = ${small}; UPDATE products SET stock = 4 WHERE id = ${shirt}`,
  )
  const entry = { entries, requestId: 'delivery-0002' }
  await expect(shop.invoke('stock:bulk-add', entry)).rejects.toThrow(
    'Camisa: o estoque mudou durante a conferência. Volte e confira as quantidades atuais. Nenhum item foi registrado.',
  )
  // The coffee line comes first and was still correct, so its stock of 10 and the missing supplier
  // show that it was rolled back.
  expect([stocks(), all('SELECT * FROM suppliers'), all('SELECT * FROM product_batches')]).toEqual([[10, 4], [], []])

  // A new preview of the same entries takes up the current stock, after which the shirt ends at 4
  // + 5 = 9. The refused attempt did not use up the request id.
  const again = await shop.invoke('stock:bulk-preview', { entries })
  await shop.invoke('stock:bulk-add', { ...entry, entries: again.entries })
  expect(stocks()).toEqual([34, 9])
})

test('one wrong line among hundreds stops all of them, in a sentence', async () => {
  const product = (_: unknown, index: number) => stockProduct({ name: `Produto ${index}`, stock: 0 })
  // One transaction around the 500 inserts spares a commit for each.
  const many = shop.db
    .transaction(() => Array.from({ length: 500 }, product))()
    .map(productId => ({ productId, quantity: 1 }))
  const kit = stockProduct({ name: 'Kit café da manhã', stock: 0 })
  putIntoKit(kit, coffee)
  // Each refusal is matched as a part of the message. The text '1e9' is read as a number,
  // 1,000,000,000, which is just over the limit.
  const refused: [wrong: object, refusal: string][] = [
    [{ quantity: 1, productId: kit }, 'Kit café da manhã: o estoque é controlado pelos componentes'],
    [{ quantity: '-2' }, 'Confira as quantidades e os custos: nenhum item desta entrada foi registrado.'],
    [{ quantity: 0.0000004 }, 'Confira as quantidades e os custos'],
    [{ quantity: 1, unitCost: 'x' }, 'Confira as quantidades e os custos'],
    [{ quantity: '1e9' }, 'Confira os valores: nenhum preço, custo, total ou estoque pode passar de 999.999.999,99.'],
    [{ quantity: 1, lotCode: 'L'.repeat(1e6) }, 'podem ter até 500 caracteres'],
    [{ quantity: 1, expirationDate: '0055-07-08' }, 'Confira as datas: o ano deve ficar entre 2000 e 2100.'],
    [{ quantity: 1, variantId: -1 }, 'Variação inválida. Atualize a seleção.'],
    [{ quantity: 1, variantId: 99 }, 'Variação desativada ou inválida. Atualize a seleção.'],
    [{ quantity: 1, productId: 99_999 }, 'Produto removido ou desativado. Atualize a seleção.'],
    [{ quantity: 1, productId: many[499]!.productId }, 'O mesmo produto ou variação aparece duas vezes'],
    [{ quantity: 1, supplierId: 99 }, 'Fornecedor não encontrado. Atualize a seleção.'],
    [{ quantity: 1, expectedStock: 'dez' }, 'Saldo conferido inválido. Atualize a conferência.'],
  ]
  const requestId = 'delivery-0003'
  for (const [wrong, refusal] of refused) {
    // The wrong line stands last, behind 500 good ones. Its fields are spread after the coffee id,
    // so a case can replace the product, as the one that repeats the last product does.
    const entries = [...many, { productId: coffee, ...wrong }]
    await expect(shop.invoke('stock:bulk-add', { entries, requestId })).rejects.toThrow(refusal)
  }
  await expect(shop.invoke('stock:bulk-add', { entries: [], requestId })).rejects.toThrow('Selecione ao menos um')
  await expect(shop.invoke('stock:bulk-add', { entries: many, requestId: 'a b' })).rejects.toThrow('Identificador')
  // No lot exists, and the total is still the 10 coffees and 5 shirts from the start.
  expect(all('SELECT (SELECT count(*) FROM product_batches), (SELECT total(stock) FROM products)')).toEqual([[0, 15]])

  // The same request id works after all those refusals, so a refused delivery does not claim it.
  expect(await shop.invoke('stock:bulk-add', { entries: many, requestId })).toMatchObject({ count: 500 })
  expect(productById(many[499]!.productId)!.stock).toBe(1)
})

test('goods are received by who may, at the computer that keeps the stock', async () => {
  const entry = { entries: delivery() }
  shop.login(julianaPin)
  // The two refusals differ: entering a delivery asks for a permission of the employee, while
  // receiving a single lot is kept for the owner or an administrator.
  await expect(shop.invoke('stock:bulk-add', entry)).rejects.toThrow('Seu funcionário não tem permissão')
  await expect(shop.invoke('product:batches:receive', delivery()[0]!)).rejects.toThrow(
    'Somente o proprietário ou um administrador pode alterar a entrada de lotes.',
  )
  shop.login(ritaPin)
  // Rita may receive goods, so what is refused now is the computer: a terminal does not keep the
  // stock.
  setSetting('device_role', 'terminal')
  await expect(shop.invoke('stock:bulk-add', entry)).rejects.toThrow('A entrada manual de estoque são gerenciados')
})
