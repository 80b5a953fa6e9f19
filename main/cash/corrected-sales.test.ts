/*
 * Follows the money of one sale of 40 through a correction of its goods and what may happen to it
 * next. The cases combine the state of the register, the way of paying, the new quantity and the
 * later step. Each one keeps its own count of what was handed over, in cash and by card, and
 * compares it with the answers of the shop and the expected cash of each drawer. A preview must
 * promise what the change then does.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import type { ToGiveBack } from '../../common/selling/money-back'
import { julianaPin, ritaPin, type Shop } from '../../tests/shop'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'
import { methodId } from '../sales-history/corrections/correction-fixtures'
import { cashSessionSummary } from './summary'

let shop: Shop
let goods: number
beforeEach(async () => {
  shop = await openTill()
  goods = stockProduct({ name: 'Café', price: 10, stock: 90 })
})
afterEach(() => shop.close())

/**
 * The expected cash of each session, oldest first: one figure for the untouched till, two after
 * turn.
 */
const drawers = () =>
  shop.db
    .prepare<[], number>('SELECT id FROM cash_sessions ORDER BY id')
    .pluck()
    .all()
    .map(id => cashSessionSummary(id)!.expected)
/**
 * The count equals the expected amount, so the first drawer closes without a difference; the
 * second starts at 0, and whatever it shows comes from later corrections.
 */
const turn = async () => {
  await shop.invoke('cash:close', { closingAmount: drawers().at(-1)!, authorizationPin: ritaPin })
  await shop.invoke('cash:open', { openingAmount: 0 })
}
const onCard = (amount: number) => ({ methodCode: 'debit_manual', amount })

const registers = ['open', 'closed', 'none'] as const
/**
 * The part of the price paid in cash: 0.5 makes 20 in cash and 20 by card.
 */
const ways = { 'in cash': 1, 'by the shop’s own card machine': 0, 'half and half': 0.5 }
/**
 * The sale starts with 4 pieces at 10, so it grows from 40 to 70 or shrinks to 10.
 */
const goodsThen = { more: 7, fewer: 1 }
const afterwards = ['stays', 'was paid otherwise', 'was paid in cash', 'is cancelled'] as const
type Register = (typeof registers)[number]

async function sold(register: Register, inCash: number): Promise<number> {
  const [drawer, card] = [40 * inCash, 40 * (1 - inCash)]
  // A part of 0 is left out, so that no payment without an amount is sent.
  const payments = [...(drawer ? [cash(drawer)] : []), ...(card ? [onCard(card)] : [])]
  if (register !== 'none') {
    const { id } = (await shop.invoke('sales:create', { items: [{ id: goods, quantity: 4 }], payments } as never)) as {
      id: number
    }
    if (register === 'closed') await turn()
    return id
  }
  // A retroactive sale is entered under the other login and lands in no drawer; afterwards the
  // till's usual operator is back for the corrections.
  shop.login(ritaPin)
  const { saleId } = await shop.invoke('sales:create-retroactive', {
    ...{ businessDate: '2026-07-25', businessTime: '10:00', reason: 'Anotada no caderno' },
    items: [{ productId: goods, quantity: 4 }],
    paymentMethodId: methodId(shop, inCash ? 'cash' : 'debit_manual'),
  })
  shop.login(julianaPin)
  return saleId
}

const cases = registers.flatMap(register =>
  Object.entries(ways)
    .filter(([, inCash]) => register !== 'none' || inCash !== 0.5)
    .flatMap(([way, inCash]) =>
      Object.entries(goodsThen).flatMap(([change, quantity]) =>
        afterwards.map(then => ({ register, way, inCash, change, quantity, then })),
      ),
    ),
)

describe('whoever hands over and asks for what is said ends with what the books say', () => {
  test.each(cases)('register $register, paid $way, $change goods, then it $then', async asked => {
    const { register, inCash, quantity, then } = asked
    const saleId = await sold(register, inCash)
    const has = { cash: 40 * inCash, card: 40 * (1 - inCash) }
    // A positive amount goes back to the customer, a negative one is still to be paid. Half and
    // half with 7 pieces: cash of -15 turns 20 into 35, and the card part does the same.
    const follow = ({ cash, received }: Partial<ToGiveBack>) => {
      has.cash -= cash!.amount
      for (const { amount } of received!) has.card -= amount
    }

    const total = quantity * 10
    const edit = { saleId, items: [{ productId: goods, quantity, unitPrice: 10 }] }
    const said = await shop.invoke('sales:update-items-preview', edit)
    const corrected = await shop.invoke('sales:update-items', { ...edit, pin: ritaPin, reason: 'Quantidade errada' })
    expect(corrected).toMatchObject(said)
    follow(corrected)
    expect(has).toEqual({ cash: total * inCash, card: total * (1 - inCash) })
    const counted = 40 * inCash
    // A closed drawer keeps what it was counted with, and the open one takes the change. Half and
    // half with 1 piece leaves 5 of 20 in cash, so the drawers show 20 and -15.
    const inDrawers = { open: [has.cash], closed: [counted, has.cash - counted], none: [0] }[register]
    expect(drawers()).toEqual(inDrawers)

    if (then === 'was paid otherwise') {
      // It never was cash: no drawer had any of it, whichever it was written into.
      const change = { saleId, methodId: methodId(shop, 'credit_manual') }
      const said = await shop.invoke('sales:change-payment-preview', change)
      const changed = await shop.invoke('sales:change-payment-method', { ...change, pin: ritaPin, reason: 'Crédito' })
      expect(changed).toMatchObject(said)
      expect(drawers()).toEqual(inDrawers.map(() => 0))
    }
    if (then === 'was paid in cash') {
      const change = { saleId, methodId: methodId(shop, 'cash'), pin: ritaPin, reason: 'Foi em dinheiro' }
      await shop.invoke('sales:change-payment-method', change)
      // Where none of it was cash before, nobody knows which part came in later.
      const first = inCash ? 40 : total
      // Half and half with 7 pieces gives 40 and 30; all by card gives 70 and 0.
      expect(drawers()).toEqual({ open: [total], closed: [first, total - first], none: [0] }[register])
    }
    if (then === 'is cancelled') {
      follow(await shop.invoke('sales:cancel', { saleId, reason: 'O cliente desistiu', pin: ritaPin }))
      expect(has).toEqual({ cash: 0, card: 0 })
      // Written as 0 - counted because toEqual tells -0 from 0, and a plain minus sign would give
      // -0 for a sale paid by card.
      expect(drawers()).toEqual({ open: [0], closed: [counted, 0 - counted], none: [0] }[register])
    }
  })
})
