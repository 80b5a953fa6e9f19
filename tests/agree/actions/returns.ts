import { roundCurrency } from '../../../common/money'
import { ritaPin } from '../../shop'
import type { Place } from '../books'
import type { Day } from '../day'
import { isComposed } from '../goods'

/** All goods of a sale come back. The debt for them becomes smaller first; the rest is paid from the drawer. */
export async function takeBack(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const till = day.till(at)
  const customers = books.customers.flatMap(({ mark }) => day.customerId(at, mark) ?? [])
  const sales = books.sales.filter(sale => sale.at === at && sale.state === 'sold' && !sale.goods.some(isComposed))
  if (!sales.length || !customers.length) return null
  const sale = draw.one(sales)
  const { id, customer } = till.db
    .prepare<[string], { id: number; customer: number | null }>(
      'SELECT id, customer_id AS customer FROM sales WHERE sync_uuid = ?',
    )
    .get(sale.uuid)!
  const { items } = await till.invoke('returns:sale-detail', { saleId: id, pin: ritaPin })
  const request = {
    saleId: id,
    customerId: customer ?? draw.one(customers),
    creditDisposition: 'cash' as const,
    items: items.map(item => ({ saleItemId: item.id!, quantity: item.quantity })),
    pin: ritaPin,
  }
  const { quoteHash } = await till.invoke('returns:financial-quote', request)
  const confirmed = { financialReturn: true, refundConfirmed: true, refundAdminPin: ritaPin }
  await day.askSurely(at, 'returns:create', { ...request, ...confirmed, quoteHash, localUuid: `return-${day.next()}` })

  books.move(at, sale.took)
  const debt = books.debts.find(({ sale: of }) => of === sale.uuid)
  const owed = debt?.open ?? 0
  const refund = roundCurrency(sale.total - owed)
  books.pay(at, -refund)
  if (debt) debt.open = 0
  sale.state = 'returned'
  books.refunds.set(sale.uuid, { refund, debt: owed })
  return `toma de volta uma venda de ${sale.total} e paga ${refund}`
}

/** It was a mistake: the customer takes the goods along again, and what was paid out comes back. */
export async function undoReturn(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const sales = books.sales.filter(sale => sale.at === at && sale.state === 'returned')
  if (!sales.length) return null
  const sale = draw.one(sales)
  const till = day.till(at)
  const returnId = till.db
    .prepare<[string], number>(
      `SELECT r.id FROM product_returns r JOIN sales s ON s.id = r.sale_id WHERE s.sync_uuid = ? AND r.status = 'active'`,
    )
    .pluck()
    .get(sale.uuid)!
  const by = { pin: ritaPin, refundAdminPin: ritaPin, refundReversalConfirmed: true }
  await till.invoke('returns:cancel', { returnId, reason: 'Engano', ...by })
  const { refund, debt } = books.refunds.get(sale.uuid)!
  books.move(at, sale.took, -1)
  books.pay(at, refund)
  for (const one of books.debts) if (one.sale === sale.uuid) one.open = debt
  sale.state = 'sold'
  return `desfaz a devolução de uma venda de ${sale.total}`
}
