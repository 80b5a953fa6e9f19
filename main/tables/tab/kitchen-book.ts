import { decimals } from '../../../common/pricing/rounding'
import { dishName } from '../../../common/selling/kitchen'
import { productsByIds } from '../../catalog/product-rows'
import type { Db } from '../../database/connection'
import { restaurantTableItems } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { missedTicket } from '../../kitchen/missed-ticket'
import type { KitchenItem } from '../../kitchen/order'
import { type KitchenPrinter, kitchenPrinters } from '../../kitchen/print-order'
import { neverResent } from '../../printing/pipeline/driver-route'
import type { TableItem } from '../types'

/*
 * The book of what the kitchen has of each dish on paper, for each of its printers: every dish comes out once, however
 * often its table is saved, and what a printer failed on goes out again to that printer alone.
 */

type Slot = KitchenPrinter['slot']
type Paper = Record<Slot, number>
type Dish = { row: TableItem; quantity: number }
type Ticket = { db: Db; slot: Slot; dishes: Dish[] }

/** Tickets that a printer has not answered for yet. */
const underway = new Set<Ticket>()

function paperOf({ quantity, kitchen_quantity, kitchen_ahead }: TableItem): Paper {
  const both = kitchen_quantity ?? quantity
  return { 1: both + Math.max(0, kitchen_ahead), 2: both + Math.max(0, -kitchen_ahead) }
}

/** How much of a dish is on paper in the kitchen, at whichever printer. */
export const inKitchen = (row: TableItem): number => Math.max(...Object.values(paperOf(row)))

const columnsOf = (paper: Paper) => ({
  kitchen_quantity: Math.min(paper[1], paper[2]),
  kitchen_ahead: decimals(paper[1] - paper[2], 3),
})

/**
 * What a row says of the kitchen when it is saved with this quantity. What was taken off is forgotten: ordered again, it is
 * cooked again. A printer that the shop doesn't have misses nothing.
 */
export function kitchenColumns(quantity: number, stored: TableItem | null, printers: readonly Slot[]) {
  const before = stored ? paperOf(stored) : { 1: 0, 2: 0 }
  const now = (slot: Slot) => (printers.includes(slot) ? Math.min(before[slot], quantity) : quantity)
  return columnsOf({ 1: now('1'), 2: now('2') })
}

export const kitchenSlots = (): Slot[] => kitchenPrinters().map(({ slot }) => slot)

function lackingAt(slot: Slot, rows: readonly TableItem[]): Dish[] {
  const coming = new Map<number, number>()
  for (const ticket of underway)
    if (ticket.slot === slot && ticket.db === state.db)
      for (const { row, quantity } of ticket.dishes) coming.set(row.id, (coming.get(row.id) ?? 0) + quantity)
  return rows
    .map(row => ({ row, quantity: decimals(row.quantity - paperOf(row)[slot] - (coming.get(row.id) ?? 0), 3) }))
    .filter(({ quantity }) => quantity > 0)
}

/** The dishes that a printer still has to get, but for those that are on their way to it. */
export const lackingDishes = (rows: readonly TableItem[]): number =>
  new Set(kitchenSlots().flatMap(slot => lackingAt(slot, rows).map(({ row }) => row.id))).size

type Print<Result> = (items: KitchenItem[], printerSlot: Slot) => Promise<Result>

/**
 * Gives each printer what it lacks of these rows, both at once. Who is at the till hears of a ticket that failed; `place`
 * says where its guests sit.
 */
export const sendToKitchen = <Result>(
  rows: readonly TableItem[],
  place: string,
  print: Print<Result>,
): Promise<Result>[] =>
  kitchenSlots().flatMap(slot => {
    const dishes = lackingAt(slot, rows)
    return dishes.length ? [sent({ db: state.db, slot, dishes }, place, print)] : []
  })

async function sent<Result>(ticket: Ticket, place: string, print: Print<Result>): Promise<Result> {
  const { slot, dishes } = ticket
  const items = itemsOf(dishes)
  const tell = missedTicket(place, items)
  underway.add(ticket)
  try {
    const result = await print(items, slot)
    note(ticket)
    return result
  } catch (error) {
    // Paper that may be out is looked for in the kitchen, not cooked a second time.
    if (neverResent(error)) note(ticket)
    tell(error)
    throw error
  } finally {
    underway.delete(ticket)
  }
}

/** The rows may have changed while the paper came out, or be gone. */
function note({ db, slot, dishes }: Ticket): void {
  if (!state.databaseOpen || state.db !== db) return
  const find = statement<TableItem>(db, 'SELECT * FROM restaurant_table_items WHERE id = ?')
  const write = db.transaction(() => {
    for (const { row, quantity } of dishes) {
      const now = find.get(row.id)
      if (!now) continue
      const paper = paperOf(now)
      paper[slot] = Math.min(now.quantity, decimals(paper[slot] + quantity, 3))
      updateRow(db, restaurantTableItems, now.id, columnsOf(paper))
    }
  })
  quietly('Anotação do que saiu na cozinha', write)
}

function itemsOf(dishes: readonly Dish[]): KitchenItem[] {
  const products = productsByIds(dishes.map(({ row }) => row.product_id ?? 0))
  return dishes.map(({ row, quantity }) => ({
    name: dishName(row.item_name, row, products.get(row.product_id ?? 0)),
    quantity,
    unit: row.unit,
    notes: row.notes ?? '',
    total: decimals(quantity * row.unit_price, 2),
  }))
}
