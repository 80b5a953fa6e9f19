/*
 * Sells, cancels and corrects at a till, takes money for debts, and lends its lookups to the other
 * actions. Each action draws something possible from the books or the goods, has the till do it,
 * and only then writes the same into the books. Where nothing fits it returns null before the till
 * is asked to change anything. What the till stored is found again through its database, by
 * request id or uuid.
 */
import { roundCurrency } from '../../../common/money'
import type { SalePayload } from '../../../common/selling/sale'
import { ritaPin } from '../../shop'
import { type Debt, type Line, type Moved, type Place, type Sold, sumOf } from '../books'
import type { Day, Till } from '../day'
import { openAt, partsAt } from '../debts'
import { type Good, holdsKit } from '../goods'

/**
 * Price and stock are those of the variant where it has its own, otherwise of the product.
 * variantId is null for a good without sizes.
 */
type Shown = { id: number; variantId: number | null; price: number; stock: number }

/** The good as this till has it on its screen, where it knows it. */
export function shownAt({ db }: Till, { code, size = '', boxed }: Good): Shown | undefined {
  const price = boxed ? 'p.sale_package_price' : 'COALESCE(v.price, p.price)'
  // The size is bound twice: once to join its variant, once to demand that the join found it. A
  // sized good whose variant is missing or inactive therefore gives undefined, not the bare
  // product.
  return db
    .prepare<[string, string, string], Shown>(
      `SELECT p.id, v.id AS variantId, ${price} AS price,
         COALESCE(v.stock, p.stock) AS stock
       FROM products p LEFT JOIN product_variants v ON v.product_id = p.id AND v.sku = ? AND v.active = 1
       WHERE p.sku = ? AND p.active = 1 AND p.deleted_at = '' AND (? = '' OR v.id IS NOT NULL)`,
    )
    .get(size, code, size)
}

type Bought = Line & { shown: Shown }

const priceOf = (bought: readonly Bought[]) => sumOf(bought.map(({ price }) => price))

type Taken = readonly Pick<Line, 'good' | 'quantity'>[]

/** The parts of a kit leave the shelf on their own, and later. */
export const takenBy = (bought: Taken): Moved =>
  [true, false].map(inKits => sumTaken(bought.filter(one => holdsKit([one]) === inKits)))

/**
 * Adds up by place: a good that takes 2 of a place, sold 3 times, takes 6 there, and a second line
 * from the same place adds to that.
 */
function sumTaken(bought: Taken): Record<string, number> {
  const took: Record<string, number> = {}
  for (const { good, quantity } of bought)
    for (const [place, amount] of Object.entries(good.takes)) took[place] = (took[place] ?? 0) + amount * quantity
  return took
}

/**
 * The till's ids and stock are dropped here, so the books keep only what was sold and for how
 * much.
 */
const linesOf = (bought: readonly Bought[]): Line[] => bought.map(({ shown, ...line }) => line)

const inWords = (bought: readonly Bought[]) =>
  bought.map(({ good, quantity }) => `${quantity} ${good.size ?? good.code}${good.boxed ? ' (cx)' : ''}`).join(', ')

/**
 * Goods that this till does not know fall out after the draw, so the basket may be smaller than
 * drawn or even empty. Callers must check for that.
 */
function basket(day: Day, at: Place, fits: (good: Good) => boolean = () => true): Bought[] {
  const offered = day.draw.shuffled(day.goods.filter(fits))
  return offered.slice(0, 1 + day.draw.below(3)).flatMap(good => {
    const shown = shownAt(day.till(at), good)
    if (!shown) return []
    const quantity = day.draw.one(good.amounts)
    // The price is for the whole line, not for one piece: 3 at 4.50 make 13.50.
    return { good, shown, quantity, price: roundCurrency(shown.price * quantity) }
  })
}

/** Somebody whom this computer knows, or who is written down with the sale. */
function customerFor(day: Day, at: Place): { mark: string; named: Partial<SalePayload> } {
  const { books, draw } = day
  // Customers for whom this till has no id are left out, since the sale must name them by it.
  const known = books.customers.flatMap(({ mark }) => {
    const id = day.customerId(at, mark)
    return id ? { mark, named: { customerId: id } } : []
  })
  if (known.length && draw.chance(0.8)) return draw.one(known)
  const mark = day.newCustomer(at)
  return { mark, named: { saveCustomer: true, customerName: draw.one(firstNames), customerPhone: mark } }
}

/** People share names. */
export const firstNames = ['Ana', 'Ana', 'José', 'Maria da Silva']

export async function sell(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const bought = basket(day, at)
  if (!bought.length) return null
  const total = priceOf(bought)
  const onCredit = draw.chance(0.25)
  // On credit, two draws of three pay nothing down and the third pays 40%: of 50, 20 now and 30
  // owed.
  const cash = onCredit ? roundCurrency(total * draw.one([0, 0, 0.4])) : total
  const buyer = onCredit ? customerFor(day, at) : null
  // Kept in a variable because the stored sale is looked up by it afterwards.
  const requestId = `sale-${day.next()}`
  await day.askSurely(at, 'sales:create', {
    requestId,
    items: bought.map(({ good, shown: { id, variantId }, quantity }) => ({
      id,
      quantity,
      ...(variantId && { variant_id: variantId }),
      ...(good.boxed && { fraction_mode: 'package' }),
    })),
    payments: [
      ...(cash ? [{ methodCode: 'cash', amount: cash, receivedAmount: cash }] : []),
      ...(onCredit ? [{ methodCode: 'credit_store', amount: roundCurrency(total - cash) }] : []),
    ],
    ...(buyer && {
      ...buyer.named,
      creditTerms: { adminPin: ritaPin, installments: 1 + draw.below(3), interestPercent: 0 },
    }),
  } as SalePayload)

  // The left join also finds the sale whose parent is this one, the receipt for what was paid
  // down. Without such a row the receipt is null and no second entry is booked.
  const { uuid, receipt, madeAt } = day
    .till(at)
    .db.prepare<[string], { uuid: string; receipt: string | null; madeAt: string }>(
      `SELECT s.sync_uuid AS uuid, r.sync_uuid AS receipt, s.created_at AS madeAt
       FROM sales s LEFT JOIN sales r ON r.parent_sale_id = s.id WHERE s.request_id = ?`,
    )
    .get(requestId)!
  const took = takenBy(bought)
  books.sales.push({ at, uuid, took, total, cash, onCredit, lines: linesOf(bought), state: 'sold' })
  books.move(at, took, -1)
  books.pay(at, cash)
  if (buyer) books.debts.push({ at, mark: buyer.mark, sale: uuid, madeAt, open: roundCurrency(total - cash) })
  // What is paid at once of a sale on credit is booked like any other money for a debt.
  if (receipt)
    books.sales.push({ at, uuid: receipt, of: uuid, took: [], total: cash, cash, lines: [], state: 'receipt' })
  return `vende ${inWords(bought)} por ${total}${buyer ? `, ${roundCurrency(total - cash)} fiado a ${buyer.mark}` : ''}`
}

export const saleId = (till: Till, { uuid }: Sold) =>
  till.db.prepare<[string], number>('SELECT id FROM sales WHERE sync_uuid = ?').pluck().get(uuid)!

const nameOf = (till: Till, { uuid }: Sold) =>
  till.db.prepare<[string], string>('SELECT number FROM sales WHERE sync_uuid = ?').pluck().get(uuid)!

export async function cancel(day: Day, at: Place): Promise<string | null> {
  // Sales whose debt this till does not know rightly are passed over, here as in the exchange and
  // the returns.
  const sales = day.books.soldAt(at).filter(sale => day.knowsDebt(at, sale))
  if (!sales.length) return null
  const sale = day.draw.one(sales)
  const till = day.till(at)
  await till.invoke('sales:cancel', { saleId: saleId(till, sale), reason: 'O cliente desistiu', pin: ritaPin })
  day.books.cancel(sale)
  return `cancela ${nameOf(till, sale)}`
}

/** Other goods than were typed. */
export async function correct(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  // Where it is known that a kit is one, it is sold anew.
  const isHost = at === books.host
  // The program exchanges neither sizes nor boxes, and here nothing that was sold on credit.
  const sales = books
    .soldAt(at)
    .filter(({ lines, total, cash }) => total === cash && !lines.some(({ good }) => good.size || good.boxed))
    .filter(({ lines }) => !isHost || !holdsKit(lines))
  // The same limits hold for the new goods as for the old: they need a label in the books, and at
  // the Host no kit may be among them.
  const bought = basket(day, at, good => books.labels.has(good.code) && !(isHost && holdsKit([{ good }])))
  if (!sales.length || !bought.length) return null
  const sale = draw.one(sales)
  const till = day.till(at)
  const total = priceOf(bought)
  await till.invoke('sales:update-items', {
    saleId: saleId(till, sale),
    pin: ritaPin,
    reason: 'Produto errado',
    items: bought.map(({ shown, quantity }) => ({
      productId: shown.id,
      quantity,
      unitPrice: 0,
      ...(shown.variantId && { variantId: shown.variantId }),
    })),
  })
  // The old goods go back before the new ones leave. This and the payment below must read the sale
  // before Object.assign overwrites it. A sale corrected from 30 to 45 brings 15 into the drawer,
  // and one that became cheaper takes money out.
  books.move(at, sale.took)
  const took = takenBy(bought)
  books.move(at, took, -1)
  books.pay(at, total - sale.cash)
  Object.assign(sale, { took, total, cash: total, lines: linesOf(bought) })
  return `corrige ${nameOf(till, sale)}: ${inWords(bought)} por ${total}`
}

/** Money for what somebody took home unpaid, here or, before this computer became the Host, at the former one. */
export async function receiveDebt(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const till = day.till(at)
  const isSold = (debt: Debt) =>
    books.sales.some(({ uuid, state, settled }) => uuid === debt.sale && state === 'sold' && !settled)
  // Only debts on which the till and the books agree about the open sum are taken, so the payment
  // starts from the same figure on both sides.
  const owed = books.debts.filter(
    debt => debt.at === at && debt.open > 0 && isSold(debt) && openAt(till, debt) === debt.open,
  )
  if (!owed.length) return null
  const debt = draw.one(owed)
  // Only the first part is paid, so the amount never exceeds what is open on that part, even if
  // the whole debt is larger.
  const [due] = partsAt(till, debt)
  const { account, installment, open } = due!
  // All of it or half, but at least one cent, as half a cent might be rounded to nothing.
  const amount = draw.chance(0.5) ? open : Math.max(0.01, roundCurrency(open / 2))
  const paid = { amount, paymentMethod: 'Dinheiro', pin: ritaPin }
  // A part with an installment is paid through the credit channel, one without it on its account.
  if (installment) await till.invoke('credit:receive', { installmentId: installment, interestPercent: '0', ...paid })
  else await till.invoke('finance:payment', { id: account, ...paid })
  // The payment's own answer is not used. The receipt with the highest id is the one just made, so
  // this must run before the till takes another payment.
  const last = till.db.prepare<[], string>(
    "SELECT sync_uuid FROM sales WHERE sale_type = 'credit_receipt' ORDER BY id DESC",
  )
  const uuid = last.pluck().get()!
  debt.open = roundCurrency(debt.open - amount)
  books.pay(at, amount)
  books.sales.push({ at, uuid, of: debt.sale, took: [], total: amount, cash: amount, lines: [], state: 'receipt' })
  return `recebe ${amount} de ${debt.mark}`
}
