import { afterEach, beforeEach, expect, test } from 'vitest'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { stockProduct, stockVariant } from '../../../../main/sale/sale-fixtures'
import { centro, matriz, openTwoCompanies, type TwoCompanies } from '../branch-fixtures'
import type { TransferDetail } from './detail'
import type { ReceivePlan } from './receive'

let both: TwoCompanies
let enter: TwoCompanies['enter']
let ask: TwoCompanies['ask']

beforeEach(async () => {
  both = await openTwoCompanies()
  ;({ enter, ask } = both)
  await both.link()
})
afterEach(() => both.shop.close())

const code = { coffee: '7891000315507', soap: '7891150037601', small: '7896005800010' }
const rows = (sql: string) => statement(state.db, sql).all()

let last = 0
type Sent = { productId: number; variantId?: number; quantity: number }
/** Goods leave one shop; the other one is entered. */
async function send(from: string, to: string, lines: Sent[]): Promise<string> {
  enter(from)
  const requestId = `remessa-de-teste-${++last}`
  const { id } = await ask<TransferDetail>('create', { kind: 'transfer', other: to, requestId, lines })
  await ask('dispatch', { id })
  enter(to)
  return id
}
const deliver = (...lines: Sent[]) => send(matriz, centro, lines)
const plan = async (id: string, matches = {}) => (await ask<ReceivePlan>('receivePlan', { id, matches })).lines
const receive = (id: string, matches = {}) => ask('receive', { id, matches, confirmed: true })

test('a size that the branch has dropped comes back, with its code', async () => {
  enter(matriz)
  const shirt = stockProduct({ name: 'Camisa', barcode: code.coffee, stock: 10 })
  const variantId = stockVariant({ product_id: shirt, name: 'P', barcode: code.small, stock: 10 })
  await receive(await deliver({ productId: shirt, variantId, quantity: 2 }))
  state.db.exec('UPDATE product_variants SET active = 0; UPDATE products SET stock = 0')
  for (const _ of ['once', 'twice']) {
    const id = await deliver({ productId: shirt, variantId, quantity: 3 })
    expect((await plan(id))[0]?.error).toBeUndefined()
    await receive(id)
  }
  expect(rows('SELECT name, barcode, stock, active FROM product_variants ORDER BY id')).toEqual([
    { name: 'P', barcode: null, stock: 2, active: 0 },
    { name: 'P', barcode: code.small, stock: 6, active: 1 },
  ])
})

test('two products that are one over here both arrive, also in the cloud', async () => {
  enter(centro)
  const here = stockProduct({ name: 'Sabão', stock: 1 })
  enter(matriz)
  const [one, other] = ['Sabão azul', 'Sabão verde'].map(name => stockProduct({ name, stock: 9 }))
  const id = await deliver({ productId: one!, quantity: 2 }, { productId: other!, quantity: 3 })
  const matches = { [one!]: here, [other!]: here }
  expect(await plan(id, matches)).toMatchObject([
    { before: 1, after: 3 },
    { before: 3, after: 6 },
  ])
  await receive(id, matches)
  expect(rows('SELECT stock FROM products')).toEqual([{ stock: 6 }])
  expect(rows('SELECT DISTINCT sync_key FROM stock_adjustments')).toHaveLength(2)
})

test.each<[what: string, there: object, here: object, change: string, note: string]>([
  [
    'has its namesake over here',
    { name: 'Alface' },
    { name: 'ALFACE' },
    '',
    '“ALFACE” já existe no destino. Escolha o cadastro correspondente.',
  ],
  [
    'got its barcode only yesterday',
    { name: 'Sabão' },
    { name: 'Outro' },
    `UPDATE products SET barcode = '${code.soap}'`,
    'O código do cadastro de origem mudou. Confira o vínculo antes de copiar.',
  ],
])('a product that %s leaves, is chosen once, and then never again', async (_, there, here, change, note) => {
  enter(centro)
  const target = stockProduct({ stock: 1, ...here })
  enter(matriz)
  const productId = stockProduct({ stock: 20, ...there })
  if (change) {
    const id = await deliver({ productId, quantity: 1 })
    await receive(id, { [productId]: target })
    enter(matriz)
    state.db.exec(change)
  }
  const before = change ? 2 : 1
  const waiting = await ask<TransferDetail>('create', {
    kind: 'transfer',
    other: centro,
    requestId: 'remessa-conferida',
    lines: [{ productId, quantity: 2 }],
  })
  const { lines } = await ask<TransferDetail>('detail', { id: waiting.id })
  expect(lines).toMatchObject([{ previewNote: note }])
  expect(lines[0]).not.toHaveProperty('previewError')

  const id = await deliver({ productId, quantity: 2 })
  expect(await plan(id)).toMatchObject([{ error: note }])
  await expect(receive(id)).rejects.toThrow(note)
  await receive(id, { [productId]: target })
  await receive(await deliver({ productId, quantity: 1 }))
  expect(rows('SELECT stock FROM products')).toEqual([{ stock: before + 3 }])
})

test('goods that an older copy has numbered anew are not taken for others', async () => {
  enter(matriz)
  const productId = stockProduct({ name: 'Alface', stock: 9, cloud_sync_key: 'a'.repeat(64) })
  for (const name of ['Alface', 'Alface crespa']) {
    enter(matriz)
    state.db.exec(`UPDATE products SET name = '${name}'`)
    await receive(await deliver({ productId, quantity: 1 }))
  }
  enter(matriz)
  state.db.exec(`UPDATE products SET name = 'Rúcula', cloud_sync_key = '${'b'.repeat(64)}'`)
  const id = await deliver({ productId, quantity: 1 })
  await expect(receive(id)).rejects.toThrow('O código do cadastro de origem mudou.')
  await receive(id, { [productId]: 0 })
  expect(rows('SELECT name, stock FROM products ORDER BY id')).toEqual([
    { name: 'Alface', stock: 2 },
    { name: 'Rúcula', stock: 1 },
  ])
})

test('goods that go back find their original, and never what has its number by now', async () => {
  enter(matriz)
  const productId = stockProduct({ name: 'Alface', stock: 9, cloud_sync_key: 'a'.repeat(64) })
  await receive(await deliver({ productId, quantity: 4 }))
  const here = rows('SELECT id FROM products')[0] as { id: number }
  const back = () => send(centro, matriz, [{ productId: here.id, quantity: 1 }])
  await receive(await back())
  expect(rows('SELECT stock FROM products')).toEqual([{ stock: 6 }])
  // Its barcode makes it no other product.
  state.db.exec(`UPDATE products SET barcode = '${code.soap}'`)
  await receive(await back())
  expect(rows('SELECT stock FROM products')).toEqual([{ stock: 7 }])

  // An older copy of the main shop, which has sold something else since.
  state.db.exec(`DELETE FROM branch_maps514;
    UPDATE products SET name = 'Rúcula', barcode = NULL, cloud_sync_key = '${'b'.repeat(64)}'`)
  expect(await plan(await back())).toMatchObject([{ targetName: 'Criar cadastro no destino' }])
})

test('a code that something else has here is told before anybody confirms, and nothing half arrives', async () => {
  enter(centro)
  const shirt = stockProduct({ name: 'Camisa', stock: 1 })
  stockVariant({ product_id: shirt, name: 'P', barcode: code.soap, stock: 1, active: 0 })
  enter(matriz)
  const productIds = ['Café', 'Sabão'].map((name, at) =>
    stockProduct({ name, stock: 9, barcode: [code.coffee, code.soap][at]! }),
  )
  const id = await deliver(...productIds.map(productId => ({ productId, quantity: 1 })))
  const refusal = 'Código de barras já utilizado no destino. Escolha o cadastro correspondente.'
  expect(await plan(id)).toMatchObject([{ targetName: 'Criar cadastro no destino' }, { error: refusal }])
  await expect(receive(id)).rejects.toThrow(refusal)
  await expect(receive(id, { [productIds[1]!]: 'qualquer' })).rejects.toThrow('Cadastro de destino não encontrado.')
  expect(rows('SELECT name FROM products')).toEqual([{ name: 'Camisa' }])
})

test('another unit over there holds the goods back until one of the two is put right', async () => {
  enter(centro)
  stockProduct({ name: 'Queijo', barcode: code.coffee, unit: 'KG', stock: 1 })
  enter(matriz)
  const productId = stockProduct({ name: 'Queijo', barcode: code.coffee, unit: 'UN', stock: 9 })
  const { id } = await ask<TransferDetail>('create', {
    kind: 'transfer',
    other: centro,
    requestId: 'remessa-de-queijo',
    lines: [{ productId, quantity: 1 }],
  })
  const previewError = 'Unidade ou embalagem diferente no destino para Queijo. Revise o vínculo.'
  expect(await ask('detail', { id })).toMatchObject({ lines: [{ previewError }] })
})

test('what nobody can send is refused before anything is kept', async () => {
  enter(matriz)
  stockProduct({ name: 'Lata', unit: 'cx' })
  const can = { productId: 1, quantity: 1 }
  const amounts = 'Confira as quantidades e os itens repetidos.'
  for (const [lines, refusal] of [
    [[], 'Escolha de 1 a 200 itens por transferência.'],
    [Array(10_000).fill(can), 'Escolha de 1 a 200 itens por transferência.'],
    [[{ ...can, quantity: '-2' }], amounts],
    [[{ ...can, quantity: 1e9 + 1 }], amounts],
    [[{ ...can, quantity: 0.0000001 }], amounts],
    [[can, can], amounts],
    [[{ ...can, quantity: 1.5 }], 'Lata: informe uma quantidade inteira.'],
    [[{ ...can, productId: 99 }], 'Produto não encontrado ou inativo. Atualize a lista.'],
  ] as const)
    await expect(
      ask('create', { kind: 'transfer', other: centro, requestId: 'remessa-impossivel', lines }),
    ).rejects.toThrow(refusal)
  expect(await ask('overview')).toMatchObject({ transfers: [] })
})
