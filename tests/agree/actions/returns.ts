import { roundCurrency } from '../../../common/money'
import { ritaPin } from '../../shop'
import { type Line, type Place, type Sold, sumOf } from '../books'
import type { Day } from '../day'
import { isComposed } from '../goods'
import { saleId, shownAt, takenBy } from './selling'

/** Goods of a sale come back, all or some. The debt for them becomes smaller first; the rest is paid from the drawer. */
export async function takeBack(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const till = day.till(at)
  const customers = books.customers.flatMap(({ mark }) => day.customerId(at, mark) ?? [])
  // What left the catalog since is not taken back.
  const isTaken = ({ good }: Line) => !isComposed(good) && shownAt(till, good) !== undefined
  const sales = books.soldAt(at).filter(sale => sale.lines.every(isTaken) && day.knowsDebt(at, sale))
  if (!sales.length || !customers.length) return null
  const sale = draw.one(sales)
  const lines = draw.chance(0.5) ? sale.lines : someOf(day, sale)
  const id = saleId(till, sale)
  const customer = till.db
    .prepare<[number], number | null>('SELECT customer_id FROM sales WHERE id = ?')
    .pluck()
    .get(id)
  const { items } = await till.invoke('returns:sale-detail', { saleId: id, pin: ritaPin })
  const request = {
    saleId: id,
    customerId: customer ?? draw.one(customers),
    creditDisposition: 'cash' as const,
    // They stand in the order in which they were sold.
    items: lines.map(({ good, quantity }) => ({
      saleItemId: items[sale.lines.findIndex(line => line.good === good)]!.id!,
      quantity,
    })),
    pin: ritaPin,
  }
  const { quoteHash } = await till.invoke('returns:financial-quote', request)
  const confirmed = { financialReturn: true, refundConfirmed: true, refundAdminPin: ritaPin }
  await day.askSurely(at, 'returns:create', { ...request, ...confirmed, quoteHash, localUuid: `return-${day.next()}` })

  const took = takenBy(lines)
  const worth = sumOf(lines.map(({ price }) => price))
  books.move(at, took)
  sale.back = { took, ...books.giveBack(sale, worth) }
  sale.state = 'returned'
  return `toma de volta ${worth} de uma venda de ${sale.total} e paga ${sale.back.refund}`
}

/** One line, and one piece of it where it can be told apart. */
function someOf({ draw }: Day, { lines }: Sold): Line[] {
  const line = draw.one(lines)
  if (!Number.isInteger(line.quantity)) return [line]
  return [{ ...line, quantity: 1, price: roundCurrency(line.price / line.quantity) }]
}

/** It was a mistake: the customer takes the goods along again, and what was paid out comes back. */
export async function undoReturn(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const sales = books.soldAt(at, 'returned').filter(sale => day.knowsDebt(at, sale))
  if (!sales.length) return null
  const sale = draw.one(sales)
  const till = day.till(at)
  const returnId = till.db
    .prepare<[number], number>("SELECT id FROM product_returns WHERE sale_id = ? AND status = 'active'")
    .pluck()
    .get(saleId(till, sale))!
  const by = { pin: ritaPin, refundAdminPin: ritaPin, refundReversalConfirmed: true }
  try {
    await till.invoke('returns:cancel', { returnId, reason: 'Engano', ...by })
  } catch (refusal) {
    // The goods that came back have been sold to somebody else, or the debt was paid at the new Host.
    if (/ficaria com estoque negativo|foi alterada depois da devolução/.test(String(refusal))) return null
    throw refusal
  }
  const { took, refund, debt } = sale.back!
  books.move(at, took, -1)
  books.pay(at, refund)
  for (const one of books.debts) if (one.sale === sale.uuid) one.open = roundCurrency(one.open + debt)
  sale.state = 'sold'
  return `desfaz a devolução de uma venda de ${sale.total}`
}
