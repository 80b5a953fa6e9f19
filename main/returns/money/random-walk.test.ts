/*
 * Plays random days in a shop and checks after each step that the books still agree with the
 * goods. Sales, returns and cancellations are drawn from seeded dice, so a failing seed can be run
 * again with the same draws. The lists of sales and returns are shared by all steps and are what
 * later steps draw from. At the end everything is undone, and the books must be back where they
 * began.
 */
import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { books, cancelReturn, knownCustomer, pix, sell, takeBack, withCredit } from './money-fixtures'
import { saleReturnDetail } from './sale-detail'

let shop: Shop
afterEach(() => shop.close())

/** The same numbers for the same seed. */
function dice(seed: number) {
  let state = seed
  const next = () => {
    // The product can exceed what a double holds exactly, but it is rounded the same way each
    // time, so the sequence still repeats. The result stays below 1 after the division.
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return state / 2 ** 31
  }
  // Gives 0 up to most - 1, which is why callers add 1 for quantities.
  const upTo = (most: number) => Math.floor(next() * most)
  // An empty list gives undefined in spite of the type; the steps check for that before they go
  // on.
  return { upTo, one: <Of>(list: readonly Of[]): Of => list[upTo(list.length)]! }
}

/** What the customers have taken home, less what they brought back. */
const goodsOut = () =>
  Number(
    shop.db
      .prepare(
        `SELECT ROUND((SELECT COALESCE(SUM(total), 0) FROM sales WHERE status <> 'cancelled' AND sale_type <> 'credit_receipt')
           - (SELECT COALESCE(SUM(amount_cents), 0) / 100.0 FROM sale_return_financials447 f
              JOIN product_returns r ON r.id = f.return_id AND r.status = 'active'), 2)`,
      )
      .pluck()
      .get(),
  )

/** What may stand against a step. Anything else is a fault. */
const refusals =
  /Dinheiro insuficiente|Cancele primeiro|possui devolução|foi alterada depois|deve ser usado inteiro|Código inválido|Escolha a venda original|Selecione pelo menos/

test.each([1, 2, 3, 4])('however a day goes, goods, money, debt and credit add up (%i)', async seed => {
  shop = await openTill({ login: ritaPin })
  const { upTo, one } = dice(seed)
  const customers = [knownCustomer('Ana'), knownCustomer('Bia')]
  const products = [stockProduct({ price: 3.33 }), stockProduct({ price: 17.9 }), stockProduct({ price: 0.05 })]
  const stock = () => shop.db.prepare('SELECT stock FROM products').pluck().all()
  const start = { ...books(shop), stock: stock() }
  const sales: number[] = []
  const returns: { id: number; code: string | null }[] = []

  async function sellSomething() {
    const items = products.map(id => ({ id, quantity: upTo(4) + 1 }))
    // The product prices above in cents, in the same order; both lists must change together.
    const prices = [333, 1790, 5]
    const total = items.reduce((sum, { quantity }, at) => sum + quantity * prices[at]!, 0)
    const customerId = one(customers)
    // May be null, already spent or another customer's. attempt then gives undefined for a known
    // refusal, and the sale goes on without a voucher.
    const code = one(returns)?.code
    const asked = { customerId, code: code ?? '', maxAmount: total / 100 }
    const credit = code ? await attempt(() => shop.invoke('customer-credit:authorize', asked)) : undefined
    const left = total / 100 - (credit?.amount ?? 0)
    const rest = Math.round(left * 100) / 100
    const down = Math.round(rest * 30) / 100
    // Functions, so that only the chosen way is built and the dice are rolled for a PIX reference
    // only when PIX is paid.
    const ways = [
      () => [cash(rest)],
      () => [pix(rest, `e2e-${sales.length}-${upTo(1e9)}`)],
      () => [{ methodCode: 'credit_store', amount: Math.round((rest - down) * 100) / 100 }, cash(down)],
    ]
    // A voucher that covers the whole sale leaves 0 to pay, and such payments are dropped.
    const payments = [...(credit ? [withCredit(credit)] : []), ...one(ways)()].filter(({ amount }) => amount > 0)
    const creditTerms = { adminPin: ritaPin, installments: 3, dueDays: 30, interestPercent: 0 }
    sales.push((await sell(shop, { items, customerId, payments, creditTerms }, 0)).id)
  }

  async function takeSomethingBack() {
    const saleId = one(sales)
    if (!saleId) return
    const open = saleReturnDetail(saleId).items.filter(({ remaining }) => remaining > 0)
    // From 1 up to all that remains. If nothing remains, the list is empty and the refusal for an
    // empty selection is expected.
    const items = open.map(({ id, remaining }) => ({ saleItemId: id!, quantity: upTo(remaining) + 1 }))
    const creditDisposition = one(['credit', 'credit', 'cash', 'pix'] as const)
    const { return_id: id, code } = await takeBack(shop, saleId, {
      items: items.slice(0, upTo(3) + 1),
      creditDisposition,
    })
    returns.push({ id, code })
  }

  const cancelSale = async () => {
    const id = one(sales)
    if (id) await cancel(shop, id)
  }
  const undoReturn = async () => {
    const back = one(returns)
    if (!back) return
    await cancelReturn(shop, back.id)
    // Reached only when the cancellation went through; a refused one stays in the list for the
    // final rounds.
    returns.splice(returns.indexOf(back), 1)
  }
  // Swallows the listed refusals and gives undefined; any other error ends the test.
  async function attempt<Result>(step: () => Result): Promise<Awaited<Result> | undefined> {
    try {
      return await step()
    } catch (failure) {
      if (!refusals.test(String(failure))) throw failure
    }
  }
  async function step(doSomething: () => unknown) {
    shop.clock.advance(60_000)
    await attempt(doSomething)
    // Checked after refused steps as well, so a refusal must leave the books as they were. A cash
    // sale of 50 puts 50 in the drawer against 50 of goods; returned for a voucher, favour rises
    // to 50 and both sides are 0.
    const { drawer, pix, debt, favour, vouchers, toGiveBack } = books(shop)
    expect(drawer + pix + debt - favour - toGiveBack).toBeCloseTo(goodsOut(), 4)
    expect(favour).toBe(vouchers)
    // A debt is earned when it is paid, and no longer once its goods are back.
    const { total_sales } = (await shop.invoke('finance:dashboard', {})).summary
    expect(total_sales + debt - toGiveBack).toBeCloseTo(goodsOut(), 1)
  }

  for (let count = 0; count < 60; count++)
    await step(one([sellSomething, sellSomething, takeSomethingBack, takeSomethingBack, cancelSale, undoReturn]))
  // Taken back one after the other, the latest first, as often as something still stands in the way.
  for (let round = 0; round < 12; round++) {
    // A reversed copy, because the loop removes entries from returns while it runs.
    for (const { id } of [...returns].reverse())
      await step(async () => {
        await cancelReturn(shop, id)
        returns.splice(
          returns.findIndex(back => back.id === id),
          1,
        )
      })
    // Follows the returns, since a sale that still has one is refused. Sales stay in their list
    // and are tried again in every round.
    for (const id of [...sales].reverse()) await step(() => cancel(shop, id))
  }
  expect(returns).toEqual([])
  const { drawer, toGiveBack } = books(shop)
  expect(drawer).toBeCloseTo(toGiveBack, 4)
  // Drawer and toGiveBack were compared with each other just above, so both are set to 0 here and
  // the rest must equal the start.
  expect({ ...books(shop), drawer: 0, toGiveBack: 0, stock: stock() }).toEqual(start)
})
