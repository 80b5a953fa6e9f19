import type { Fields } from '../../common/fields'
import type { QuoteExtras } from '../../common/selling/quote-extras'
import type { CreditDisposition } from '../../common/selling/returns'
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import type { tablePartialPayments } from '../database/schema/service'
import type { RowOf } from '../database/schema/table'
import type { PaperSettings } from '../printing/settings'
import type { Checkout } from './checkout/checkout'
import type { DocumentForSale, SaleLine } from './sale-line'
import type { SaleRow } from './store/store-sale'

/**
 * What one part of the program has to do with sales: a restaurant's tables, quotes, deliveries, a repair shop's orders.
 * Who sells, cancels, corrects, returns or prints knows none of them. It walks `saleParts` and calls what each entry has.
 *
 * To add one, write the entry beside the rules that it calls (`main/tables/sale-part.ts` shows how) and name it in
 * `main/program/sale-parts.ts`. Every member but the name is optional. They hold for all parts:
 * - They are called for every sale, in the order of the list. Answer quickly that a sale is none of yours.
 * - All but `hear` run at once and wait for nothing, so that what was checked still holds when it is written.
 * - An `Error` that one throws is read by the operator. Inside a transaction it takes everything back.
 * - What lies outside the database (printers, the cloud, pushes) stays untouched: a sale is also tried out and taken back.
 */
export type SalePart<Origin = unknown> = {
  /** Stands in the log, and in agreements that wait days for their money: once in use it stays. */
  name: string

  /** A bill, an order or a quote of this part that a sale can charge. */
  document?: {
    /** Whether the request names one. It is asked first: a sale charges a single document. */
    isNamed(payload: SalePayload): boolean
    /** Reads what it charges where it is stored, or refuses. Of the page only the lines that it asks for count. */
    read(payload: SalePayload): SaleDocument<Origin>
    /**
     * Asks outside this computer how the document stands, where others can charge it, too. Runs before its money is taken,
     * while the customer waits: it ends after two seconds at most, and never fails.
     */
    hear?(payload: SalePayload): Promise<void>
    /**
     * What became of the document of a sale that was agreed on, now that its money has come in. Without this member it is
     * as it was.
     */
    whenPaid?(document: ChargedDocument<Origin>): PaidDocument<Origin>
  }

  /**
   * How much this part pays of each line of a sale, in reais, and an empty list where it pays nothing; refuses where the
   * page has shown another amount. What is paid of a line counts for that line alone: in its profit and in a return.
   */
  discount?(payload: SalePayload, lines: readonly SaleLine[]): readonly number[]

  /** What this part paid of a stored sale's lines, by their ids. */
  paidOf?(saleId: number): ReadonlyMap<number, number>

  /**
   * What of the request is agreed together with the price. A sale whose money was asked for ahead is stored with these
   * fields as they were then, whatever the page sends by now.
   */
  terms?(payload: SalePayload): Partial<SalePayload>

  /**
   * Refuses a sale before anything of it is written. Runs in the sale's transaction. A sale whose money was agreed on
   * before is stored all the same, and the refusal goes to the log.
   */
  check?(checkout: Checkout, own: Own<Origin>): void

  /**
   * Writes what follows from a sale. Runs in its transaction: sale, lines, payments, stock and debt stand already. Of a sale
   * whose money was agreed on before, a failure goes to the log.
   */
  stored?(sale: WrittenSale, own: Own<Origin>): void

  /**
   * What a stored sale asks for outside the database, such as paper: the one member that may touch it. Follows the commit,
   * once, waits for nothing and fails alone.
   */
  afterwards?(sale: SaleRow, payload: SalePayload, own: Own<Origin>): void

  /** The sentence that says why a sale can't be cancelled, corrected or given a note of its own; else ''. */
  obstacle?(sale: SaleRow, step: SaleStep): string

  /** Follows a correction of a stored sale, in its transaction. */
  corrected?(sale: SaleRow, correction: Correction): void

  /** Undoes what `stored` did, in the transaction that cancels the sale. */
  takenBack?(sale: SaleRow, cancellation: Decision & { source: string }): void

  /**
   * For a document that two payments can reach. A sale whose money came in after somebody else had paid it is stored without
   * it, and holds it where the other payment is taken back.
   */
  holding?: {
    /** The sale of this computer that has the document now; null where somebody else has charged it. */
    holderOf(origin: Origin): number | null
    /** `to` has it from now on, with all that belongs to it. Part of a transaction. */
    handOver(origin: Origin, sales: { from: SaleRow; to: SaleRow; stamp: string }): void
    /** Whether anybody besides this sale has paid it, where others charge it, too. */
    isPaidBesides?(origin: Origin, sale: SaleRow): boolean
  }

  /**
   * The order of this part that a sale was made for, or null. Of its services and free lines only the money can be
   * returned, and the return's papers name it.
   */
  orderOf?(saleId: number): SoldOrder | null

  /** Follows a return of goods or money, or the cancellation of one, in its transaction. */
  returned?(saleId: number, goods: Returned): void

  /**
   * What a sale means for records that the Host keeps, such as a bath that a plan paid at a till: fields of the sale's record
   * in the cloud, by names of this part's own. All of it is told again whenever the sale is sent, and the cloud may drop it.
   */
  news?(sale: SaleRow): Fields

  /**
   * On the Host: takes over what such a record of another register's sale tells. It comes more than once, and a new Host hears
   * of all sales there ever were, so each piece has an id by which the Host's records, which travel, know that it counts.
   */
  heard?(told: Fields, register: string): void

  /** What a fiscal note says about a sale besides its lines ("placa ABC1D23"); else ''. All parts share 500 characters. */
  fiscalText?(saleId: number): string

  receipt?: {
    /** A section between customer and goods, as HTML with every text escaped; else ''. `a4` is the sheet for the books. */
    section?(saleId: number, paper: 'receipt' | 'a4'): string
    /** A whole page in the place of the receipt, where no fiscal note exists; else ''. */
    instead?(saleId: number, settings: PaperSettings): string
  }

  /** What a quote knows besides its goods, such as the car that the parts are for. */
  quote?: {
    /** Joins the quote's record, for the screens. */
    fields?(quoteId: number): Partial<QuoteExtras>
    /**
     * Keeps what the form sent, in the quote's transaction; also for a copy, which gets the whole record of its original.
     * A field that is missing changes nothing, null takes it away.
     */
    stored?(quoteId: number, given: Fields, stamp: string): void
    /** A section of the proposal above its goods, as HTML with every text escaped; else ''. */
    section?(quoteId: number): string
  }
}

/** Filled at the start by the program. */
export const saleParts: SalePart[] = []

/** What a document charges, and what the sale has to know of it. */
export type SaleDocument<Origin = unknown> = DocumentForSale & {
  /** By which the part knows its document again. Plain data: it may wait for days with an agreement. */
  origin: Origin
  /** Columns of the sale's own row that name the document. */
  columns?: Partial<Pick<SaleRow, 'quote_id' | 'table_id' | 'online_order_id' | 'sale_channel' | 'fulfillment_type'>>
  /** What was paid of it before. The sale takes these over as payments of its own. */
  paidAhead?: readonly PaidAhead[]
  /** The sale is the document's whole bill, also where the page still shows an older one. */
  wholeBill?: boolean
  /** The program itself charges it: discount and fiscal note were decided when it was made. */
  decided?: boolean
  /** The kitchen hears of it in another way. */
  prepared?: boolean
  /** Its goods stand on a fiscal note already: the sale asks for none. */
  hasNote?: boolean
  /** Under which name a count notes what has left with it: "os:5". */
  away?: string
}

/** What a sale keeps of its document while it is checked, paid and stored. */
export type ChargedDocument<Origin = unknown> = Omit<SaleDocument<Origin>, 'lines' | 'discount'> & { part: string }

/** What became of a document while its money was on the way. */
export type PaidDocument<Origin = unknown> = {
  /** Null when it is no longer this sale's: another one has charged it, or it was removed. */
  document: ChargedDocument<Origin> | null
  /**
   * How somebody else has paid it meanwhile, as a whole sentence: "O orçamento 12 já estava pago pela venda V1." Whoever is
   * at the till reads it, and gives money back.
   */
  paidTwice?: string
  /** Nobody has paid it: it was called off, as that sentence says, and its money came all the same. */
  calledOff?: boolean
}

export type PaidAhead = RowOf<typeof tablePartialPayments>

/** What a part itself has said about the sale before. */
export type Own<Origin> = {
  /** Null where the sale charges no document of this part. */
  document: ChargedDocument<Origin> | null
  /** What it pays of each line; empty where it pays nothing. */
  discount: readonly number[]
}

export type WrittenSale = {
  id: number
  number: string
  /** The moment of the sale, for every row that is written with it. */
  stamp: string
  /** Everything that was checked and priced; `checkout.payload` is the request. */
  checkout: Checkout
  /** Joins the answer to the page: a part writes here what the screen does next. */
  answer: Partial<SaleResult>
}

/** Who decided on a change of a stored sale, and why. A command from another computer knows only a name. */
export type Decision = { by: { id?: number | null; name?: string } | null; reason: string; stamp: string }

export type SaleStep = 'cancel' | 'correct payment' | 'correct goods' | 'issue note'

export type Correction = Decision &
  (
    | { what: 'goods'; lines: readonly SaleLine[]; surchargeAmount: number; discount: number; total: number }
    /** `settled`: what was a debt turned out to be paid at once. */
    | { what: 'payment'; settled: boolean }
  )

export type Returned = {
  returnId: number
  /** What the customer gets for it, and how. */
  cents: number
  disposition: CreditDisposition
  /** The return itself was taken back. */
  cancelled: boolean
  stamp: string
}

export type SoldOrder = { id: number; order_number: string }

/** The first reason of a part against such a step with a sale; '' where there is none. */
export function obstacleOfParts(sale: SaleRow, step: SaleStep): string {
  for (const part of saleParts) {
    const obstacle = part.obstacle?.(sale, step)
    if (obstacle) return obstacle
  }
  return ''
}

/** What parts of the program paid of a stored sale's lines, by their ids. */
export function paidByParts(saleId: number): ReadonlyMap<number, number> {
  const paid = new Map<number, number>()
  for (const part of saleParts)
    for (const [id, amount] of part.paidOf?.(saleId) ?? []) paid.set(id, (paid.get(id) ?? 0) + amount)
  return paid
}

export function orderOfSale(saleId: number): SoldOrder | null {
  for (const part of saleParts) {
    const order = part.orderOf?.(saleId)
    if (order) return order
  }
  return null
}
