/*
 * Adds up the sale lines of a question by product. eachSale hands every row to take, which updates
 * that product's running entry in one map; rounding waits until all rows are in.
 */
import { roundCurrency } from '../../../../common/money'
import { quantity as exact } from '../figures'
import { eachSale } from '../net-sales'
import { askedSales, type Question } from './question'

export type SoldGoods = { quantity: number; revenue: number; sales_count: number; last_sale: string | null }

/** What the question's sales brought of each product. */
export function soldGoods(question: Question): Map<number, SoldGoods> {
  const goods = new Map<number, SoldGoods & { latest: number }>()
  // The parameters follow the order of the columns selected below, so the two must be changed
  // together.
  const take = (sale: number, at: string, product: number, quantity: number, total: number) => {
    let sold = goods.get(product)
    if (!sold) {
      sold = { quantity: 0, revenue: 0, sales_count: 0, last_sale: null, latest: 0 }
      goods.set(product, sold)
    }
    sold.quantity += quantity
    sold.revenue += total
    // The lines come sale by sale, and each sale counts once.
    if (sold.latest !== sale) sold.sales_count++
    sold.latest = sale
    // Timestamps are compared as text, so the rows need not come in order of time.
    if (!sold.last_sale || at > sold.last_sale) sold.last_sale = at
  }
  const columns = 's.id, s.created_at, i.product_id, i.quantity, i.total'
  eachSale(question.scope, askedSales(question, { columns, lines: 'all' }), take)
  // Rounded once at the end, so that small errors do not pile up line by line.
  for (const sold of goods.values()) {
    sold.quantity = exact(sold.quantity)
    sold.revenue = roundCurrency(sold.revenue)
  }
  return goods
}
