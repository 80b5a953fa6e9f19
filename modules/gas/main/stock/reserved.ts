import { availableBase, productPackageInfo } from '../../../../common/pricing/package'
import { productById } from '../../../../main/catalog/product-rows'
import type { Db } from '../../../../main/database/connection'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { isBoundByStock } from '../../../../main/sale/stock/stock-policy'
import type { ReservedLine } from '../records'
import { deliveryStock524 } from './units'

/**
 * What unpaid orders hold, line by line: a paid one took it already. Few orders are open and many have no sale: the plus
 * keeps the search away from the index of sales.
 */
export function orderLines(chosen: string): string {
  const holds = `${chosen} AND +o.sale_id IS NULL AND o.id <> @order`
  return `SELECT i.order_id, i.product_id, i.variant_id, i.quantity
    FROM gas_orders522 o CROSS JOIN gas_order_items522 i ON i.order_id = o.id WHERE ${holds} AND o.checkout_json = ''
    UNION ALL SELECT r.order_id, r.product_id, r.variant_id, r.quantity
    FROM gas_orders522 o CROSS JOIN gas_stock_reservations524 r ON r.order_id = o.id WHERE ${holds}`
}

/**
 * What orders that nobody has paid yet hold of the stock. One whose containers were away when they were counted holds none,
 * and takes nothing off what others hold. The company may be another one than the open one, whose file never had deliveries.
 */
export function reservedStock(db: Db, exceptOrder = 0): ReservedLine[] {
  const isThere = statement(db, "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = 'gas_orders522'").get()
  if (!isThere) return []
  return statement<ReservedLine>(
    db,
    `SELECT product_id, variant_id, SUM(quantity) AS quantity
     FROM (SELECT product_id, variant_id, SUM(quantity) AS quantity
       FROM (${orderLines("o.status IN ('waiting', 'in_transit')")})
       GROUP BY order_id, product_id, variant_id HAVING SUM(quantity) > 0)
     GROUP BY product_id, variant_id`,
  ).all({ order: exceptOrder })
}

type Shelf = { productId: number; name: string; stock: number }

/** Without what was poured from the bottle that is open. */
function productOnShelf(id: number): Shelf | undefined {
  const product = productById(id)
  return (
    product && {
      productId: id,
      name: product.name,
      stock: plain(availableBase(product) / productPackageInfo(product).capacityBase),
    }
  )
}
const sizeOnShelf = (id: number) =>
  statement<Shelf>(state.db, 'SELECT product_id AS productId, name, stock FROM product_variants WHERE id = ?').get(id)

/** Whether there are fewer than that. A shelf that nobody counts holds nothing back, and nothing is missing there. */
const fallsShort = ({ productId, stock }: Shelf, wanted: number): boolean => wanted > stock && isBoundByStock(productId)

function sums(lines: readonly ReservedLine[], key: 'product_id' | 'variant_id'): Map<number, number> {
  const all = new Map<number, number>()
  for (const line of lines) if (line[key]) all.set(line[key], (all.get(line[key]) ?? 0) + line.quantity)
  return all
}

/** Of the goods and sizes that a sale asks for those that orders hold as well. */
function contested(lines: readonly ReservedLine[], held: readonly ReservedLine[], key: 'product_id' | 'variant_id') {
  const reserved = sums(held, key)
  return [...sums(lines, key)].flatMap(([id, asked]) =>
    reserved.has(id) ? [{ id, asked, reserved: reserved.get(id)! }] : [],
  )
}

const tolerance = 0.000001

/** Keeps what was promised to customers from being sold over the counter. Runs inside the sale's transaction. */
export function assertUnreservedStock(lines: readonly SaleLine[]): void {
  const held = reservedStock(state.db)
  if (!held.length) return
  const taken = deliveryStock524(lines)
  for (const { id, asked, reserved } of contested(taken, held, 'product_id')) {
    const product = productOnShelf(id)
    if (product && fallsShort(product, asked + reserved - tolerance))
      throw new Error(
        `Estoque de ${product.name} reservado para entregas. Disponível: ${Math.max(0, plain(product.stock - reserved))}.`,
      )
  }
  for (const { id, asked, reserved } of contested(taken, held, 'variant_id')) {
    const size = sizeOnShelf(id)
    if (size && fallsShort(size, asked + reserved - tolerance))
      throw new Error(`A apresentação ${size.name} está reservada para entregas.`)
  }
}

/** Without the tail that sums of fractions leave. */
const plain = (amount: number) => Number(amount.toFixed(6))

/** Lets an order promise only what is there and promised to nobody else. Runs inside the order's transaction. */
export function validateAvailability(lines: readonly ReservedLine[], order = 0): void {
  const all = [...reservedStock(state.db, order), ...lines]
  const [byProduct, bySize] = [sums(all, 'product_id'), sums(all, 'variant_id')]
  for (const id of sums(lines, 'product_id').keys()) {
    const product = productOnShelf(id)
    if (!product || fallsShort(product, plain(byProduct.get(id)!)))
      throw new Error(
        `Estoque disponível insuficiente para ${product?.name ?? 'o produto'}. Confira as reservas em outras entregas.`,
      )
  }
  for (const id of sums(lines, 'variant_id').keys()) {
    const size = sizeOnShelf(id)
    if (!size || fallsShort(size, plain(bySize.get(id)!)))
      throw new Error('Estoque insuficiente para a apresentação selecionada.')
  }
}
