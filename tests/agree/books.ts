import { roundCurrency } from '../../common/money'
import type { Good } from './goods'

/*
 * What everybody would know if the shop had one book: stock, sales, drawers, debts and prices, written down by what people
 * did and never by what a program made of it.
 */

/** A computer by its place. */
export type Place = number

/** Sells without any of them. */
export const phone: Place = -1
/** Whose sales nobody has any more but the company. */
export const scrapped: Place = -2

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

/** Goods by their place; each part of the list leaves the shelf or comes back on its own. */
export type Moved = readonly Record<string, number>[]

export type Sold = {
  at: Place
  uuid: string
  /** From the shelf, as it stands now. */
  took: Moved
  total: number
  /** Of it in the drawer. */
  cash: number
  onCredit?: boolean
  lines: readonly Line[]
  /** A "receipt" is money for an earlier sale on credit. */
  state: 'sold' | 'cancelled' | 'returned' | 'receipt' | 'phone'
  /** Nobody comes back with it. */
  settled?: true
  of?: string
  /** What came back of it, what was paid out for that, and what was no longer owed. */
  back?: { took: Moved; refund: number; debt: number }
}

/** The price is that of the whole line. */
export type Line = { good: Good; quantity: number; price: number }

/** Known where it was written down; what the Host wrote, on every computer. People share names, so each has a mark. */
type Known = { at: Place; mark: string }
/** `madeAt` tells the entries of one debt from those of another, on every computer; `at` is where it is paid. */
export type Debt = Known & { sale: string; madeAt: string; open: number }

export class Books {
  readonly shelves = new Map<string, Shelf>()
  readonly sales: Sold[] = []
  /** The Host, whose people, goods and bills everybody has. */
  host: Place = 0
  /** What lies in each computer's drawer, or was taken out when its register was closed. */
  readonly drawers: number[] = []
  /** Registers that the office has closed and reviewed. */
  readonly closings: { at: Place; session: number }[] = []
  readonly customers: Known[] = []
  readonly debts: Debt[] = []
  /** What the shop has to pay. */
  readonly bills: { at: Place; amount: number }[] = []
  /** Baths that a plan has paid. */
  baths = 0
  /** What waiters have sent to the Host. */
  readonly orders: { at: Place; mark: string; quantity: number }[] = []
  /** What is written on the goods. */
  readonly labels = new Map<string, { name: string; price: number; barcode?: string }>()
  /** Of what is on sale, by the picture's own mark. */
  readonly photos = new Map<string, string>()

  put(place: string, stock: number): void {
    this.shelves.set(place, { atHost: stock, others: [], counted: false })
  }

  move(at: Place, goods: Moved, times = 1): void {
    for (const [place, amount] of goods.flatMap(Object.entries<number>)) {
      const shelf = this.shelves.get(place)!
      if (at === this.host) shelf.atHost += amount * times
      else shelf.others.push(amount * times)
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

  pay(at: Place, amount: number): void {
    this.drawers[at] = roundCurrency((this.drawers[at] ?? 0) + amount)
  }

  /** Of a sale: what is still owed for it becomes less first, the rest is paid out. Below 0 the customer pays. */
  giveBack(sale: Sold, amount: number): { refund: number; debt: number } {
    const owed = this.debts.find(one => one.sale === sale.uuid)
    const debt = Math.max(0, Math.min(owed?.open ?? 0, amount))
    if (owed) owed.open = roundCurrency(owed.open - debt)
    const refund = roundCurrency(amount - debt)
    this.pay(sale.at, -refund)
    return { refund, debt }
  }

  /**
   * The customer takes nothing home. What was paid of a debt stays in the drawer until somebody brings it back, and so does
   * all that a closed register took when the office cancels its sale.
   */
  cancel(sale: Sold, { paysBack = true } = {}): void {
    this.move(sale.at, sale.took)
    sale.state = 'cancelled'
    const debt = this.debts.find(({ sale: of }) => of === sale.uuid)
    if (debt) {
      const paid = roundCurrency(sale.total - debt.open)
      if (paid) this.bills.push({ at: sale.at, amount: paid })
      debt.open = 0
    } else if (paysBack) this.pay(sale.at, -sale.cash)
  }

  /** With whose goods somebody may still come to this register. */
  soldAt = (at: Place, state: Sold['state'] = 'sold'): Sold[] =>
    this.sales.filter(sale => sale.at === at && sale.state === state && !sale.settled)

  /** Whether a computer has heard of it. */
  knownAt = (at: Place, { at: written }: { at: Place }): boolean => written === at || written === this.host

  /** Where its debt is paid, unless that is at the register that made it: another computer is the Host since. */
  debtElsewhere = ({ at, uuid }: Sold): Debt | undefined =>
    this.debts.find(debt => debt.sale === uuid && debt.at !== at)

  /** Another computer becomes the Host: what both knew is everybody's from now on. */
  moveHost(to: Place): void {
    for (const one of [...this.customers, ...this.debts, ...this.bills]) if (this.knownAt(to, one)) one.at = to
    this.host = to
  }
}

export const sumOf = (amounts: readonly number[]): number => roundCurrency(amounts.reduce((sum, one) => sum + one, 0))

/** Without what adding fractions leaves behind. */
export const whole = (amount: number): number => Math.round(amount * 1e4) / 1e4 || 0
