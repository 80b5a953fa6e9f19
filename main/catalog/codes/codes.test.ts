import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { PdvDatabase } from '../../database/connection'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { productById } from '../product-rows'
import { prepareAutomaticCode } from './automatic'
import { codeConflicts } from './duplicates'
import { assertUnique, assertVariants, findOwner, resolveExact } from './identity'
import { codeRepairNotices, makeCodesFit } from './repair'
import { applyBarcodeRecovery } from './restore'
import { repairShiftedScaleCodes } from './scale-codes'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, settings: { tenant_id: 'loja' } })
})
afterEach(() => shop.close())

const guards = () =>
  shop.db.prepare<[], string>(
    "SELECT name FROM sqlite_master WHERE name GLOB '*_r406' OR name GLOB 'catalog_identity_*'",
  )

/** As versions without guards left it. */
function withoutGuards(write: () => void): void {
  const sql = shop.db.prepare<[string], string>('SELECT sql FROM sqlite_master WHERE name = ?').pluck()
  const stored = guards()
    .pluck()
    .all()
    .map(name => ({ name, text: sql.get(name)! }))
  for (const { name } of stored) shop.db.exec(`DROP TRIGGER ${name}`)
  write()
  for (const { text } of stored) shop.db.exec(text)
}

test('every code opens its one product, in any spelling', () => {
  const shirt = stockProduct({ name: 'Camisa', sku: '00123', barcode: '07891000' })
  const blue = stockVariant({ product_id: shirt, name: 'Azul', sku: 'az-1', barcode: '555' })
  const rum = stockProduct({
    name: 'Rum',
    fraction_sale_enabled: 1,
    sale_unit_barcode: '111',
    sale_package_barcode: '222',
    fraction_options_json: '[{"barcode":"333","code":"D5"},"quebrado"]',
  })
  const ham = stockProduct({ name: 'Presunto', product_type: 'weight', scale_code: '040' })
  const found = (code: unknown) => {
    const match = resolveExact(code)
    return match && [match.product.id, match.variant?.id]
  }
  for (const code of ['123', '0123', ' 07891000', '7891000']) expect(found(code)).toEqual([shirt, undefined])
  for (const code of ['AZ-1', '0555']) expect(found(code)).toEqual([shirt, blue])
  for (const code of ['111', '222', '333', 'd5', rum, `00${rum}`]) expect(found(code)).toEqual([rum, undefined])
  expect(found('40')).toEqual([ham, undefined])
  expect(['', '999', shirt].map(found)).toEqual([null, null, null])
  shop.db.exec(`UPDATE product_variants SET active = 0; UPDATE products SET active = 0 WHERE id = ${ham}`)
  expect([found('555'), found('40')]).toEqual([null, null])
  expect(findOwner('555')).toMatchObject({ id: shirt, name: 'Camisa • variação Azul', kind: 'variant' })
  expect(findOwner('555', shirt)).toBeNull()
})

test('no two products or variants share a code, whoever writes', () => {
  const bread = stockProduct({ name: 'Pão', sku: '789' })
  const milk = stockProduct({ name: 'Leite', barcode: '0456' })
  const kit = stockProduct({ name: 'Kit', sku: 'K' })
  stockVariant({ product_id: kit, name: 'P', sku: 'KP' })
  const repeated = 'Código repetido entre produtos ou variações.'
  const refused: [string, () => void, string][] = [
    ['with zeros', () => stockProduct({ name: 'B', sku: '0789' }), 'Código interno / SKU repetido.'],
    ['across fields', () => stockProduct({ name: 'B', sku: '456' }), repeated],
    ['as a number of its own', () => stockProduct({ name: 'B', barcode: `0${milk}` }), repeated],
    ['of its own product', () => stockVariant({ product_id: kit, name: 'M', barcode: 'k' }), repeated],
    ['of another variant', () => stockProduct({ name: 'B', sku: 'kp' }), repeated],
    [
      'of a portion',
      () => stockProduct({ name: 'B', fraction_sale_enabled: 1, fraction_options_json: '[{"code":"789"}]' }),
      repeated,
    ],
    ['by an update', () => shop.db.prepare("UPDATE products SET sku = 'KP' WHERE id = ?").run(bread), repeated],
  ]
  for (const [how, write, message] of refused) expect(write, how).toThrow(message)
  expect(() => assertUnique({ name: 'B', sku: '0789' })).toThrow('O código 789 já pertence a “Pão”, nesta empresa.')
  expect(() => assertUnique({ name: 'B', sku: 'kp' })).toThrow('já pertence a “P” (variação de “Kit”), nesta empresa.')
  const size = { name: 'G', sku: 'k' }
  expect(() => assertVariants(productById(kit)!, kit, [size])).toThrow('Código repetido K entre “Kit” e “G”.')

  // A deleted product gives its codes up, and gets them back only while they are free.
  shop.db.exec(`UPDATE products SET deleted_at = 'x' WHERE id = ${bread}`)
  stockProduct({ name: 'Bolo', sku: '789' })
  expect(() => shop.db.exec(`UPDATE products SET deleted_at = '' WHERE id = ${bread}`)).toThrow('repetido')
})

test('codes that were double before are told, never guessed, and do not stop a sale', () => {
  withoutGuards(() => {
    stockProduct({ name: 'Item 1', sku: '88' })
    stockProduct({ name: 'Item 2', sku: '088' })
  })
  expect(() => resolveExact('88')).toThrow('Código 88 repetido: Item 1, Item 2. Corrija os códigos em Produtos')
  shop.db.exec('UPDATE products SET stock = stock - 1, price = 3')
  const { count, byProduct } = codeConflicts()
  expect(count).toBe(2)
  expect(byProduct.get(2)).toMatchObject([{ field: 'sku', code: '88', products: [{ id: 1 }] }])
  shop.db.exec('UPDATE products SET active = 0 WHERE id = 2')
  expect(() => shop.db.exec('UPDATE products SET active = 1 WHERE id = 2')).toThrow('Código interno / SKU repetido.')
})

test('a new product whose number is taken gets the next free one, and short codes are given once', async () => {
  const id = stockProduct({ name: 'Pão', sku: '3', barcode: '4' })
  stockProduct({ name: 'Leite', sku: 'L' })
  expect(id).toBe(1)
  expect(prepareAutomaticCode({ name: 'Novo' }, [{ sku: '05' }])).toMatchObject({ sku: '6' })
  expect(prepareAutomaticCode({ name: 'Novo', sku: 'X' })).toMatchObject({ sku: 'X' })

  stockProduct({ name: 'Cem', sku: '100' })
  const next = (request = {}) => shop.invoke('products:generate-internal-code', request)
  expect(await next({ currentCode: '0101' })).toMatchObject({ code: '102', pattern: 'short3' })
  expect([(await next()).code, (await next({ pattern: 'padded4' })).code]).toEqual(['101', '1000'])
  shop.db.exec(`WITH RECURSIVE n(i) AS (SELECT 103 UNION ALL SELECT i + 1 FROM n WHERE i < 999)
    INSERT INTO product_code_reservations424 SELECT i, '' FROM n`)
  await expect(next()).rejects.toThrow('Os códigos de 3 números acabaram.')
})

test('a record from another computer finds room, but never takes a barcode', () => {
  const known = stockProduct({ name: 'Pão', barcode: '789' })
  const incoming: Record<string, unknown> = { name: 'Leite', sku: String(known), barcode: '456' }
  expect(makeCodesFit(incoming, { key: 'a'.repeat(64) })).toBe(false)
  expect(productById(known)!.sku).toMatch(/^AUTO-[0-9A-F]{12}$/)

  stockProduct({ name: 'Café', sku: 'C1' })
  const first = { name: 'Chá', sku: 'c1' }
  const again = { name: 'Chá', sku: 'c1' }
  expect(makeCodesFit(first, { key: 'b' })).toBe(true)
  expect(makeCodesFit(again, { key: 'b' })).toBe(true)
  expect(again.sku).toBe(first.sku)
  expect(codeRepairNotices().map(({ message }) => message)).toContainEqual(
    `Chá • c1 → ${first.sku}. Cadastro preservado; sincronização continuou.`,
  )
  expect(() => makeCodesFit({ name: 'Bolo', barcode: '0789' }, { key: 'c' })).toThrow(
    'O código de barras/PLU 789 de “Bolo” já pertence a “Pão”.',
  )
})

test('a scale code that was read one digit too early is put right once', () => {
  const sample = (head: string) => {
    const sum = [...head].reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 3 : 1), 0)
    return head + ((10 - (sum % 10)) % 10)
  }
  const profile = (prefix: string) =>
    JSON.stringify({
      prefix,
      sample: sample(`${prefix}4051700123`),
      prefixLength: 2,
      productDigits: 5,
      valueDigits: 5,
      checkDigit: true,
    })
  const queijo = { name: 'Queijo', sku: '40517', scale_code: '140517', scale_label_profile: profile('21') }
  stockProduct(queijo)
  stockProduct({ name: 'Presunto', sku: '9', scale_code: '99', scale_label_profile: profile('21') })
  expect(repairShiftedScaleCodes(shop.db)).toMatchObject([{ productId: 1, previousCode: '140517', code: '40517' }])
  expect(repairShiftedScaleCodes(shop.db)).toEqual([])
})

test('barcodes come back from the company’s own backup where the match is certain', () => {
  const backup = new PdvDatabase(':memory:')
  backup.exec(`CREATE TABLE settings (key TEXT, value TEXT); INSERT INTO settings VALUES ('tenant_id', 'outra');
    CREATE TABLE products (id INTEGER PRIMARY KEY, name TEXT, sku TEXT, barcode TEXT, cloud_sync_key TEXT, deleted_at TEXT);
    INSERT INTO products (name, sku, barcode, cloud_sync_key) VALUES
      ('Pão velho', '', '111', 'k1'), ('Leite', 'L', '222', ''), ('Café', 'C', '333', ''), ('Café', 'C', '444', ''),
      ('Outro', 'B', '555', ''), ('Suco', 'S', '999', '')`)
  stockProduct({ name: 'Pão', cloud_sync_key: 'k1' })
  stockProduct({ name: 'LEITE ', sku: 'L' })
  stockProduct({ name: 'Café', sku: 'C' })
  stockProduct({ name: 'Bolo', sku: 'B' })
  stockProduct({ name: 'Suco', sku: 'S' })
  stockProduct({ name: 'Novo suco', sku: 'NS', barcode: '999' })
  expect(() => applyBarcodeRecovery(shop.db, backup)).toThrow('Este backup não foi identificado')
  backup.exec("UPDATE settings SET value = 'loja'")
  const plan = applyBarcodeRecovery(shop.db, backup)
  expect(plan.changes.map(({ id, barcode }) => [id, barcode])).toEqual([
    [1, '111'],
    [2, '222'],
  ])
  expect(plan.skipped.map(({ id }) => id)).toEqual([3, 4, 5])
  expect(productById(2)).toMatchObject({ barcode: '222', stock: 100 })
  backup.close()
})
