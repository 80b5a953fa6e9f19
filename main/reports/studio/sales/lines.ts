import { eachRow } from '../../../database/each-row'
import { reportDb } from '../../../returns/report-db'
import type { StudioScope } from '../period'
import { countedSales } from './counted'

export type Amounts = { quantity: number; revenue: number; profit: number }
/** Something that sales are counted of, each once. */
export type Counted = { sales: number; lastSale: number }
/** A product under the name by which it was sold. */
export type Good = Amounts & Counted & { productId: number; name: string; otherNames: Map<string, Good> | null }

type Piece = { goods: Good[]; sales: number[]; quantities: number[] }
/** V8 keeps a longer list apart from all others, where each growth takes ten times as long. */
const longest = 8192

/** Column by column: as records, a year's lines would keep the memory busy for longer than the database. */
export class Lines {
  readonly #pieces: Piece[] = []

  add(good: Good, sale: number, quantity: number): void {
    let piece = this.#pieces.at(-1)
    if (!piece || piece.goods.length === longest) {
      piece = { goods: [], sales: [], quantities: [] }
      this.#pieces.push(piece)
    }
    piece.goods.push(good)
    piece.sales.push(sale)
    piece.quantities.push(quantity)
  }

  each(take: (good: Good, sale: number, quantity: number) => void): void {
    for (const { goods, sales, quantities } of this.#pieces)
      for (const [at, good] of goods.entries()) take(good, sales[at]!, quantities[at]!)
  }
}

/** Most products have one name, so that no key is made of it: there are hundreds of thousands of lines. */
export class Goods {
  readonly all: Good[] = []
  readonly #byProduct = new Map<number, Good>()

  find(productId: number, name: string): Good | undefined {
    const good = this.#byProduct.get(productId)
    return good?.name === name ? good : good?.otherNames?.get(name)
  }

  add(productId: number, name: string): Good {
    const good = { productId, name, quantity: 0, revenue: 0, profit: 0, sales: 0, lastSale: 0, otherNames: null }
    const first = this.#byProduct.get(productId)
    if (first) {
      first.otherNames ??= new Map()
      first.otherNames.set(name, good)
    } else this.#byProduct.set(productId, good)
    this.all.push(good)
    return good
  }
}

/** What was sold, and each line of it: they come sale by sale. With `products` only theirs are read. */
export function soldLines(scope: StudioScope, products?: readonly number[]): { goods: Goods; lines: Lines } {
  const goods = new Goods()
  const lines = new Lines()
  const take = (sale: number, productId: number, name: string, quantity: number, total: number, cost: number) => {
    const good = goods.find(productId, name) ?? goods.add(productId, name)
    good.quantity += quantity
    good.revenue += total
    good.profit += total - cost * quantity
    countSale(good, sale)
    lines.add(good, sale, quantity)
  }
  const { netOf, values } = countedSales(scope)
  const only = products ? 'AND COALESCE(i.product_id, 0) IN (SELECT value FROM json_each(@products))' : ''
  // Without the word CROSS the database may begin with the products, and read the lines all over the file.
  const parts = netOf(
    ({ sales, where, prefix }) =>
      `FROM ${sales} CROSS JOIN ${prefix}sale_items i ON i.sale_id = s.id WHERE ${where} ${only}`,
  )
  const columns = 's.id, COALESCE(i.product_id, 0), i.description, i.quantity, i.total, i.cost'
  const binds = { ...values, products: JSON.stringify(products) }
  for (const from of parts) eachRow(reportDb(), columns, from, binds, take)
  return { goods, lines }
}

export function countSale(to: Counted, sale: number): void {
  if (to.lastSale === sale) return
  to.lastSale = sale
  to.sales++
}
