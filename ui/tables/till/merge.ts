import { type Fields, idOf, listOf, numberOf, positive, textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { lineTotal } from '../../../common/pricing/totals'
import { isInKitchen } from '../../../common/selling/kitchen'
import type { CartLine, CheckoutCustomer } from '../../../common/selling/sale'
import type { PaidTabLine, TablePartialSummary } from '../../../main/tables/types'
import { sourceItemsToCartLines } from '../../checkout/documents/load/lines'
import { withReturnableLines } from '../../pos/cart/returnable-lines'
import { emptySaleDraft } from '../../pos/drafts'
import { pos } from '../../pos/state'
import type { SaleDraft } from '../../pos/types'
import { tableNameOf } from '../words'

/** A table's account as it is stored, its lines with the products that they mean. */
export type ReadTable = { account: TablePartialSummary; items: readonly Fields[] }

/** A dish that was typed here and stored, though the answer never came. */
const isUnheard = (line: CartLine, row: PaidTabLine) =>
  !idOf(line.table_item_id) && line.table_added_at === row.created_at && idOf(line.id) === idOf(row.product_id)

/** A guest has paid for it already: no bill without it is ever stored. */
const fallsShort = (line: CartLine | undefined, { paid_amount }: PaidTabLine) =>
  toCents(paid_amount) > toCents(line ? lineTotal(line.price, line.quantity) : 0) + 2

/** What was typed for the guests of a bill that others have closed, and was not on it: it is still to be paid. */
export const leftUnpaid = ({ cart, tableSavePending }: SaleDraft): CartLine[] =>
  tableSavePending ? cart.filter(line => !idOf(line.table_item_id)) : []

/**
 * The stored bill with what was typed here and is not stored yet. Others serve the same table: what they brought comes in,
 * and nothing typed is lost.
 */
export function mergedDraft(draft: SaleDraft, { account, items }: ReadTable): SaleDraft {
  const { table } = account
  const known = new Set(draft.tableKnownItemIds)
  const sameGuests = draft.tableId !== '' && (!known.size || account.items.some(({ id }) => known.has(id)))
  const own = sameGuests ? draft : nextBill(draft, account)
  const label = tableNameOf(table)
  const pending = own.tableSavePending
  const read = items.length
    ? sourceItemsToCartLines(items, { label, products: pos().products, tableId: String(table.id) })
    : []
  const stored = account.items.flatMap((row, at) => {
    const mine = own.cart.find(line => idOf(line.table_item_id) === row.id || isUnheard(line, row))
    if (fallsShort(mine, row)) return read[at]!
    if (mine && (pending || isSameOrder(mine, row))) return { ...mine, table_item_id: row.id }
    // Taken off here, and not yet there.
    if (!mine && pending && known.has(row.id)) return []
    return read[at]!
  })
  const taken = new Set(stored.map(({ table_item_id }) => idOf(table_item_id)))
  const typed = own.cart.filter(
    line => !idOf(line.table_item_id) && !stored.some(one => one.line_key === line.line_key),
  )
  return {
    ...own,
    cart: withReturnableLines([...stored, ...typed]),
    customer: customerOf(own.customer, textOf(table.customer_name)),
    fulfillmentType: 'table',
    tableId: String(table.id),
    tableName: label,
    tablePartialPaid: positive(account.partial_paid),
    tableServerTotal: positive(account.remaining),
    tableRevision: numberOf(table.content_revision),
    tableKnownItemIds: account.items.flatMap(({ id }) => (taken.has(id) || known.has(id) ? id : [])),
    kitchenSent: account.items.length > 0 && account.items.every(isInKitchen),
  }
}

/** None of the goods that this tab knows stand on its table any more: other guests' do, or nobody's. */
function nextBill(draft: SaleDraft, { table, items }: TablePartialSummary): SaleDraft {
  const next = { ...emptySaleDraft(), tableId: String(table.id) }
  const cart = items.length || draft.tableId !== next.tableId ? [] : leftUnpaid(draft)
  return cart.length ? { ...next, cart, customer: draft.customer, tableSavePending: true } : next
}

const isSameOrder = (line: CartLine, row: PaidTabLine) =>
  line.quantity === row.quantity && line.price === row.unit_price && textOf(line.notes) === textOf(row.notes)

/** Whoever was chosen from the shop's customers here stays; else it is the name that the table was given. */
const customerOf = (chosen: CheckoutCustomer, name: string): CheckoutCustomer =>
  idOf(chosen.id) || textOf(chosen.name) || !name ? chosen : { ...chosen, name }

export const itemsOf = (account: TablePartialSummary): Fields[] => listOf(account.items)
