import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import { pos, setPos, updateDraft } from '../../../pos/state'
import { bringTablesToTill } from '../../../tables/register'
import { closeTill, guestPaysAhead, method, openTillWithTable, till } from '../../charge/test-till'
import { askedDocument } from '../../documents/load/asked'
import { loadSourceDocument } from '../../documents/load/load'
import { applySaleDiscount } from '../adjustments'
import { confirmCheckout } from '../confirm'
import { startReceiving } from '../receiving'
import { keepRowsTrue, setPaymentRowMethod } from './rows'

vi.mock('../../../shell/kit/notices/notify', () => ({ notify: vi.fn(), tellsFailure: () => false }))

beforeAll(() => {
  keepRowsTrue()
  bringTablesToTill()
})
beforeEach(() => openTillWithTable({ debit_manual: 5, cash: 10 }))
afterEach(closeTill)

const stored = () =>
  till.shop.db
    .prepare(
      `SELECT total, discount, p.amount, change_amount AS change FROM sales s JOIN sale_payments p ON p.sale_id = s.id
       WHERE sale_type <> 'table_partial' ORDER BY p.id DESC`,
    )
    .get()
const openTable = () => loadSourceDocument(askedDocument('?table=5&action=pay')!, () => true)

test.each([
  ['the goods on the counter in cash', async () => {}, 'cash', 45, { total: 45, discount: 5 }],
  ['a table in cash', openTable, 'cash', 36, { total: 36, discount: 4 }],
  ['a table by card', openTable, 'debit_manual', 38, { total: 38, discount: 2 }],
  [
    'a table of which a guest paid a part',
    async () => {
      await guestPaysAhead(10)
      await openTable()
    },
    'cash',
    30,
    { total: 40, discount: 0 },
  ],
])('%s: the discount of the way of paying is on the screen and in the books', async (_, open, code, due, sale) => {
  await open()
  await startReceiving(method(code).id)
  expect(pos().paymentRows).toMatchObject([{ amount: due }])
  await confirmCheckout()
  expect(stored()).toEqual({ ...sale, amount: due, change: 0 })
})

async function openQuote(): Promise<void> {
  const item = { productId: 1, description: 'Arroz', quantity: 2, unitPrice: 25 }
  till.shop.login(ritaPin)
  const quote = { customerName: 'Ana', status: 'approved', discountType: 'fixed', discountValue: 8, items: [item] }
  const { id } = await till.shop.invoke('quotes:save', quote)
  till.shop.login(julianaPin)
  await loadSourceDocument(askedDocument(`?quote=${id}&action=pay`)!, () => true)
}

test.each([
  ['as it was agreed', [], 42],
  ['with another discount by hand', [10], 40],
  ['with that taken back', [10, 0], 42],
])('a quote %s costs the same by a card that has no discount, whatever was chosen first', async (_, typed, total) => {
  await openQuote()
  await startReceiving(method('cash').id)
  for (const value of typed) await applySaleDiscount({ value, pin: ritaPin })
  setPaymentRowMethod(0, method('credit_manual').id)
  expect(pos().paymentRows).toMatchObject([{ amount: total }])
  await confirmCheckout()
  expect(stored()).toMatchObject({ total, amount: total })
})

test.each([
  ['takes its part of the discount along', {}, [54, 45]],
  // Nobody has chosen a way of paying.
  ['leaves an order as it is that is paid at the door', { collectionMode: 'delivery' as const, discount: 0 }, [60, 50]],
])('a container that is settled later %s', async (_, later, due) => {
  updateDraft({ cart: [till.line, { ...till.line, line_key: 'casco', price: 10, quantity: 1, returnable_charge: 1 }] })
  await startReceiving(method('cash').id)
  updateDraft(later)
  const asked = [pos().paymentRows[0]!.amount]
  setPos({ returnableDepositMode: 'unpaid' })
  expect([...asked, pos().paymentRows[0]!.amount]).toEqual(due)
})
