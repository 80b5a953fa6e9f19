import { roundCurrency } from '../../common/money'
import type { Good } from './goods'

/*
 * What everybody would know if the shop had one book: stock, sales, drawers, debts and prices, written down by what people
 * did and never by what a program made of it.
 */

/** A computer by its place; the first is the Host. */
export type Place = number

type Shelf = {
  stock: number
  /** What the terminals moved: once somebody has counted, nobody can say which of it the count held already. */
  others: number[]
  counted: boolean
}

export type Sold = {
  at: Place
  uuid: string
  /** From the shelf, as it stands now. */
  took: Record<string, number>
  total: number
  /** Of it in the drawer. */
  cash: number
  goods: readonly Good[]
  /** A "receipt" is money for an earlier sale on credit. */
  state: 'sold' | 'cancelled' | 'returned' | 'receipt'
  of?: string
}

/** Known where it was written down; what the Host wrote, on every computer. People share names, so each has a mark. */
type Known = { at: Place; mark: string }
export type Debt = Known & { sale: string; open: number }

export class Books {
  readonly shelves = new Map<string, Shelf>()
  readonly sales: Sold[] = []
  /** What lies in each computer's drawer. */
  readonly drawers: number[] = []
  readonly customers: Known[] = []
  readonly debts: Debt[] = []
  /** What the shop has to pay. */
  readonly bills: { at: Place; amount: number }[] = []
  /** What is written on the goods. */
  readonly labels = new Map<string, { name: string; price: number; barcode?: string }>()

  put(place: string, stock: number): void {
    this.shelves.set(place, { stock, others: [], counted: false })
  }

  move(at: Place, goods: Record<string, number>, times = 1): void {
    for (const [place, amount] of Object.entries(goods)) {
      const shelf = this.shelves.get(place)!
      if (at > 0) shelf.others.push(amount * times)
      if (at === 0 || !shelf.counted) shelf.stock += amount * times
    }
  }

  count(place: string, stock: number): void {
    Object.assign(this.shelves.get(place)!, { stock, counted: true })
  }

  /** What may lie there: one figure, unless the Host counted while others sold. */
  mayHold(place: string): number[] {
    const { stock, others, counted } = this.shelves.get(place)!
    let sums = new Set([whole(stock)])
    if (counted) for (const moved of others) sums = new Set([...sums].flatMap(sum => [sum, whole(sum + moved)]))
    return [...sums]
  }

  pay(at: Place, amount: number): void {
    this.drawers[at] = roundCurrency(this.drawers[at]! + amount)
  }
}

export const sumOf = (amounts: readonly number[]): number => roundCurrency(amounts.reduce((sum, one) => sum + one, 0))

/** Without what adding fractions leaves behind. */
export const whole = (amount: number): number => Math.round(amount * 1e4) / 1e4 || 0
