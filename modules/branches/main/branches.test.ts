/*
 * Drives the branch channels end to end over two company databases, through linking, transfers,
 * copies and a restored older file. Each test gets a fresh pair of companies, and enter picks the
 * side that acts. The helpers value and stockOf read the database open at that moment, so the same
 * query answers for the other company after a switch. Transfers drafted by send go towards centro
 * and are therefore sent with matriz open.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { attendChanges } from '../../../main/changes/schedule'
import { statement } from '../../../main/database/statements'
import { state } from '../../../main/frame/state'
import { stockProduct, stockVariant } from '../../../main/sale/sale-fixtures'
import { ritaPin } from '../../../tests/shop'
import { centro, matriz, openTwoCompanies, type TwoCompanies } from './branch-fixtures'
import type { CopiedBatch } from './records/copies'
import type { TransferDetail } from './transfers/detail'
import type { ReceivePlan } from './transfers/receive'

let both: TwoCompanies
let enter: TwoCompanies['enter']
let ask: TwoCompanies['ask']

beforeEach(async () => {
  both = await openTwoCompanies()
  ;({ enter, ask } = both)
})
afterEach(() => both.shop.close())

const coffee = { name: 'Café 500 g', barcode: '7891000315507', price: 18, cost: 11, unit: 'UN' }
const value = (sql: string) => statement(state.db, sql).pluck().get()
const stockOf = (name: string) => value(`SELECT stock FROM products WHERE name = '${name}'`)

/**
 * The requestId is made of product and quantity alone, so sending the same pair again repeats one
 * request instead of asking for another transfer.
 */
const send = (productId: number, quantity: number, more = {}) =>
  ask<TransferDetail>('create', {
    kind: 'transfer',
    other: centro,
    requestId: `remessa-de-teste-${productId}-${quantity}`,
    lines: [{ productId, quantity, ...more }],
  })

test('two companies see nothing of each other before owners of both have agreed', async () => {
  enter(matriz)
  await expect(ask('search', { tenantId: centro })).rejects.toThrow('O vínculo precisa ser aprovado')
  const { id } = await ask<{ id: string }>('invite', { tenantId: centro })
  // The company that sent the invitation cannot accept it in the other's place, even with a valid
  // PIN.
  await expect(ask('accept', { id, pin: ritaPin })).rejects.toThrow('Convite não disponível.')
  enter(centro)
  await expect(ask('accept', { id, pin: '9999' })).rejects.toThrow('inválido')
  await ask('accept', { id, pin: ritaPin })
  expect(await ask('search', { tenantId: matriz })).toMatchObject({ total: 0 })
  await ask('revoke', { id, pin: ritaPin })
  await expect(ask('search', { tenantId: matriz })).rejects.toThrow('O vínculo precisa ser aprovado')
  // Revoking is lasting: a new invitation is refused as well, even when it comes from the side
  // that was invited before.
  await expect(ask('invite', { tenantId: matriz })).rejects.toThrow('O vínculo anterior foi encerrado.')
})

test('goods leave one stock and arrive in the other, once, however often it is pressed', async () => {
  await both.link()
  enter(matriz)
  const id = stockProduct({ ...coffee, stock: 10 })
  const prepared = await send(id, 4)
  expect(prepared).toMatchObject({ status: 'draft', lines: [{ stock: 10, after: 6 }] })
  expect(await send(id, 4)).toEqual(prepared)
  const transfer = { id: prepared.id }
  // The second dispatch answers like the first and takes nothing more: 10 - 4 leaves 6, where a
  // repeated booking would leave 2.
  for (const _ of ['pressed', 'twice'])
    expect(await ask('dispatch', transfer)).toMatchObject({ status: 'transit', lines: [{ sourceAfter: 6 }] })
  expect(stockOf(coffee.name)).toBe(6)
  await expect(ask('cancel', transfer)).rejects.toThrow('A saída já foi confirmada.')

  enter(centro)
  // No product at centro matches the coffee yet, so the plan offers to create one, going from 0 to
  // 4.
  expect(await ask<ReceivePlan>('receivePlan', transfer)).toMatchObject({
    lines: [{ targetName: 'Criar cadastro no destino', before: 0, after: 4 }],
  })
  await expect(ask('receive', transfer)).rejects.toThrow('Confira todos os produtos recebidos')
  for (const _ of ['pressed', 'twice'])
    expect(await ask('receive', { ...transfer, confirmed: true })).toMatchObject({ status: 'received' })
  expect(stockOf(coffee.name)).toBe(4)
  // A single adjustment after two receipts shows that the second one booked nothing. The created
  // product also brings its price of 18 along.
  expect(value('SELECT COUNT(*) FROM stock_adjustments')).toBe(1)
  expect(value('SELECT price FROM products')).toBe(18)
})

test('what is promised or gone does not leave, and the sentence names it', async () => {
  await both.link()
  enter(matriz)
  const id = stockProduct({ ...coffee, stock: 3 })
  const { id: transfer } = await send(id, 3)
  // Stock drops behind the back of the draft: 3 were planned and 2 are left. The refusal must
  // leave the stock at 2 and write no event, so nothing is half dispatched.
  state.db.exec('UPDATE products SET stock = 2')
  await expect(ask('dispatch', { id: transfer })).rejects.toThrow('reservado para Café 500 g.')
  expect([stockOf(coffee.name), value('SELECT COUNT(*) FROM branch_events514')]).toEqual([2, 0])
})

test('sizes find their sizes, lots travel with the earliest expiry first', async () => {
  await both.link()
  enter(centro)
  // The two shirts share a barcode but not a name, and the sizes differ in case, 'p' here and 'P'
  // there. The receipt has to find both instead of creating new ones.
  const there = stockProduct({ name: 'Camisa', barcode: coffee.barcode, stock: 1 })
  stockVariant({ product_id: there, name: 'p', stock: 1 })
  enter(matriz)
  const shirt = stockProduct({ name: 'Camisa azul', barcode: coffee.barcode, stock: 12 })
  const [small, medium] = ['P', 'M'].map(name => stockVariant({ product_id: shirt, name, stock: 6 }))
  // The later lot is inserted first, so the order of insertion cannot produce the expected result
  // by chance. Of the 4 shirts sent, 2 come from 'cedo', which empties it, and the other 2 from
  // the 3 in 'tarde'.
  state.db.exec(`INSERT INTO product_batches (product_id, variant_id, lot_code, expiration_date, quantity,
      available_quantity, created_at, updated_at) VALUES
    (${shirt}, ${small}, 'tarde', '2027-03-01', 3, 3, '', ''), (${shirt}, ${small}, 'cedo', '2027-02-01', 2, 2, '', '')`)
  const { id } = await send(shirt, 4, { variantId: small })
  await ask('dispatch', { id })
  expect(value(`SELECT stock FROM product_variants WHERE id = ${medium}`)).toBe(6)
  enter(centro)
  await ask('receive', { id, confirmed: true })
  // The 1 already there and the 4 received make 5, in the one existing size.
  expect(statement(state.db, 'SELECT name, stock FROM product_variants').all()).toEqual([{ name: 'p', stock: 5 }])
  expect(statement(state.db, 'SELECT lot_code, available_quantity FROM product_batches').all()).toEqual([
    { lot_code: 'cedo', available_quantity: 2 },
    { lot_code: 'tarde', available_quantity: 2 },
  ])
})

test('a copy makes what is missing, once, and changes nothing that is there', async () => {
  await both.link()
  enter(matriz)
  // The four products cover the four outcomes: the coffee is reused through its barcode, Alface is
  // refused because its name is taken, Corte is refused as a service, and Sabão is created.
  const ids = [
    stockProduct({ ...coffee, stock: 10 }),
    stockProduct({ name: 'Alface', stock: 5 }),
    stockProduct({ name: 'Corte', product_type: 'service' }),
    stockProduct({ name: 'Sabão', stock: 2 }),
  ]
  enter(centro)
  stockProduct({ ...coffee, name: 'Café do Centro', price: 20, stock: 7 })
  stockProduct({ name: 'Alface', stock: 3 })
  const copied = await ask<CopiedBatch>('copyBatch534', { source: matriz, kind: 'products', ids })
  expect(copied).toMatchObject({ created: 1, reused: 1 })
  expect(copied.errors.map(({ error }) => error)).toEqual([
    '“Alface” já existe no destino. Escolha o cadastro correspondente.',
    'Corte: Serviço não movimenta estoque.',
  ])
  // Sabão now exists from the first run, so it moves from created to reused, beside the coffee.
  expect(await ask('copyBatch534', { source: matriz, kind: 'products', ids })).toMatchObject({ created: 0, reused: 2 })
  // The coffee keeps the name, price and stock it had at centro. Sabão starts at 0 although matriz
  // holds 2, because a copy creates the record and moves no goods.
  expect(statement(state.db, 'SELECT name, price, stock FROM products ORDER BY id').all()).toEqual([
    { name: 'Café do Centro', price: 20, stock: 7 },
    { name: 'Alface', price: 10, stock: 3 },
    { name: 'Sabão', price: 10, stock: 0 },
  ])
})

test('new products are asked for at once, and ones that are known travel with their stock alone', async () => {
  await both.link()
  enter(matriz)
  const ids = [stockProduct({ ...coffee, stock: 10 })]
  enter(centro)
  const heard: string[] = []
  attendChanges({ background: () => true, priority: reason => heard.push(reason) })
  const isNewGoods = async () => {
    // Emptied before each copy, so that the second answer cannot rest on a reason heard during the
    // first.
    heard.length = 0
    await ask('copyBatch534', { source: matriz, kind: 'products', ids })
    return heard.includes('do novo produto')
  }
  // The calls run in this order: the first creates the coffee at centro, the second only finds it
  // again.
  expect([await isNewGoods(), await isNewGoods()]).toEqual([true, false])
  attendChanges(null)
})

test('an older copy of one company moves nothing twice', async () => {
  await both.link()
  enter(matriz)
  const { id } = await send(stockProduct({ ...coffee, stock: 10 }), 4)
  await ask('dispatch', { id })
  // Imitates a restored backup from before the dispatch: the stock is 10 again and the event is
  // gone, while the transfer kept outside this database still counts as sent. Dispatching again
  // would take the 4 out a second time.
  state.db.exec('DELETE FROM branch_events514; UPDATE products SET stock = 10')
  await expect(ask('dispatch', { id })).rejects.toThrow('difere do banco restaurado')
  expect(stockOf(coffee.name)).toBe(10)
  expect(await ask('overview')).toMatchObject({ transfers: [{ status: 'attention' }] })
})
