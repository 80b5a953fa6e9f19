import { roundCurrency } from '../../common/money'
import type { SalePayload } from '../../common/selling/sale'
import { setStock } from '../../main/catalog/price-and-stock/stock'
import { deviceRoleState } from '../../main/computer/role'
import { now } from '../../main/frame/clock'
import { state } from '../../main/frame/state'
import { createSale } from '../../main/sale/create'
import { cancelSaleAuthoritatively } from '../../main/sales-history/cancel/cancel'
import type { ShopDay } from './days'
import { customers } from './goods'
import { ownerPin } from './record'

type Good = { id: number; name: string; price: number; stock: number }

/** One price each, no sizes, no parts, no container; nothing is sold out. */
const inStock = `SELECT id, name, price, stock FROM products p WHERE active = 1 AND product_type = 'product'
  AND recipe_enabled = 0 AND returnable_enabled = 0 AND stock > 4 AND fraction_sale_enabled = 0
  AND NOT EXISTS (SELECT 1 FROM product_variants WHERE product_id = p.id)
  ORDER BY (id * 7919 + @at * 104729) % 10007 * (1 + id % 5) LIMIT @lines`

/** Fiado is given since a few weeks ago, and only where the customers' book is kept. */
const givesCredit = (ago: number) => ago <= 60 && deviceRoleState().isHost

const ways = ['cash', 'pix_manual', 'debit_manual', 'cash', 'credit_manual', 'pix_manual', 'tab', 'cash', 'both']

let served = 0

/** The customers of one shift, who pay in every way; now and then one takes everything back. */
export async function sellForOneShift({ ago, customers: count, later }: ShopDay): Promise<void> {
  for (const end = served + count; served < end; served++) {
    later(23)
    const way = ways[served % ways.length]!
    const { id } = await sell(served, way === 'tab' && !givesCredit(ago) ? 'pix_manual' : way)
    if (served % 61) continue
    later(4)
    const approver = { id: state.currentOperator!.id, name: state.currentOperator!.name }
    await cancelSaleAuthoritatively({ saleId: id, reason: 'Cliente levou o produto errado', approver })
  }
}

function sell(at: number, way: string) {
  const goods = state.db.prepare<object, Good>(inStock).all({ at, lines: 1 + (at % 4) })
  const items = goods.map(({ id }, line) => ({ id, quantity: 1 + ((at + line) % 2) }))
  const total = roundCurrency(goods.reduce((sum, { price }, line) => sum + price * items[line]!.quantity, 0))
  const inCash = Math.floor(total / 2)
  const known = way === 'tab' || at % 3 === 0 ? customerAt(at) : null
  return createSale({
    items,
    payments:
      way === 'both'
        ? [
            { methodCode: 'cash', amount: inCash },
            { methodCode: 'pix_manual', amount: roundCurrency(total - inCash) },
          ]
        : [{ methodCode: way === 'tab' ? 'credit_store' : way, amount: total }],
    ...(known && { customerId: known.id, customerName: known.name }),
    ...(way === 'tab' && {
      creditTerms: { adminPin: ownerPin, installments: 1 + (Math.trunc(at / 9) % 3), dueDays: 15 },
    }),
    requestedDocumentType: 'non_fiscal',
    printAfterSale: false,
  } as SalePayload)
}

const customerAt = (at: number) =>
  state.db
    .prepare<[number], { id: number; name: string }>('SELECT id, name FROM customers ORDER BY id LIMIT 1 OFFSET ?')
    .get(Math.trunc(at / 3) % customers.length)!

/** Afterwards the shelves are as full as before, for whoever tries the shop. */
export async function withFullShelves(work: () => Promise<void>): Promise<void> {
  // What a repair took of a size is little, and a sum of sizes cannot be set.
  const simple = 'id NOT IN (SELECT product_id FROM product_variants)'
  const goods = state.db.prepare<[], Good>(`SELECT id, name, price, stock FROM products WHERE ${simple}`).all()
  await work()
  for (const good of goods) {
    const { stock } = state.db.prepare<[number], Good>('SELECT stock FROM products WHERE id = ?').get(good.id)!
    if (stock < good.stock) setStock({ ...good, stock }, good.stock, now())
  }
}
