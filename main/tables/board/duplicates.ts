/*
 * Finds active tables that read as the same number and joins each group into one. Every list of
 * the tables runs it, so it starts with a cheap look for shared numbers and loads bills only if
 * there are some. Each number then yields a merge, or none while two bills are open. All merges
 * are written in one transaction together with their audit entry, and the change is announced
 * after it.
 */
import { roundCurrency } from '../../../common/money'
import { restaurantTables } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { tablesChanged } from '../changed'
import { unlinked } from '../rows'
import type { RestaurantTable } from '../types'
import { standardRestaurantTableNumberR2121 } from './numbers'

/*
 * "Mesa 5" and "Comanda 05" are one table to the people in the room, and an order for "5" must find one. Of two tables with
 * one number one stays, with the guests of either. Two that both have a bill stay apart until one of them is paid: nobody
 * gets somebody else's dishes.
 */

type Candidate = RestaurantTable & { items: number; items_total: number; partials: number; partials_total: number }
/**
 * At most one of the keeper and the duplicates has a bill; join and accountOf rely on that.
 */
type Merge = { number: number; keeper: Candidate; duplicates: Candidate[] }

export function repairDuplicateRestaurantTablesR2121(): { repaired: number; archived: number } {
  const shared = sharedNumbers()
  const tables = shared.length ? candidates() : []
  const merges = shared.flatMap(number => mergeOf(number, tables))
  // Leaving before the transaction keeps a list that has nothing to join from writing.
  if (!merges.length) return { repaired: 0, archived: 0 }
  const stamp = now()
  state.db.transaction(() => {
    for (const merge of merges) join(merge, stamp)
    setSetting('restaurant_tables_duplicates_repaired_r2121', '1')
    const repaired = merges.map(({ number, keeper, duplicates }) => ({
      ...{ number, keeperId: keeper.id, removedIds: duplicates.map(({ id }) => id) },
    }))
    audit(state.currentOperator?.id, 'restaurant_tables.duplicates_repaired', { repaired })
  })()
  tablesChanged('delivery-table-duplicates-repaired', 'da consolidacao de mesas duplicadas')
  return { repaired: merges.length, archived: merges.reduce((sum, { duplicates }) => sum + duplicates.length, 0) }
}

/** Runs before every list, so it reads two columns and is done where each number stands once. */
function sharedNumbers(): number[] {
  const active = statement<Pick<RestaurantTable, 'code' | 'name'>>(
    state.db,
    'SELECT code, name FROM restaurant_tables WHERE active = 1',
  ).all()
  // Tables without a number read as 0 and drop out here, or all of them would be joined into one.
  const numbers = active.map(standardRestaurantTableNumberR2121).filter(Boolean)
  const seen = new Set<number>()
  // The size is read before the number is added, so they are equal only for a number already seen:
  // 5, 7, 5 leaves 5. The outer set is for a number that stands three times or more.
  return [...new Set(numbers.filter(number => seen.size === seen.add(number).size))]
}

/**
 * Archived tables are read too, since one of them may hold the plain number as its code and become
 * the keeper.
 */
const candidates = () =>
  statement<Candidate>(
    state.db,
    `SELECT t.*, (SELECT COUNT(*) FROM restaurant_table_items WHERE table_id = t.id AND status = 'open') AS items,
       (SELECT COALESCE(SUM(total), 0) FROM restaurant_table_items WHERE table_id = t.id AND status = 'open') AS items_total,
       (SELECT COUNT(*) FROM table_partial_payments WHERE table_id = t.id AND ${unlinked}) AS partials,
       (SELECT COALESCE(SUM(amount), 0) FROM table_partial_payments WHERE table_id = t.id AND ${unlinked}) AS partials_total
     FROM restaurant_tables t ORDER BY id`,
  ).all()

const hasBill = ({ items, partials }: Candidate) => items + partials > 0

function mergeOf(number: number, tables: readonly Candidate[]): Merge[] {
  const group = tables.filter(table => standardRestaurantTableNumberR2121(table) === number)
  const active = group.filter(table => table.active === 1)
  // The table whose code is the bare number stays, even an archived one, which join makes active
  // again. Otherwise the busiest active one stays; there is at least one, as the number came from
  // an active table.
  const keeper = group.find(({ code }) => code.trim().toUpperCase() === String(number)) ?? busiest(active)
  const duplicates = active.filter(table => table !== keeper)
  // With two bills there is no merge now; the next list looks again.
  return [keeper, ...duplicates].filter(hasBill).length > 1 ? [] : [{ number, keeper, duplicates }]
}

/**
 * Open items weigh more than payments, and payments more than being occupied. Two items at
 * occupied table 8 give 2,009,992. Between equals the lower id wins.
 */
const score = ({ items, partials, status, id }: Candidate) =>
  items * 1_000_000 + partials * 100_000 + (status === 'available' ? 0 : 10_000) - id

const busiest = (tables: readonly Candidate[]): Candidate =>
  tables.reduce((best, table) => (score(table) > score(best) ? table : best))

function join({ number, keeper, duplicates }: Merge, stamp: string): void {
  const { db } = state
  const at = formatBusinessDateTime(stamp)
  for (const { id } of duplicates) {
    const move = { from: id, to: keeper.id, stamp }
    // Only open items move; those of earlier guests stay with the archived table.
    statement(
      db,
      "UPDATE restaurant_table_items SET table_id = @to, updated_at = @stamp WHERE table_id = @from AND status = 'open'",
    ).run(move)
    statement(
      db,
      `UPDATE table_partial_payments SET table_id = @to, status = 'active', updated_at = @stamp
       WHERE table_id = @from AND ${unlinked}`,
    ).run(move)
    // The sales that stand for partial payments must follow the payments to the kept table, and
    // synced_at is cleared as they have changed.
    statement(
      db,
      "UPDATE sales SET table_id = @to, synced_at = NULL, updated_at = @stamp WHERE table_id = @from AND status = 'table_partial'",
    ).run(move)
    updateRow(db, restaurantTables, id, {
      ...{ active: 0, status: 'available', customer_name: '', total: 0, opened_at: '' },
      ...{ service_charge_amount: 0, remote_order_id: '', updated_at: stamp },
      notes: `Duplicada consolidada na Mesa ${number} em ${at}`,
    })
  }
  const code = String(number)
  // Archived tables count as well. If another row holds the number as its code, the keeper stays
  // with its own code.
  const taken = statement(db, 'SELECT 1 FROM restaurant_tables WHERE code = ? AND id <> ?').get(code, keeper.id)
  updateRow(db, restaurantTables, keeper.id, {
    ...{ code: taken ? keeper.code : code, name: `Mesa ${number}`, active: 1, sort_order: number, updated_at: stamp },
    ...accountOf([keeper, ...duplicates], stamp),
    notes: `Cadastros duplicados consolidados automaticamente em ${at}`,
  })
}

/** Whoever sits there keeps their name, their waiter and the time since when, whichever of the tables they were on. */
function accountOf(tables: readonly Candidate[], stamp: string): Partial<RestaurantTable> {
  const [keeper] = tables as [Candidate]
  // The keeper comes first in the list, so it is asked first whether the guests are its own.
  const guests = tables.find(hasBill)
  if (!guests) return { status: 'available', total: 0, customer_name: '', opened_at: '' }
  const { customer_name, opened_at, waiter_name, order_mode, remote_order_id } = guests
  const { service_charge_enabled, service_charge_percent, service_charge_amount } = guests
  const { opened_by_operator_id, opened_by_operator_name, opened_by_device_id, opened_by_device_name } = guests
  // The whole account comes from the table with the bill, even fields that are empty there. Items
  // of 40 with 10 paid ahead leave a total of 30.
  return {
    status: 'occupied',
    total: Math.max(0, roundCurrency(guests.items_total - guests.partials_total)),
    opened_at: opened_at || stamp,
    ...{ customer_name, waiter_name, order_mode, remote_order_id },
    ...{ service_charge_enabled, service_charge_percent, service_charge_amount },
    ...{ opened_by_operator_id, opened_by_operator_name, opened_by_device_id, opened_by_device_name },
    opened_source: guests.opened_source,
    // A till that shows the table reads it anew.
    content_revision: keeper.content_revision + (guests === keeper ? 0 : 1),
  }
}
