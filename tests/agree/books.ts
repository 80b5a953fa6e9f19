import { roundCurrency } from '../../common/money'
import type { Good } from './goods'

/*
 * What everybody would know if the shop had one book: stock, sales, drawers, debts and prices, written down by what people
 * did and never by what a program made of it.
 */

/** A computer by its place; the first is the Host. */
export type Place = number

type Shelf = {
  /** What was there, came and went at the Host, or lay there when it counted. */
  atHost: number
  /** What the terminals moved. */
  others: number[]
  /** Since the Host has counted, nobody can say which of that the count held already. */
  counted: boolean
  /** The shop sells it no longer. */
  gone?: boolean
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
  /** A "receipt" is money for an earlier sale on credit; what a phone sold is left as it is. */
  state: 'sold' | 'cancelled' | 'returned' | 'receipt' | 'phone'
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
  /** For each sale that came back: what was paid out, and what was no longer owed. */
  readonly refunds = new Map<string, { refund: number; debt: number }>()
  /** What the shop has to pay. */
  readonly bills: { at: Place; amount: number }[] = []
  /** What is written on the goods. */
  readonly labels = new Map<string, { name: string; price: number; barcode?: string }>()

  put(place: string, stock: number): void {
    this.shelves.set(place, { atHost: stock, others: [], counted: false })
  }

  move(at: Place, goods: Record<string, number>, times = 1): void {
    for (const [place, amount] of Object.entries(goods)) {
      const shelf = this.shelves.get(place)!
      if (at > 0) shelf.others.push(amount * times)
      else shelf.atHost += amount * times
    }
  }

  /** With one size the Host counts them all: the others lie there as it knows them. */
  count(place: string, stock: number, sizes: readonly string[] = []): void {
    for (const size of [place, ...sizes]) this.shelves.get(size)!.counted = true
    this.shelves.get(place)!.atHost = stock
  }

  /** What may lie there: one figure, unless the Host counted while others sold. */
  mayHold(place: string): number[] {
    const { atHost, others, counted } = this.shelves.get(place)!
    if (!counted) return [whole(atHost + others.reduce((sum, moved) => sum + moved, 0))]
    let sums = new Set([whole(atHost)])
    for (const moved of others) sums = new Set([...sums].flatMap(sum => [sum, whole(sum + moved)]))
    return [...sums]
  }

  /** Of what is on sale, by the picture's own mark. */
  readonly photos = new Map<string, string>()

  pay(at: Place, amount: number): void {
    this.drawers[at] = roundCurrency(this.drawers[at]! + amount)
  }
}

export const sumOf = (amounts: readonly number[]): number => roundCurrency(amounts.reduce((sum, one) => sum + one, 0))

/** Without what adding fractions leaves behind. */
export const whole = (amount: number): number => Math.round(amount * 1e4) / 1e4 || 0
