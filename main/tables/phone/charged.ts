import { type Fields, listOf, textOf } from '../../../common/fields'
import { grouped } from '../../../common/grouped'
import { roundCurrency, toCents } from '../../../common/money'
import { resolveRemoteProductReference } from '../../catalog/keys/references'
import { statement } from '../../database/statements'
import { formatBusinessDateTime } from '../../frame/clock'
import { state } from '../../frame/state'
import { quantityOf } from '../../sale/phone/lines'
import { byOwnClock } from '../../server/ahead'
import { settleTable, type TableBill } from '../checkout'
import { closedBy, sameTimeMs } from '../closed-by'
import { openItems, sumOf, unlinkedPartials } from '../open-bill'
import type { RestaurantTable, TableItem } from '../types'

/** A table that was charged on a phone, with its own guests' bill and the products that the phone names. */
export type ChargedTable = {
  code: string
  bill: TableBill
  due: number
  servicePercent: number
  productIds: number[]
}

export function chargedTable({ tableCode, tableName, items }: Fields, soldAt: string): ChargedTable {
  const code = textOf(tableCode)
  const table = statement<Pick<RestaurantTable, 'id' | 'service_charge_enabled' | 'service_charge_percent'>>(
    state.db,
    `SELECT id, service_charge_enabled, service_charge_percent FROM restaurant_tables
     WHERE active = 1 AND code = ? AND code <> ''`,
  ).get(code)
  if (!table)
    throw new Error(
      `A mesa ${code || textOf(tableName) || 'informada'} não existe mais neste Host. A venda continua preservada na Cloud para sincronização.`,
    )
  const servicePercent = table.service_charge_enabled === 1 ? table.service_charge_percent : 0
  const goods = listOf(items).flatMap(item => {
    const product = resolveRemoteProductReference(item, { isSold: true })
    return product ? [{ id: product.id, quantity: quantityOf(item) }] : []
  })
  const productIds = goods.map(({ id }) => id)
  const around = (ms: number) => new Date(Date.parse(byOwnClock(soldAt)) + ms).toISOString()
  const sold = { since: around(-sameTimeMs), until: around(sameTimeMs), goods }
  const bills = billsSince(table.id, sold.since)
  const told = reopenPaid(table.id, sold, bills)
  const open = told ?? openItems(table.id)
  const own = ownDishes(sold, bills, open)
  // A phone whose clock is wrong names a moment at which nothing was there.
  const dishes = own.length ? own : (told ?? [])
  const ahead = unlinkedPartials(table.id)
  const partials = dishes.length < open.length ? ahead.filter(partial => partial.created_at <= sold.until) : ahead
  const bill = { id: table.id, itemIds: dishes.map(({ id }) => id), partials }
  return { code, bill, due: sumOf(dishes), servicePercent, productIds }
}

type Sold = { since: string; until: string; goods: readonly { id: number; quantity: number }[] }

/**
 * That a table was paid may be told before its sale arrives, and says neither when nor for what. Its sale does: the dishes
 * that were closed by that word are open again, and answered, for the sale to take its own.
 */
function reopenPaid(tableId: number, { until, goods }: Sold, bills: readonly ClosedBill[]): TableItem[] | undefined {
  const told = bills.filter(({ chargedAt }) => !chargedAt).map(({ dishes }) => dishes)
  const own =
    told.find(dishes => dishes.some(({ created_at }) => created_at <= until)) ??
    told.find(dishes => dishes.some(({ product_id }) => goods.some(({ id }) => id === product_id)))
  if (!own) return undefined
  const { updated_at: stamp, created_at: since } = own[0]!
  const { db } = state
  statement(
    db,
    "UPDATE restaurant_table_items SET status = 'open' WHERE table_id = ? AND status = 'completed' AND updated_at = ?",
  ).run(tableId, stamp)
  statement(
    db,
    `UPDATE table_partial_payments SET final_sale_id = NULL
     WHERE table_id = ? AND status = 'completed' AND final_sale_id = partial_sale_id AND updated_at = ?`,
  ).run(tableId, stamp)
  statement(
    db,
    "UPDATE restaurant_tables SET status = 'occupied', opened_at = iif(opened_at = '', ?, opened_at) WHERE id = ?",
  ).run(since, tableId)
  return own
}

/** Without a sale it was only told as paid. */
type ClosedBill = { dishes: TableItem[]; chargedAt: string }

/** What was closed at this table since then, the oldest bill first. */
function billsSince(tableId: number, at: string): ClosedBill[] {
  const closed = statement<TableItem>(
    state.db,
    `SELECT * FROM restaurant_table_items WHERE table_id = ? AND status = 'completed' AND updated_at >= ?
     ORDER BY updated_at, created_at, id`,
  ).all(tableId, at)
  return grouped(closed, ({ updated_at }) => updated_at).map(([closedAt, dishes]) => {
    const sale = closedBy(dishes.map(({ id }) => id))
    // A till charges and closes at once, by this clock.
    const chargedAt = !sale || sale.created_at === closedAt ? closedAt : byOwnClock(sale.created_at)
    return { dishes, chargedAt: sale ? chargedAt : '' }
  })
}

/**
 * What the phone has charged. This computer may hear of it hours later, when others sit there: what was entered here since
 * then is theirs, unless the sale names more than was there. Then a phone's order came as late, or its clock is behind.
 */
function ownDishes(
  { since, until, goods }: Sold,
  bills: readonly ClosedBill[],
  open: readonly TableItem[],
): TableItem[] {
  const left = new Map<number | null, number>()
  const add = (id: number | null, quantity: number) => left.set(id, (left.get(id) ?? 0) + quantity)
  for (const { id, quantity } of goods) add(id, quantity)
  const wasThere = ({ created_at }: TableItem) => created_at <= until
  // Others may have charged them, too.
  const charged = bills.filter(({ chargedAt }) => chargedAt >= since).flatMap(({ dishes }) => dishes)
  for (const { product_id, quantity } of [...open, ...charged].filter(wasThere)) add(product_id, -quantity)
  const phonesFirst = open.toSorted((a, b) => Number(!a.remote_order_id) - Number(!b.remote_order_id))
  return phonesFirst.filter(dish => {
    if (wasThere(dish)) return true
    const { product_id, quantity } = dish
    if ((left.get(product_id) ?? 0) < quantity - tiny) return false
    add(product_id, -quantity)
    return true
  })
}

const tiny = 0.0001

export type ChargedBefore = { saleId: number; total: number; says: string }

type LastDish = { id: number; updated_at: string; table_name: string }

const [hourMs, fewMinutesMs] = [3_600_000, 600_000]

/**
 * The sale that had charged the same dishes before the phone's sale arrived; null where none had. Guests of before may have
 * been the last ones that this computer heard of: they paid hours ago, or another sum for other dishes.
 */
export function chargedBefore(table: ChargedTable, phoneTime: string, total: number): ChargedBefore | null {
  const { id, itemIds } = table.bill
  const soldAt = byOwnClock(phoneTime)
  if (itemIds.length) return null
  const dish = statement<LastDish>(
    state.db,
    `SELECT dish.id, dish.updated_at, restaurant_tables.name AS table_name
     FROM restaurant_table_items dish JOIN restaurant_tables ON restaurant_tables.id = dish.table_id
     WHERE table_id = ? AND dish.status = 'completed' AND dish.created_at <= ?
     ORDER BY dish.created_at DESC, dish.id DESC LIMIT 1`,
  ).get(id, soldAt)
  const sale = dish && closedBy([dish.id])
  if (!sale?.live) return null
  const apart = Math.abs(Date.parse(sale.created_at) - Date.parse(soldAt))
  const rest = roundCurrency(sale.total - sale.ahead)
  const sameSum = [sale.total, rest].some(sum => toCents(sum) === toCents(total))
  if (apart >= hourMs || !(sameSum || (apart < fewMinutesMs && hasDishOf(table, dish!)))) return null
  return {
    saleId: sale.id,
    // Of the rest of a bill, with what had been paid ahead.
    total: toCents(total) === toCents(sale.total) ? sale.total : roundCurrency(total + sale.ahead),
    says: `A conta de ${dish!.table_name} já estava paga pela venda ${sale.number}.`,
  }
}

/** Whether the phone has charged something of the bill that ended with this dish. */
const hasDishOf = ({ bill, productIds }: ChargedTable, { updated_at }: LastDish): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM restaurant_table_items WHERE table_id = ? AND status = 'completed' AND updated_at = ?
       AND product_id IN (SELECT value FROM json_each(?))`,
  ).get(bill.id, updated_at, JSON.stringify(productIds)) !== undefined

/** Frees the table, unless others have ordered there since. Answers whether it is free. */
export function closeTable(
  { bill }: ChargedTable,
  sale: { id: number; soldAt: string },
  operator: { name: string; username: string },
  stamp: string,
): boolean {
  settleTable(bill, sale.id, operator, stamp)
  const { changes } = statement(
    state.db,
    `UPDATE restaurant_tables SET notes = ?, opened_by_operator_id = '', opened_by_operator_name = '',
       opened_by_device_id = '', opened_by_device_name = '', opened_source = 'windows'
     WHERE id = ? AND status = 'available'`,
  ).run(
    `Comanda cobrada no Android por ${operator.name || 'Operador'} em ${formatBusinessDateTime(sale.soldAt)}`,
    bill.id,
  )
  return changes > 0
}
