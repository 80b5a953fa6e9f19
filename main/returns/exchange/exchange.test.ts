/*
 * Tests the exchange of clothes through the same channels that the till calls, on a shop with its
 * own database. Most tests sell something, ask for a quote, confirm it with the quote's hash and
 * then compare stock, money and stored rows. The helpers build the usual case, one M returned for
 * one G at the same price, and each test changes just what it is about. Figures build on the stock
 * set up before each test, so changing that changes the expected numbers.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { books, knownCustomer, pix, sell } from '../money/money-fixtures'
import { exchangeReceiptHtml } from './paper'
import type { ExchangeConfirmation, ExchangeRequest } from './types'

let shop: Shop
let shirt: number
let medium: number
let large: number
let dress: number
beforeEach(async () => {
  // The channels refuse any shop that is not in fashion, so the cached subscription has to name
  // that module.
  shop = await openTill({ settings: { subscription_cache: JSON.stringify({ businessModule: 'fashion' }) } })
  // The 7 shirts are the 5 of M and the 2 of G together. The tests expect this total to move along
  // with the sizes.
  shirt = stockProduct({ name: 'Camisa', price: 60, cost: 25, stock: 7 })
  medium = stockVariant({ product_id: shirt, name: 'M', price: 60, stock: 5 })
  large = stockVariant({ product_id: shirt, name: 'G', price: 60, stock: 2 })
  dress = stockProduct({ name: 'Vestido', price: 100, stock: 4 })
})
afterEach(() => shop.close())

const rows = (sql: string) => shop.db.prepare(sql).raw().all()
/**
 * Gives M, G, shirt and dress in this order, so a test begins with 5, 2, 7, 4.
 */
const stocks = () => [...rows('SELECT stock FROM product_variants'), ...rows('SELECT stock FROM products')].flat()
/** All that an exchange can change, row by row. */
const everything = () =>
  ['products', 'product_variants', 'product_returns', 'cash_movements', 'accounts', 'fashion_exchanges'].map(table =>
    shop.db.prepare(`SELECT * FROM ${table}`).all(),
  )

const line = (productId: number, quantity = 1, variantId: number | null = null) => ({ productId, variantId, quantity })
const firstLine = (saleId: number) =>
  shop.db.prepare('SELECT id FROM sale_items WHERE sale_id = ? ORDER BY id').pluck().get(saleId) as number

/** One M of a sale for a G, where nothing else is asked. */
const forLarge = (saleId: number, asked: Partial<ExchangeRequest> = {}): ExchangeRequest => ({
  saleId,
  returns: [{ saleItemId: firstLine(saleId), quantity: 1, restock: true }],
  replacements: [line(shirt, 1, large)],
  reason: 'Tamanho não serviu',
  pin: ritaPin,
  ...asked,
})
/**
 * Does what the till does: asks for a quote and sends its hash back with the confirmation. The
 * request id is fixed, so a second exchange in the same test has to bring its own or it is taken
 * for the first one.
 */
async function confirmed(request: ExchangeRequest, asked: Partial<ExchangeConfirmation> = {}) {
  const { quoteHash } = await shop.invoke('fashion:exchange:quote', request)
  return { ...request, quoteHash, requestId: 'troca-000001', paymentConfirmed: true, ...asked }
}
const exchange = async (request: ExchangeRequest, asked: Partial<ExchangeConfirmation> = {}) =>
  shop.invoke('fashion:exchange:create', await confirmed(request, asked))

test('M for G: the pieces travel as movements, once, and the same shirt is not exchanged twice', async () => {
  const { id } = await sell(shop, { items: [line(shirt, 1, medium)] }, 60)
  const before = books(shop)
  const request = await confirmed(forLarge(id))
  const receipt = await shop.invoke('fashion:exchange:create', request)
  expect(receipt).toMatchObject({ returned: 60, replacement: 60, settlement: 0, operator: 'Juliana' })
  // The sale took M to 4 and the shirt to 6. The exchange brings M back to 5 and takes G from 2 to
  // 1, so the shirt's total stays at 6.
  expect(stocks()).toEqual([5, 1, 6, 4])
  // 60 against 60 leaves nothing to settle, so the books stay as the sale left them.
  expect(books(shop)).toEqual(before)
  // One movement comes in and one goes out, and both are still waiting to be sent.
  expect(
    rows(`SELECT variant_id, quantity, previous_stock, new_stock, reason, sync_eligible, synced_at
      FROM stock_adjustments WHERE reason LIKE '%TROCA-%'`),
  ).toEqual([
    [medium, 1, 4, 5, `Devolução ${receipt.number}`, 1, null],
    [large, -1, 2, 1, expect.stringContaining(`Saída de peça • ${receipt.number} • venda `), 1, null],
  ])
  expect(rows('SELECT MAX(cloud_stock_force) FROM products')).toEqual([[0]])
  // The message about the return says that stock travels as movements and gives a change of 0.
  // Otherwise the same piece could be counted twice.
  const sent = shop.db.prepare('SELECT payload_json FROM product_return_outbox').pluck().get() as string
  expect(JSON.parse(sent)).toMatchObject({
    stockTransport: 'stock_movements',
    items: [{ disposition: 'internal_adjustment', stockDelta: 0, conditionCode: receipt.returns[0]!.key }],
  })

  // The same id with the same data gives the first receipt again, marked as a repeat. With another
  // reason, the same id is refused.
  expect(await shop.invoke('fashion:exchange:create', request)).toEqual({ ...receipt, deduplicated: true })
  await expect(shop.invoke('fashion:exchange:create', { ...request, reason: 'Presente' })).rejects.toThrow(
    'Esta troca já foi concluída com outros dados.',
  )
  // The sale had one M, and it is used up. The line therefore shows 0 remaining and lists the
  // receipt in its history.
  await expect(shop.invoke('fashion:exchange:quote', forLarge(id))).rejects.toThrow('há peça que já foi trocada')
  const { items, history } = await shop.invoke('fashion:exchange:detail', { saleId: id, pin: ritaPin })
  expect([items[0]!.remaining, history]).toEqual([0, [receipt]])
  // Cancelling the return alone would undo half of the exchange, so it is refused and the stock
  // stays as it was.
  await expect(
    shop.invoke('returns:cancel', { returnId: receipt.returnId, reason: 'Engano', pin: ritaPin }),
  ).rejects.toThrow('faz parte de uma troca')
  expect(stocks()).toEqual([5, 1, 6, 4])
})

test('the G is sold while the cashier checks: told, and nothing is written', async () => {
  const { id } = await sell(shop, { items: [line(shirt, 1, medium)] }, 60)
  const request = await confirmed(forLarge(id))
  // One G is left, which would be enough, but the quote was made with two. The old hash is refused
  // for that reason alone.
  await sell(shop, { items: [line(shirt, 1, large)] }, 60)
  const stored = everything()
  await expect(shop.invoke('fashion:exchange:create', request)).rejects.toThrow('Preço ou estoque mudou.')
  // Now no G is left, and the message names the stock instead of the changed quote.
  await sell(shop, { items: [line(shirt, 1, large)] }, 60)
  await expect(shop.invoke('fashion:exchange:create', request)).rejects.toThrow('Estoque insuficiente')
  // The sale just above changes the first two tables, products and variants, so the comparison
  // starts at the returns.
  expect(everything().slice(2)).toEqual(stored.slice(2))
  // The same form goes on with another piece.
  expect(await exchange(forLarge(id, { replacements: [line(dress)] }))).toMatchObject({ settlement: 40 })
})

test('the difference is paid in, or paid out with a PIN and out of what is there', async () => {
  const { id } = await sell(shop, { items: [line(shirt, 1, medium), line(dress)], payments: [cash(160)] }, 160)
  const dearer = forLarge(id, { replacements: [line(dress)] })
  // 40 are to be received here, and the exchange is refused until the cashier confirms the
  // payment.
  await expect(exchange(dearer, { paymentConfirmed: false })).rejects.toThrow('Confirme o recebimento')
  await exchange(dearer, { paymentMethod: 'pix' })
  expect(books(shop)).toMatchObject({ drawer: 160, pix: 40 })

  const { items } = await shop.invoke('fashion:exchange:detail', { saleId: id, pin: ritaPin })
  // The other way round: the dress of 100 comes back for a G of 60, so the shop pays out 40.
  const cheaper = forLarge(id, { returns: [{ saleItemId: items[1]!.id, quantity: 1, restock: true }] })
  const again = { requestId: 'troca-000002' }
  // With 39 on Pix, paying out 40 that way must fail. The next attempt names no method and takes
  // it from the drawer, which goes from 160 to 120.
  shop.db.exec("UPDATE cash_movements SET amount = 39 WHERE payment_method = 'pix'")
  await expect(exchange(cheaper, { ...again, paymentMethod: 'pix' })).rejects.toThrow('Saldo insuficiente nessa forma')
  await exchange(cheaper, again)
  expect(books(shop)).toMatchObject({ drawer: 120, pix: 39 })
  // Each difference leaves an account that is already paid, one to receive and one to pay.
  expect(rows("SELECT type, amount, status FROM accounts WHERE category = 'Troca de mercadoria'")).toEqual([
    ['receivable', 40, 'paid'],
    ['payable', 40, 'paid'],
  ])

  // Who may take goods back still asks for money with a PIN.
  const other = await sell(shop, { items: [line(dress)] }, 100)
  shop.login(ritaPin)
  shop.db.exec('UPDATE cash_sessions SET operator_id = (SELECT id FROM users ORDER BY id LIMIT 1)')
  // The dress of 100 for a G of 60 would pay out 40, and for that the PIN is asked again, whoever
  // is logged in.
  await expect(exchange(forLarge(other.id, { pin: '' }), { requestId: 'troca-000003' })).rejects.toThrow('PIN inválido')
})

test('on credit the debt falls first, last installment first, at the price for credit', async () => {
  const ana = knownCustomer('Ana')
  const creditTerms = { adminPin: ritaPin, installments: 2, dueDays: 30, interestPercent: 0 }
  // The whole 60 goes on credit, so the drawer stays at 0 and the debt alone can show the effect.
  const credit = { payments: [{ methodCode: 'credit_store', amount: 60 }], customerId: ana, creditTerms }
  const { id } = await sell(shop, { items: [line(shirt, 1, medium)], ...credit }, 60)
  expect(books(shop).debt).toBe(60)
  // The sale was on credit, so the G counts with its credit price of 25 and not with 60. 25 - 60
  // gives -35, which lowers the debt and leaves no money to settle.
  shop.db.exec(`UPDATE product_variants SET attributes_json = '{"credit_price": 25}' WHERE id = ${large}`)
  const quote = await shop.invoke('fashion:exchange:quote', forLarge(id))
  expect(quote).toMatchObject({
    priceMode: 'A prazo cadastrado (quando disponível)',
    difference: -35,
    debtReduction: 35,
    settlement: 0,
  })
  // Nothing is settled in money, so the exchange goes through without a confirmed payment.
  const requests = await confirmed(forLarge(id), { paymentConfirmed: false })
  // The charge appears after the quote, which shows that the check is made when the exchange is
  // created.
  shop.db.exec("UPDATE credit_installments SET booklet_payment_id = '77', booklet_payment_status = 'pending'")
  await expect(shop.invoke('fashion:exchange:create', requests)).rejects.toThrow(
    'Há cobrança Pix/boleto ativa no carnê',
  )
  // A code on the shop's own key is no charge that anybody would collect.
  shop.db.exec("UPDATE credit_installments SET booklet_payment_id = 'MANUAL-77'")
  await exchange(forLarge(id), { paymentConfirmed: false })
  // 60 less 35 leaves a debt of 25, and the drawer was not touched.
  expect(books(shop)).toMatchObject({ debt: 25, drawer: 0 })
})

test('a discount lies on all lines, a line in parts adds up, and returned pieces are gone for exchanges', async () => {
  const { token } = await shop.invoke('sales:authorize-discount', { pin: ritaPin, amount: 80 })
  // Three shirts cost 180, and the discount of 80 brings them to 100, which does not divide evenly
  // by three.
  const discount = { discount: 80, manualDiscount: 80, discountAuthorizationToken: token }
  const { id } = await sell(shop, { items: [line(shirt, 3, medium)], ...discount }, 100)
  const amounts: number[] = []
  for (const at of [1, 2, 3]) {
    // The first shirt is not put back on the shelf; the second and third are.
    const restock = at > 1
    const returns = [{ saleItemId: firstLine(id), quantity: 1, restock }]
    const receipt = await exchange(forLarge(id, { returns, replacements: [line(dress)] }), {
      requestId: `troca-00000${at}`,
    })
    amounts.push(receipt.returned)
  }
  // The odd cent falls on the second piece, so the three parts add up to exactly 100.
  expect(amounts).toEqual([33.33, 33.34, 33.33])
  // The first one was set apart.
  expect(stocks()).toEqual([4, 2, 6, 1])

  const other = await sell(shop, { items: [line(shirt, 2, medium)] }, 120)
  const items = [{ productId: shirt, variantId: medium, quantity: 1 }]
  const customerId = knownCustomer('Bia')
  // An ordinary return uses up pieces as well: of the 2 sold, 1 is left for an exchange.
  await shop.invoke('returns:create', { saleId: other.id, customerId, items, pin: ritaPin })
  const { items: left } = await shop.invoke('fashion:exchange:detail', { saleId: other.id, pin: ritaPin })
  expect(left[0]).toMatchObject({ quantity: 2, remaining: 1 })
})

test('a size that was sold below zero comes back; what leaves must be there', async () => {
  const { id } = await sell(shop, { items: [line(shirt, 1, medium)] }, 60)
  // The returned M only lifts the stock from -3 to -2, but that is no obstacle, since the piece
  // that leaves is a G.
  shop.db.exec(`UPDATE product_variants SET stock = -3 WHERE id = ${medium}`)
  await shop.invoke('fashion:exchange:quote', forLarge(id))
  const same = { replacements: [line(shirt, 1, medium)] }
  // With 0 in stock, the M that comes back can be the one that leaves. If it is set apart instead,
  // there is none to hand out and the quote is refused.
  shop.db.exec(`UPDATE product_variants SET stock = 0 WHERE id = ${medium}`)
  await shop.invoke('fashion:exchange:quote', forLarge(id, same))
  const returns = [{ saleItemId: firstLine(id), quantity: 1, restock: false }]
  await expect(shop.invoke('fashion:exchange:quote', forLarge(id, { ...same, returns }))).rejects.toThrow(
    'Estoque insuficiente',
  )
})

test('what cannot be exchanged is refused in a sentence', async () => {
  const { id } = await sell(shop, { items: [line(shirt, 1, medium)] }, 60)
  // What a case names replaces the usual values, so each entry below is wrong in one point.
  const piece = (asked: object) => [{ saleItemId: firstLine(id), quantity: 1, restock: true, ...asked }]
  // Among them, the same line given twice asks for 2 pieces where 1 was sold. An undefined
  // `restock` is refused too, as the cashier has to choose, and a long text in place of the list
  // must get a sentence and not a crash.
  const cases: [object, string][] = [
    [{ pin: '' }, 'não tem permissão para registrar devoluções'],
    [{ saleId: 999 }, 'Venda concluída não encontrada'],
    [{ returns: piece({ quantity: 1e9 }) }, 'Confira a quantidade'],
    [{ returns: piece({ quantity: 0.5 }) }, 'Confira a quantidade'],
    [{ returns: [...piece({}), ...piece({})] }, 'Confira a quantidade'],
    [{ returns: piece({ restock: undefined }) }, 'Escolha se a peça devolvida volta'],
    [{ returns: [] }, 'Escolha a peça devolvida e a peça'],
    [{ replacements: [line(shirt, -2, large)] }, 'Confira as quantidades das novas peças.'],
    [{ replacements: [line(shirt)] }, 'Escolha o tamanho/cor da peça.'],
    [{ replacements: [line(dress, 1, large)] }, 'não pertence à peça'],
    [{ replacements: [line(stockProduct({ product_type: 'service' }))] }, 'Escolha uma peça de roupa'],
    [{ replacements: [line(stockProduct({ price: 0 }))] }, 'Cadastre o preço'],
    [{ replacements: 'x'.repeat(1000) }, 'Escolha a peça devolvida e a peça'],
  ]
  // The second argument of `expect` names the case that failed, as they all run through the same
  // line.
  for (const [asked, refusal] of cases)
    await expect(shop.invoke('fashion:exchange:quote', forLarge(id, asked)), refusal).rejects.toThrow(refusal)
  await expect(exchange(forLarge(id), { requestId: 'troca 000001' })).rejects.toThrow('Reabra a troca')
  // The reason has letters on paper, but once the spaces are cut off a single one is left, and
  // that is too short.
  await expect(exchange(forLarge(id, { reason: ' x ' }))).rejects.toThrow('Informe o motivo da troca.')
  shop.db.exec("UPDATE settings SET value = '' WHERE key = 'subscription_cache'")
  // No PIN is sent, and the message still speaks of the module, so that check comes first.
  await expect(shop.invoke('fashion:exchange:search', { search: '1' })).rejects.toThrow('no módulo Moda')
})

test('the receipt is found by its number and printed with what a customer reads', async () => {
  const { id, number } = await sell(shop, { items: [line(shirt, 1, medium)], payments: [pix(60)] }, 60)
  // The number is found with the `#` in front, as people may type it.
  const found = await shop.invoke('fashion:exchange:search', { search: `#${number}`, pin: ritaPin })
  expect(found[0]).toMatchObject({ id, number, total: 60 })
  // A blank search gives an empty list, not all sales.
  expect(await shop.invoke('fashion:exchange:search', { search: ' ', pin: ritaPin })).toEqual([])
  const receipt = await exchange(forLarge(id, { reason: 'Ficou <curta>' }))
  const html = exchangeReceiptHtml(receipt)
  // The amount has a non-breaking space after the currency sign, as the Brazilian number format
  // writes it. The reason must come out escaped, or its angle brackets would be read as a tag.
  for (const text of [
    '1 × Camisa M — R$\u00a060,00',
    'Voltou ao estoque',
    'Ficou &lt;curta&gt;',
    'Sem acerto em dinheiro',
  ])
    expect(html).toContain(text)
  await expect(shop.invoke('fashion:exchange:print', { returnId: 99, pin: ritaPin })).rejects.toThrow(
    'Comprovante da troca não encontrado neste computador.',
  )
})
