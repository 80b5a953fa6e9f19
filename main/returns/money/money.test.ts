/*
 * Follows money through returns from sale to cancellation, using the customer Ana and a fresh till
 * for each test. A sale is made, goods are taken back through a quote and a confirmed return, and
 * the result is a voucher, cash or PIX. The usual proof is a snapshot from books: after cancelling
 * in the right order it must equal the one taken before. Further tests hold the refusals, the
 * rounding of parts, container deposits and vouchers whose customer is gone.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { books, cancelReturn, knownCustomer, pix, sell, takeBack, withCredit } from './money-fixtures'
import { saleReturnDetail } from './sale-detail'

let shop: Shop
let ana: number
beforeEach(async () => {
  shop = await openTill()
  ana = knownCustomer('Ana')
})
afterEach(() => shop.close())

const row = (sql: string) => shop.db.prepare<[], Record<string, unknown>>(sql).get()
const itemsOf = (saleId: number) => saleReturnDetail(saleId).items.map(({ id }) => id!)

/** Three shirts for 29.99 each, 10 less for all. */
async function sellShirts() {
  const id = stockProduct({ name: 'Camisa', price: 29.99, stock: 10 })
  // The discount has to be approved first, and the sale carries the token. Three times 29.99 is
  // 89.97, less 10 makes 79.97.
  const { token } = await shop.invoke('sales:authorize-discount', { pin: ritaPin, amount: 10 })
  const discount = { discount: 10, manualDiscount: 10, discountAuthorizationToken: token }
  return sell(shop, { items: [{ id, quantity: 3 }], customerId: ana, ...discount }, 79.97)
}

test('a voucher pays for somebody else, whose PIX takes half an hour; cancelled, all is as before', async () => {
  const shirts = await sellShirts()
  const before = books(shop)
  const [shirt] = itemsOf(shirts.id)
  // Two of three shirts are worth two thirds of the 79.97 really paid, which is 53.31, and not
  // twice 29.99.
  const voucher = await takeBack(shop, shirts.id, { items: [{ saleItemId: shirt!, quantity: 2 }] })
  expect(voucher).toMatchObject({ amount_cents: 5331, issued_cents: 5331, balance_cents: 5331 })
  expect(books(shop)).toEqual({ ...before, favour: 53.31, vouchers: 53.31, unspent: 53.31 })

  const shown = [
    shop.invoke('customer:detail', { id: ana }),
    shop.invoke('returns:dashboard', { pin: ritaPin }),
    shop.invoke('returns:detail', { returnId: voucher.return_id, pin: ritaPin }),
  ]
  // None of these three screens may show the code, because whoever has it can spend the voucher
  // without a PIN.
  expect(JSON.stringify(await Promise.all(shown))).not.toContain(voucher.code)

  const items = [{ id: stockProduct({ name: 'Calça', price: 100 }), quantity: 1 }]
  // Lower case and a space for the hyphen must still find the voucher. No customer is named, since
  // the code alone is enough.
  const ask = { customerId: null, code: voucher.code!.toLowerCase().replace('-', ' '), maxAmount: 100 }
  const credit = await shop.invoke('customer-credit:authorize', ask)
  await shop.invoke('customer-credit:validate', { ...credit, customerId: null })
  const sale = { items, requestId: 'r1' }
  // The same sale is sent twice, first to agree on it and then to close it; just the id of the PIX
  // payment is added. The voucher's 53.31 and 46.69 by PIX make 100.
  const rest = (paid = '') => ({ ...sale, payments: [withCredit(credit), pix(46.69, paid)] })
  const { seal: agreement } = (await shop.invoke('sales:agree', rest() as never)) as { seal: string }

  // Nobody else gets at it meanwhile, and it cannot be taken away below the customer.
  shop.clock.advance(31 * 60_000)
  // After 31 minutes and an explicit release the voucher still belongs to the charge that was
  // agreed on, so nobody else can reserve it.
  await shop.invoke('customer-credit:release', credit)
  await expect(shop.invoke('customer-credit:authorize', ask)).rejects.toThrow('reservado em outra venda')
  // Cancelling the return would take the voucher away while the customer may be paying the rest.
  await expect(cancelReturn(shop, voucher.return_id)).rejects.toThrow('aguarda o pagamento')
  // The seal from sales:agree goes along with the payment, so the sale closes on the agreed terms
  // after the long wait.
  const paid = await sell(shop, { ...rest('e2e'), agreement }, 0)
  expect(paid.total).toBe(100)
  // The voucher is used up and gone from all three figures; the PIX part is the only difference
  // left.
  expect(books(shop)).toEqual({ ...before, pix: before.pix + 46.69 })
  await expect(cancelReturn(shop, voucher.return_id)).rejects.toThrow(
    'Cancele primeiro a venda que utilizou o crédito.',
  )

  // The order matters: the sale gives the 53.31 back to the voucher, and only a voucher that is
  // whole again can be withdrawn with its return.
  await cancel(shop, paid.id)
  expect(books(shop)).toEqual({ ...before, favour: 53.31, vouchers: 53.31, unspent: 53.31 })
  await cancelReturn(shop, voucher.return_id)
  expect(books(shop)).toEqual(before)
  expect(itemsOf(shirts.id)).toHaveLength(1)
  // Each step leaves its own movement: the return gives credit, the purchase takes it, the
  // cancelled sale gives it again, and the cancelled return reverses it. The balance ends at 0.
  expect(
    shop.db.prepare('SELECT movement_type, amount, balance_after FROM customer_store_credit_movements').raw().all(),
  ).toEqual([
    ['credit', 53.31, 53.31],
    ['debit', 53.31, 0],
    ['credit', 53.31, 53.31],
    ['reversal', 53.31, 0],
  ])
})

describe('a refund', () => {
  test('needs the drawer to have it; a PIX does not', async () => {
    const id = stockProduct({ name: 'Fogão', price: 300 })
    const sale = await sell(shop, { items: [{ id, quantity: 1 }], customerId: ana, payments: [pix(300)] }, 0)
    const items = [{ saleItemId: itemsOf(sale.id)[0]!, quantity: 1 }]
    const back = (asked: object) => takeBack(shop, sale.id, { items, creditDisposition: 'cash', ...asked })
    // The stove was paid by PIX, so the drawer is empty and cannot hand out 300.
    await expect(back({})).rejects.toThrow('Dinheiro insuficiente na gaveta')
    // PIX does not depend on the drawer, but it does need an administrator's PIN and the
    // confirmation that the money was handed over.
    await expect(back({ creditDisposition: 'pix', refundAdminPin: julianaPin })).rejects.toThrow(
      'autorização administrativa',
    )
    await expect(back({ creditDisposition: 'pix', refundConfirmed: false })).rejects.toThrow('Confirme a entrega')
    // None of the refused tries may have moved anything.
    expect(books(shop).pix).toBe(300)

    // The reference is longer than what is kept: spaces around it go and the rest is cut to 180
    // characters.
    const receipt = await back({ creditDisposition: 'pix', refundReference: ` E2E ${'x'.repeat(200)}` })
    expect(receipt).toMatchObject({ code: null, refund: { method: 'pix', amount_cents: 30000, approved_by: 1 } })
    expect(receipt.refund!.reference).toHaveLength(180)
    expect(books(shop)).toMatchObject({ drawer: 0, pix: 0 })
    expect(row('SELECT refund_status FROM product_returns')).toEqual({ refund_status: 'refunded_pix' })
    // A refund by PIX gets its cash movement too, with the return, the sale and the person who
    // approved it in the note.
    expect(row("SELECT note, authorized_by_name FROM cash_movements WHERE purpose_code = 'customer_refund'")).toEqual({
      note: expect.stringMatching(
        new RegExp(`^Devolução DEV-.* • venda ${sale.number} • autorizado por Dona Rita • E2E`),
      ),
      authorized_by_name: 'Dona Rita',
    })
    // Undoing a refund takes money back from the customer, so somebody has to confirm that it was
    // recovered.
    await expect(cancelReturn(shop, receipt.return_id, { refundReversalConfirmed: false })).rejects.toThrow(
      'foi recuperado',
    )
    await cancelReturn(shop, receipt.return_id)
    expect(books(shop).pix).toBe(300)
  })

  test('that another register settled is undone there', async () => {
    // Two returns from register CX-2 are written directly. The first one was settled there, the
    // second had no refund asked for, and only the first is bound to its register.
    shop.db.exec(
      `INSERT INTO product_returns (id, local_uuid, sync_uuid, return_number, refund_status, origin_register_code, created_at, updated_at)
       VALUES (9, 'a', 'a', 'DEV-9', 'completed', 'CX-2', '', ''), (10, 'b', 'b', 'DEV-10', 'not_requested', 'CX-2', '', '')`,
    )
    await expect(cancelReturn(shop, 9)).rejects.toThrow(
      'Esta devolução foi acertada no caixa CX-2. Cancele-a nesse caixa.',
    )
    await cancelReturn(shop, 10)
  })
})

describe('what comes back', () => {
  test('adds up to the sale, in parts and with a surcharge, and is not paid twice', async () => {
    const [pen, bread] = [stockProduct({ name: 'Caneta', price: 3.33 }), stockProduct({ name: 'Pão', price: 0.35 })]
    const items = [
      { id: pen, quantity: 3 },
      { id: bread, quantity: 7 },
    ]
    const surcharge = { surchargeMode: 'fixed', surchargeValue: 1, surchargeCategory: 'service' }
    // Three pens make 9.99 and seven breads 2.45; with the surcharge of 1 the total is 13.44.
    const { id, total } = await sell(shop, { items, customerId: ana, ...surcharge }, 13.44)
    const detail = saleReturnDetail(id).items
    // The surcharge is spread over the lines without losing or adding a cent.
    expect(detail.reduce((sum, { lineCents }) => sum + lineCents, 0)).toBe(Math.round(total * 100))
    const [first, second] = detail
    const back = async (quantity: number) =>
      (await takeBack(shop, id, { items: [{ saleItemId: first!.id!, quantity }] })).amount_cents
    // Whatever the rounding does to a single pen, three returned one by one must give exactly what
    // the line was worth, and a fourth is refused.
    expect((await back(1)) + (await back(1)) + (await back(1))).toBe(first!.lineCents)
    await expect(back(1)).rejects.toThrow('não é permitido devolver o mesmo item duas vezes')

    // Goods alone came back, without a word about money.
    const goods = { saleId: id, customerId: ana, items: [{ productId: bread, quantity: 4 }], pin: ritaPin }
    // This return names the product instead of the sale's line. It must still count there, leaving
    // 3 of 7 breads, or they could be paid back later.
    await shop.invoke('returns:create', goods)
    expect(saleReturnDetail(id).items[1]).toMatchObject({ id: second!.id, returnedQuantity: 4, remaining: 3 })
  })

  test('is refused with a sentence', async () => {
    const { id: saleId } = await sellShirts()
    const [saleItemId] = itemsOf(saleId)
    const quote = (asked: object) =>
      shop.invoke('returns:financial-quote', {
        saleId,
        items: [{ saleItemId, quantity: 1 }],
        pin: ritaPin,
        ...asked,
      } as never)
    const line = (quantity: unknown) => ({ items: [{ saleItemId, quantity }] })
    const twice = 'não é permitido devolver o mesmo item duas vezes'
    // Each entry changes one thing in a request that is otherwise valid. Quantities that are too
    // large, negative, just above the three sold or not a number share one message, and so does
    // the same line named twice, though two shirts would be available.
    const refusals: [object, string][] = [
      [{ pin: '' }, 'não tem permissão para registrar devoluções'],
      [{ saleId: 99 }, 'Escolha a venda original'],
      [{ items: [] }, 'Selecione pelo menos um item'],
      [{ items: [null] }, 'Selecione pelo menos um item'],
      [line('1e9'), twice],
      [line(-2), twice],
      [line(2.000001 + 1), twice],
      [line('x'.repeat(1_000_000)), twice],
      [{ items: [...line(1).items, ...line(1).items] }, twice],
      [{ customerId: knownCustomer('Bia') }, 'A venda pertence a outro cliente.'],
      [{ customerId: 77 }, 'Escolha o cliente da devolução.'],
      [{ creditDisposition: 'gold' }, 'Escolha crédito, dinheiro ou PIX.'],
    ]
    for (const [asked, message] of refusals) await expect(quote(asked)).rejects.toThrow(message)
    // The line can be named by its product as well, and a tiny excess in the quantity is rounded
    // away: 2.0000000001 counts as 2.
    const answer = await quote({ items: [{ productId: 1, quantity: 2.0000000001 }] })
    expect(answer).toMatchObject({ amountCents: 5331, lines: [{ quantity: 2, destination: 'restock' }] })
    // The plan for the installments is kept from the screen.
    expect(answer).not.toHaveProperty('debt')
    // The old hash replaces the one that takeBack has just fetched, so the return sees figures
    // that nobody confirmed.
    await expect(takeBack(shop, saleId, { ...line(1), quoteHash: 'old' } as never)).rejects.toThrow(
      'Confira novamente os valores',
    )
  })

  test('names the containers whose deposit it is, as long as they are owed', async () => {
    const crate = stockProduct({ name: 'Engradado', price: 30 })
    const beer = stockProduct({ name: 'Cerveja', price: 50, returnable_enabled: 1, return_product_id: crate })
    // Separate line keys keep the two beers apart, so each gets its own crate and deposit: twice
    // 50 and twice 30 are 160.
    const items = [
      { id: beer, quantity: 1, line_key: 'a' },
      { id: beer, quantity: 1, line_key: 'b' },
    ]
    const { id } = await sell(shop, { items, customerId: ana, returnableDepositMode: 'paid' }, 160)
    // Beer and deposit take turns in the list, and just the deposits point to a container the
    // customer owes.
    expect(saleReturnDetail(id).items.map(({ returnableId }) => returnableId)).toEqual([null, 1, null, 2])
    // The second crate comes back by itself: its own deposit is over, not the first one's.
    await shop.invoke('returns:quick-return', { returnableId: 2, quantity: 1, pin: ritaPin })
    expect(saleReturnDetail(id).items.map(({ remaining, returnableId }) => [remaining, returnableId])).toEqual([
      [1, null],
      [1, 1],
      [1, null],
      [0, null],
    ])
    const owed = () => shop.db.prepare('SELECT status FROM customer_returnables').pluck().all()
    // The second entry is the deposit of the first crate, the one still owed.
    const deposit = { items: [{ saleItemId: saleReturnDetail(id).items[1]!.id!, quantity: 1 }] }
    const { return_id } = await takeBack(shop, id, deposit)
    expect(owed()).toEqual(['returned', 'returned'])
    await cancelReturn(shop, return_id)
    // Only the container that this return settled is owed again; the one brought back by itself
    // stays returned.
    expect(owed()).toEqual(['pending', 'returned'])
  })
})

test('a voucher outlives the customer who spent it', async () => {
  const shirts = await sellShirts()
  const { code, return_id } = await takeBack(shop, shirts.id, {
    items: [{ saleItemId: itemsOf(shirts.id)[0]!, quantity: 1 }],
  })
  const items = [{ id: stockProduct({ price: 50 }), quantity: 1 }]
  const buy = async () => {
    const credit = await shop.invoke('customer-credit:authorize', { customerId: null, code: code! })
    // The shirt's voucher is 26.66, leaving 23.34 in cash. Rounding to cents removes what the
    // subtraction leaves behind in floating point.
    const rest = Math.round((50 - credit.amount) * 100) / 100
    return sell(shop, { items, payments: [withCredit(credit), cash(rest)] }, 0)
  }
  const { id } = await buy()
  // Cuts the voucher and its return off from Ana once the voucher is spent, as if the customer
  // were no longer there.
  shop.db.exec(
    'UPDATE customer_credit_vouchers447 SET customer_id = 0; UPDATE sale_return_financials447 SET customer_id = 0',
  )
  // The amount goes back to the voucher even without a customer, and the code can buy again.
  await cancel(shop, id)
  expect(row('SELECT status, balance_cents FROM customer_credit_vouchers447')).toMatchObject({ status: 'active' })
  await cancel(shop, (await buy()).id)
  // With the voucher whole again the return can be cancelled too, and no credit is left on either
  // side.
  await cancelReturn(shop, return_id)
  expect(books(shop)).toMatchObject({ favour: 0, vouchers: 0 })
})
