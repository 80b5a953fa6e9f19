/*
 * Drives returns of goods through the shop's channels and checks what they do to stock, losses,
 * money and rights. Each test starts with a fresh till, one customer and one product, and reads
 * results back from the answers or straight from the tables. Besides the normal paths it covers
 * repeated requests, cancelling, quarantine, sizes and packages, and makes sure that a refused
 * request leaves the stored rows as they were.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { books, knownCustomer, sell } from '../money/money-fixtures'
import type { ReturnQuoteLine } from '../money/types'
import type { ReturnedGoods, ReturnRequest } from './types'

let shop: Shop
let ana: number
let coffee: number
beforeEach(async () => {
  shop = await openTill()
  ana = knownCustomer('Ana')
  // The numbers below build on these: 10 in stock, each costing 2.5 and sold at 12.
  coffee = stockProduct({ name: 'Café', price: 12, cost: 2.5, stock: 10 })
})
afterEach(() => shop.close())

const one = <Value>(sql: string) => shop.db.prepare(sql).pluck().get() as Value
const stockOf = (id: number) => one<number>(`SELECT stock FROM products WHERE id = ${id}`)
/** All that a return can change, row by row. */
const everything = () =>
  ['products', 'product_variants', 'customers', 'product_returns', 'product_return_items', 'customer_returnables'].map(
    table => shop.db.prepare(`SELECT * FROM ${table}`).all(),
  )

/**
 * Whatever a test passes replaces the defaults, including the PIN; an empty one leaves the
 * operator to their own rights.
 */
const bringBack = (asked: Partial<ReturnRequest>) =>
  shop.invoke('returns:create', { customerId: ana, pin: ritaPin, items: [], ...asked })
const cancelReturn = (returnId: number, asked = {}) =>
  shop.invoke('returns:cancel', { returnId, reason: 'Engano', pin: ritaPin, ...asked })
const resolve = (itemId: number, resolution: 'restock' | 'loss') =>
  shop.invoke('returns:resolve-quarantine', { itemId, resolution, pin: ritaPin })

// The last two columns are the change in stock and the loss. Goods from a customer add to the
// stock only when restocked. Goods of the shop are in it already, so restocking changes nothing,
// while loss and quarantine take them out.
describe('where goods come from and go to decides what the stock does', () => {
  test.each([
    ['customer', 'restock', 3, 0],
    ['customer', 'loss', 0, 7.5],
    ['customer', 'quarantine', 0, 0],
    ['internal', 'restock', 0, 0],
    ['internal', 'loss', -3, 7.5],
    ['internal', 'quarantine', -3, 0],
  ] as const)('%s, %s', async (inventoryOrigin, destination, by, loss) => {
    const items = [{ productId: coffee, quantity: 3, destination, inventoryOrigin }]
    const { detail } = await bringBack({ items })
    // A loss of 3 pieces costs 3 × 2.5 = 7.5. Where the stock does not move, no adjustment is
    // written either.
    expect(stockOf(coffee)).toBe(10 + by)
    expect(detail).toMatchObject({ total_quantity: 3, [`${destination}_quantity`]: 3, total_loss_cost: loss })
    expect(detail.items).toMatchObject([{ stock_delta: by, stock_before: 10, stock_after: 10 + by, loss_amount: loss }])
    expect(shop.db.prepare('SELECT quantity, variant_id, reason FROM stock_adjustments').raw().all()).toEqual(
      by ? [[by, null, `Devolução ${detail.return_number} • ${destination}`]] : [],
    )

    // Cancelling undoes whatever the return did, so all six cases end at 10 again, with one outbox
    // entry for each of the two steps.
    await cancelReturn(detail.id!)
    expect(stockOf(coffee)).toBe(10)
    expect(shop.db.prepare('SELECT action FROM product_return_outbox').pluck().all()).toEqual([
      'return.record',
      'return.cancel',
    ])
  })
})

test('the cashier asks somebody who may; what gets lost takes a right of its own', async () => {
  const items = [{ productId: coffee, quantity: 1 }]
  const refused = 'Este operador não tem permissão para registrar devoluções.'
  await expect(bringBack({ items, pin: '' })).rejects.toThrow(refused)
  for (const channel of ['returns:dashboard', 'returns:list', 'returns:pending'] as const)
    await expect(shop.invoke(channel, {})).rejects.toThrow(refused)

  // With this right of her own she needs no PIN for a plain restock and is recorded as the one who
  // approved it.
  shop.db.exec(`UPDATE users SET permissions_json = '["sell","returns"]' WHERE name = 'Juliana'`)
  shop.login('5678')
  const { detail } = await bringBack({ items, pin: '' })
  expect(detail).toMatchObject({ operator_name: 'Juliana', approved_by_name: 'Juliana', customer_name: 'Ana' })
  // Goods of the shop, losses and cancellations go beyond that right, so they need the PIN of
  // somebody who manages them.
  const manages = 'Informe o PIN de alguém com permissão para perdas e quarentena.'
  await expect(bringBack({ items, pin: '', inventoryOrigin: 'internal' })).rejects.toThrow(manages)
  await expect(bringBack({ items: [{ ...items[0]!, destination: 'loss' }], pin: '' })).rejects.toThrow(manages)
  await expect(cancelReturn(detail.id!, { pin: '' })).rejects.toThrow(manages)
  expect((await cancelReturn(detail.id!)).detail).toMatchObject({ cancelled_by_name: 'Dona Rita', status: 'cancelled' })
})

test('a request is one return, whatever comes with it the second time', async () => {
  const localUuid = 'B0C4-0001'
  const { detail } = await bringBack({ items: [{ productId: coffee, quantity: 2 }], localUuid })
  await cancelReturn(detail.id!)
  await cancelReturn(detail.id!)
  // Product, quantity and customer are all impossible here. They do no harm, because the
  // identifier, compared without regard to case, finds the stored return before they are checked.
  const again = { items: [{ productId: 999, quantity: -1 }], localUuid: localUuid.toLowerCase(), customerId: 999 }
  // The right is still checked first: knowing an identifier is not enough to get the return shown.
  await expect(bringBack({ ...again, pin: '' })).rejects.toThrow('não tem permissão')
  expect(await bringBack(again)).toMatchObject({ idempotent: true, detail: { id: detail.id, status: 'cancelled' } })
  expect(stockOf(coffee)).toBe(10)
  // One record and one cancellation: neither the second cancel nor the repeated request added an
  // entry.
  expect(one('SELECT COUNT(*) FROM product_return_outbox')).toBe(2)
})

describe('goods of a sale, with their money', () => {
  // Fetches a quote and gives back a function that confirms it later. A test can so let other
  // things happen in between, and whatever it passes in asked replaces even the quoted hash.
  const settle = async (saleId: number, items: ReturnQuoteLine[], asked: Partial<ReturnRequest> = {}) => {
    const request = { saleId, customerId: ana, items, creditDisposition: 'cash', pin: ritaPin } as const
    const { quoteHash } = await shop.invoke('returns:financial-quote', request)
    const refund = { refundAdminPin: ritaPin, refundConfirmed: true, financialReturn: true }
    return () => bringBack({ ...request, ...refund, quoteHash, ...asked } as ReturnRequest)
  }

  test('are back with it, or neither is', async () => {
    const sale = await sell(shop, { items: [{ id: coffee, quantity: 3 }], customerId: ana }, 36)
    // Taken after the sale, so it is the state a cancelled return has to lead back to.
    const before = books(shop)
    const { items } = await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })
    expect(items).toEqual([expect.objectContaining({ product_id: coffee, quantity: 3, remaining: 3, lineCents: 3600 })])
    const lines = [{ saleItemId: items[0]!.id!, quantity: 2 }]
    // Marks the sale as already sent. The return has to clear this again, or the changed sale
    // would not go out.
    shop.db.exec("UPDATE sales SET synced_at = 'x'")

    // Quoted while all 3 pieces can still come back, but confirmed only after 2 of them did.
    const late = await settle(sale.id, [{ ...lines[0]!, quantity: 3 }])
    const confirm = await settle(sale.id, lines, { localUuid: 'one-form' })
    const { detail } = await confirm()
    expect(detail.financial).toMatchObject({ amount_cents: 2400, refund: { method: 'cash' } })
    expect(detail.items).toMatchObject([{ product_id: coffee, quantity: 2, stock_delta: 2 }])
    // The stock goes 10 - 3 + 2 = 9, and the drawer keeps 36 - 24 = 12.
    expect([stockOf(coffee), books(shop).drawer]).toEqual([9, 12])
    expect(one('SELECT synced_at FROM sales')).toBeNull()
    // The answer got lost. What was quoted then would be refused by now.
    expect(await confirm()).toMatchObject({ idempotent: true, detail: { id: detail.id } })

    const stored = everything()
    // One piece is left and the old quote asks for three.
    await expect(late()).rejects.toThrow('não é permitido devolver o mesmo item duas vezes')
    // This quote is valid for the piece that is left, so the wrong PIN alone makes it fail.
    const wrongPin = await settle(sale.id, [{ ...lines[0]!, quantity: 1 }], { refundAdminPin: '9999' })
    await expect(wrongPin()).rejects.toThrow()
    const other = await settle(sale.id, [{ ...lines[0]!, quantity: 1 }], { quoteHash: 'of another day' })
    await expect(other()).rejects.toThrow('Confira novamente os valores da devolução')
    expect(everything()).toEqual(stored)

    // The refund was paid out in cash, so cancelling demands a confirmation that the money is
    // back.
    await expect(cancelReturn(detail.id!)).rejects.toThrow('foi recuperado')
    await cancelReturn(detail.id!, { refundReversalConfirmed: true })
    // Seven is the stock after the sale, and the books match what they were then.
    expect([stockOf(coffee), books(shop)]).toEqual([7, before])
  })

  test('count in the stock by what is in the box', async () => {
    // A package holds 12 pieces, so the sale of two takes 24 of the 48.
    const box = { fraction_sale_enabled: 1, package_quantity: 12, sale_package_price: 40 }
    const beer = stockProduct({ name: 'Cerveja', price: 4, cost: 2, stock: 48, ...box })
    const sale = await sell(shop, { items: [{ id: beer, quantity: 2, fraction_mode: 'package' }], customerId: ana }, 80)
    expect(stockOf(beer)).toBe(24)
    const confirm = await settle(sale.id, [{ productId: beer, quantity: 1, destination: 'quarantine' }])
    const { detail } = await confirm()
    // One package is 12 pieces in quarantine but half of the 80 paid, 4000 cents. The stock rises
    // to 24 + 12 = 36 only on release.
    expect(detail).toMatchObject({ quarantine_quantity: 12, financial: { amount_cents: 4000 } })
    await resolve((detail.items[0] as ReturnedGoods).id!, 'restock')
    expect(stockOf(beer)).toBe(36)
  })

  test('are theirs alone: nothing of the shop, no containers', async () => {
    const sale = await sell(shop, { items: [{ id: coffee, quantity: 1 }], customerId: ana }, 12)
    const refusal = 'O crédito deve estar vinculado aos itens da venda original.'
    const back = { financialReturn: true, saleId: sale.id, items: [{ productId: coffee, quantity: 1 }] }
    // Each case spoils a single condition of a return with money: the kind of return, the link to
    // the sale, or the origin of the goods.
    for (const asked of [{ returnType: 'internal' }, { saleId: null }, { inventoryOrigin: 'internal' }] as const)
      await expect(bringBack({ ...back, ...asked })).rejects.toThrow(refusal)
    await expect(bringBack({ ...back, items: [{ returnableId: 1, quantity: 1 }] })).rejects.toThrow()
  })
})

describe('what was set apart', () => {
  // Gives back both ids, since cancelling works on the return and releasing on its line.
  const setApart = async (asked: Partial<ReturnRequest> = {}) => {
    const items = [{ productId: coffee, quantity: 3, destination: 'quarantine' } as const]
    const { detail } = await bringBack({ items, ...asked })
    return { returnId: detail.id!, itemId: (detail.items[0] as ReturnedGoods).id! }
  }

  test('goes on sale once, whatever a second window says', async () => {
    const { returnId, itemId } = await setApart()
    await expect(shop.invoke('returns:resolve-quarantine', { itemId, resolution: 'loss' })).rejects.toThrow('PIN')
    // The calls run one after the other. The first decides; the second asks for the opposite and
    // gets the stored result back.
    const [released, second] = [await resolve(itemId, 'restock'), await resolve(itemId, 'loss')]
    expect(released).toMatchObject({
      idempotent: false,
      detail: {
        quarantine_quantity: 0,
        restock_quantity: 3,
        items: [{ quarantine_status: 'released', stock_delta: 3 }],
      },
    })
    // Same lines as after the release and no loss, so the second call wrote nothing over the
    // first.
    expect(second).toMatchObject({ idempotent: true, detail: { loss_quantity: 0, items: released.detail.items } })
    expect(stockOf(coffee)).toBe(13)
    await cancelReturn(returnId)
    expect(stockOf(coffee)).toBe(10)
    // A cancelled return is closed for good: its goods can no longer enter the stock through the
    // quarantine.
    await expect(resolve(itemId, 'restock')).rejects.toThrow('A devolução está cancelada.')
  })

  test('is written off at what it had cost then', async () => {
    const { itemId } = await setApart({ inventoryOrigin: 'internal' })
    // Raises the cost after the goods were set apart. The loss must still be 3 × 2.5 = 7.5, not
    // 300.
    shop.db.exec('UPDATE products SET cost = 100')
    expect(stockOf(coffee)).toBe(7)
    // The stock stays at 7, because goods of the shop had left it when they went into quarantine.
    expect((await resolve(itemId, 'loss')).detail).toMatchObject({
      loss_quantity: 3,
      total_loss_cost: 7.5,
      items: [{ quarantine_status: 'lost', loss_amount: 7.5, stock_delta: -3, stock_after: 7 }],
    })
  })

  test('of an exchange travels as a movement with its size', async () => {
    const shirt = stockProduct({ name: 'Camisa', stock: 6 })
    // Size M gets 4 and G gets 2, together the 6 of the product; just the id of G is needed.
    const [, large] = [4, 2].map((stock, at) => stockVariant({ product_id: shirt, name: 'MG'[at]!, stock }))
    const line = { productId: shirt, variantId: large!, quantity: 1, destination: 'quarantine' } as const
    const { itemId } = await setApart({ items: [line] })
    // Gives the return a number like those of exchanges, which the release then carries in its
    // reason.
    shop.db.exec("UPDATE product_returns SET return_number = 'TROCA-1-AB'")
    await resolve(itemId, 'restock')
    // Setting apart a customer's goods moved no stock, so the release is the one adjustment: 2 + 1
    // = 3 for the size, not yet synced.
    expect(shop.db.prepare('SELECT * FROM stock_adjustments').all()).toMatchObject([
      { variant_id: large, quantity: 1, new_stock: 3, reason: 'Liberação da quarentena TROCA-1-AB', synced_at: null },
    ])
  })
})

describe('only what has a stock comes back into it', () => {
  test('a size, and the product with it', async () => {
    const shirt = stockProduct({ name: 'Camisa', price: 50, cost: 20, stock: 3 })
    // The two sizes of 1.5 add up to the 3 of the product.
    const [medium, large] = ['M', 'G'].map(name => stockVariant({ product_id: shirt, name, price: 50, stock: 1.5 }))
    const back = (line: object) => bringBack({ items: [{ productId: shirt, quantity: 2, ...line }] })
    await expect(back({})).rejects.toThrow('Camisa: selecione a variação recebida.')
    await expect(back({ variantId: 999 })).rejects.toThrow('A variação escolhida de Camisa não está ativa.')
    // The product has 3, enough for the 2 asked, but the size has 1.5 and it is the size that
    // counts.
    const lost = { variantId: medium, inventoryOrigin: 'internal', destination: 'loss' }
    await expect(back(lost)).rejects.toThrow('Estoque insuficiente na variação M.')

    const { detail } = await back({ variantId: large })
    const sizes = () => shop.db.prepare('SELECT stock FROM product_variants').pluck().all()
    // Both levels move by the same 2: the product from 3 to 5, the size from 1.5 to 3.5, the other
    // size not at all.
    expect([stockOf(shirt), ...sizes()]).toEqual([5, 1.5, 3.5])
    // A size without a cost of its own has cost what the product did.
    expect(detail.items).toMatchObject([{ variant_name: 'G', variant_key: 'name:g', unit_cost: 20, stock_delta: 2 }])
    // Cancelling would leave the size at -1 although the product has enough. The product keeping
    // its 5 shows that nothing was taken back halfway.
    shop.db.exec(`UPDATE product_variants SET stock = 1 WHERE id = ${large}`)
    await expect(cancelReturn(detail.id!)).rejects.toThrow('a variação G ficaria com estoque negativo')
    expect(stockOf(shirt)).toBe(5)
  })

  test.each([
    ['a combo', { recipe_enabled: 1 }, 'Produto: o estoque é controlado pelos componentes'],
    ['a service', { product_type: 'service' }, 'Selecione um produto ativo que possua estoque.'],
    ['what left the catalog', { active: 0 }, 'Selecione um produto ativo que possua estoque.'],
  ])('not %s', async (_, product, refusal) => {
    const productId = stockProduct(product)
    // Quarantine would not move the stock yet, but is refused as well, since the goods could never
    // be released into it.
    for (const destination of ['restock', 'quarantine'] as const)
      await expect(bringBack({ items: [{ productId, quantity: 1, destination }] })).rejects.toThrow(refusal)
  })

  test('not a portion of what is sold loose', async () => {
    const bottle = stockProduct({ name: 'Whisky', fraction_sale_enabled: 1 })
    const dose = stockVariant({ product_id: bottle, name: 'Dose' })
    const items = [{ productId: bottle, variantId: dose, quantity: 1 }]
    await expect(bringBack({ items })).rejects.toThrow('A apresentação fracionada compartilha o estoque-base.')
  })

  test('and is taken out again only while it is there', async () => {
    const { detail } = await bringBack({ items: [{ productId: coffee, quantity: 2 }] })
    // Taking back 2 from 1.5 would end at -0.5.
    shop.db.exec(`UPDATE products SET stock = 1.5 WHERE id = ${coffee}`)
    await expect(cancelReturn(detail.id!)).rejects.toThrow(
      'Não é possível cancelar: Café já foi movimentado depois da devolução e ficaria com estoque negativo. Disponível agora: 1,5.',
    )
  })
})

test('what cannot be is refused with a sentence, and nothing of it stays', async () => {
  const long = 'x'.repeat(1_000_000)
  // Puts a good line before the bad one, so a refusal comes when there is already something to
  // undo.
  const line = (asked: object) => ({
    items: [
      { productId: coffee, quantity: 1 },
      { productId: coffee, ...asked },
    ],
  })
  const sale = await sell(shop, { items: [{ id: coffee, quantity: 1 }], customerId: knownCustomer('Bia') }, 12)
  // Taken after the sale, which brought the coffee from 10 down to 9.
  const stored = everything()
  // Lines count in their order: the first one raises the stock from 9 to 10, which is why the
  // refused loss of 11 reports 10 available. Text of a million characters must end in the same
  // plain refusals.
  const refusals: [object, string][] = [
    [{ items: [] }, 'Adicione ao menos um produto à devolução.'],
    [{ items: long }, 'Adicione ao menos um produto à devolução.'],
    [line({ quantity: '1e9' }), 'Confira os valores'],
    [line({ quantity: -2 }), 'Informe a quantidade devolvida de Café.'],
    [line({ quantity: long }), 'Informe a quantidade devolvida de Café.'],
    [line({ quantity: 1, productId: 999 }), 'Selecione um produto ativo que possua estoque.'],
    [line({ quantity: 11, inventoryOrigin: 'internal', destination: 'loss' }), 'a perda de Café. Disponível: 10.'],
    [line({ quantity: 1, returnableId: 999 }), 'Esta pendência já foi concluída ou cancelada.'],
    [{ ...line({ quantity: 1 }), localUuid: '1234567' }, 'Identificador local da devolução inválido.'],
    [{ ...line({ quantity: 1 }), localUuid: long }, 'Identificador local da devolução inválido.'],
    [{ ...line({ quantity: 1 }), customerId: 999 }, 'Selecione o cliente que está devolvendo o produto.'],
    [{ ...line({ quantity: 1 }), saleId: 999 }, 'A venda vinculada não foi encontrada.'],
    [{ ...line({ quantity: 1 }), saleId: sale.id }, 'A venda escolhida pertence a outro cliente.'],
  ]
  for (const [asked, refusal] of refusals) await expect(bringBack(asked)).rejects.toThrow(refusal)
  await expect(cancelReturn(999)).rejects.toThrow('Devolução não encontrada.')
  await expect(resolve(999, 'loss')).rejects.toThrow('Item em quarentena não encontrado.')
  // Covers the rows of all six tables, so even the first, valid line has left no trace.
  expect(everything()).toEqual(stored)
})
