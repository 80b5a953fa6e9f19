/*
 * Writes one return of the cloud's answer to `product_returns`, together with its items.
 * `takeReturn` looks for a stored record by either id and then inserts, updates or leaves it alone
 * when it has unsent changes. An insertion first finds the product and container record of each
 * goods item, so a return that lacks one leaves no half of itself behind. Status and totals are
 * read the same way for both paths, and the page's shared item count grows with each insertion.
 */
import { type Fields, listOf } from '../../../../common/fields'
import { decimals } from '../../../../common/pricing/rounding'
import { productReturns } from '../../../database/schema/customers'
import { statement } from '../../../database/statements'
import { insertRow, updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { returnCustomerKey } from '../../keys'
import type { ProductReturn } from '../../records'
import { customerOf } from './customers'
import { identityOf, numberIn, originOf, syncedAt, textIn } from './fields'
import { insertItem, itemState, kindOf, obligationOf } from './items'
import { type KnownProduct, productByKey, saleIdOf } from './known'
import type { Page, Taken } from './page'

export const returnIdentity = (row: Fields): string => identityOf(row, 'return_id')

/** Takes in a return as the cloud has it. Its stock comes with the catalog and never from here. */
export function takeReturn(row: Fields, page: Page): Taken {
  const identity = returnIdentity(row)
  const localUuid = textIn(row, 'local_uuid') || `cloud-return-${identity}`
  const stored = statement<ProductReturn>(
    state.db,
    'SELECT * FROM product_returns WHERE sync_uuid = ? OR local_uuid = ?',
  ).get(identity, localUuid)
  if (!stored) return insertReturn(row, { identity, localUuid }, page)
  // A return with unsent changes keeps its header and its items as they are. The answer is `known`
  // either way, so the caller cannot tell from it whether anything was written.
  if (!page.changedHere.has(stored.sync_uuid)) updateReturn(stored, row, page.stamp)
  return 'known'
}

function stateOf(row: Fields, stamp: string) {
  const cancelled = textIn(row, 'status') === 'cancelled'
  // Empty text and the word `none` mean the same, and both give way to the default used here:
  // `not_requested` for the refund, `separate` for the fiscal side.
  const own = (value: string, none: string) => (value && value !== 'none' ? value : none)
  return {
    status: cancelled ? 'cancelled' : 'active',
    refund_status: own(textIn(row, 'refund_status'), 'not_requested'),
    fiscal_status: own(textIn(row, 'fiscal_status'), 'separate'),
    reason_notes: textIn(row, 'reason_notes', 'reason'),
    cancelled_at: textIn(row, 'cancelled_at') || (cancelled ? stamp : null),
    cancelled_by_name: textIn(row, 'cancelled_by_name', 'cancelled_by'),
    cancellation_reason: textIn(row, 'cancellation_reason', 'cancel_reason'),
    ...totalsOf(row),
  }
}

function totalsOf(row: Fields) {
  const items = listOf(row.items)
  // Fractions such as 0.1 + 0.2 add up to 0.30000000000000004, so the sum is rounded to six
  // places. An item without a quantity counts as 0.
  const sum = (wanted: (item: Fields) => boolean) =>
    decimals(
      items.filter(wanted).reduce((total, item) => total + (numberIn(item, 'quantity') ?? 0), 0),
      6,
    )
  // An item that says nothing of its quarantine still counts as waiting in it.
  const isPending = (item: Fields) => (textIn(item, 'quarantine_status') || 'pending') === 'pending'
  // A total given by the row wins, even when it is 0, because `??` gives way to null and undefined
  // alone. Otherwise the items are added up: 2 to restock, 1 lost and 1 in open quarantine make 4,
  // 2, 1 and 1. The loss cost is not added up from items and falls back to 0.
  return {
    total_quantity: numberIn(row, 'total_quantity') ?? sum(() => true),
    restock_quantity: numberIn(row, 'restock_quantity') ?? sum(item => kindOf(item) === 'restock'),
    loss_quantity:
      numberIn(row, 'loss_quantity') ?? sum(item => ['loss', 'internal_adjustment'].includes(kindOf(item))),
    quarantine_quantity:
      numberIn(row, 'quarantine_quantity') ?? sum(item => kindOf(item) === 'quarantine' && isPending(item)),
    total_loss_cost: numberIn(row, 'total_loss_cost') ?? 0,
  }
}

function updateReturn(stored: ProductReturn, row: Fields, stamp: string): void {
  const { db } = state
  const now = stateOf(row, stamp)
  const updatedAt = textIn(row, 'updated_at') || stamp
  // Others know only that it was settled; here lies how.
  const settledHere = statement(db, 'SELECT 1 FROM sale_return_financials447 WHERE return_id = ?').get(stored.id)
  // The two sides win in different places. Notes and the cancellation reason come from the cloud
  // when it has them, while the time and name of a cancellation stay as first stored.
  updateRow(db, productReturns, stored.id!, {
    ...now,
    refund_status: settledHere ? stored.refund_status : now.refund_status,
    reason_notes: now.reason_notes || stored.reason_notes,
    cancelled_at: stored.cancelled_at ?? now.cancelled_at,
    cancelled_by_name: stored.cancelled_by_name || now.cancelled_by_name,
    cancellation_reason: now.cancellation_reason || stored.cancellation_reason,
    ...syncedAt(stamp),
    updated_at: updatedAt,
  })
  // Only what may be decided after the return was made is written: destination, quarantine, loss
  // and resolution. Product and quantity stay, and an item that is not stored here changes no
  // line, since nothing is inserted.
  const update = statement(
    db,
    `UPDATE product_return_items SET destination = @destination, inventory_origin = @inventory_origin,
       quarantine_status = @quarantine_status, loss_amount = @loss_amount, resolved_at = @resolved_at,
       resolved_by_name = @resolved_by_name, resolution_notes = @resolution_notes, updated_at = @updatedAt
     WHERE return_id = @id AND item_sync_uuid = @uuid`,
  )
  for (const item of listOf(row.items)) {
    const uuid = textIn(item, 'item_sync_uuid', 'item_key')
    // An empty uuid would match each line of this return whose own `item_sync_uuid` is empty, so
    // such items are passed over.
    if (uuid) update.run({ ...itemState(item), uuid, id: stored.id, updatedAt })
  }
}

function insertReturn(
  row: Fields,
  { identity, localUuid }: { identity: string; localUuid: string },
  page: Page,
): Taken {
  const { db } = state
  // Money alone came back for a service: no goods are to be found for it.
  const items = listOf(row.items).filter(item => textIn(item, 'local_destination', 'destination') !== 'financial_only')
  const lines: { item: Fields; product: KnownProduct; returnableId: number | null }[] = []
  for (const item of items) {
    const product = productByKey(textIn(item, 'product_catalog_key', 'catalog_key'))
    if (!product) return { missing: 'product_catalog_key' }
    // Null and undefined differ here. Null goes on as a line without a container record, while
    // undefined stops the whole return until that record is here.
    const returnableId = obligationOf(item)
    if (returnableId === undefined) return { missing: 'obligation_id' }
    lines.push({ item, product, returnableId })
  }

  const { stamp } = page
  // Unlike a container that is owed, a return is taken in without a known customer. It then keeps
  // the key and name that the row gives.
  const customer = customerOf(row)
  const returnedAt = textIn(row, 'created_at', 'returned_at') || stamp
  const reasonCode = textIn(row, 'reason_code') || 'other'
  // A row without a number gets `CLOUD-` and the first 12 characters of its identity. If the
  // number is already used here, `freeNumber` takes `CLOUD-` with the whole identity instead.
  const id = insertRow(db, productReturns, {
    local_uuid: localUuid,
    sync_uuid: identity,
    return_number: freeNumber(textIn(row, 'return_number') || `CLOUD-${identity.slice(0, 12)}`, identity),
    return_type: textIn(row, 'return_type') || 'customer',
    customer_id: customer?.id ?? null,
    customer_key: customer ? returnCustomerKey(customer) : textIn(row, 'customer_key'),
    customer_name: textIn(row, 'customer_name') || customer?.name || '',
    customer_document: textIn(row, 'customer_document'),
    customer_phone: textIn(row, 'customer_phone'),
    sale_id: saleIdOf(row),
    sale_sync_uuid: textIn(row, 'sale_sync_uuid', 'sale_uuid'),
    reason_code: reasonCode,
    operator_name: textIn(row, 'operator_name'),
    operator_role: textIn(row, 'operator_role'),
    approved_by_name: textIn(row, 'approved_by_name'),
    voucher_mark: textIn(row, 'voucher_mark'),
    ...stateOf(row, stamp),
    ...originOf(row),
    ...syncedAt(stamp),
    created_at: returnedAt,
    updated_at: textIn(row, 'updated_at') || stamp,
  })
  // The items come after the header because they need its new `id`.
  for (const line of lines) insertItem(line, { id, reasonCode, returnedAt, stamp })
  page.itemsInserted += lines.length
  return 'new'
}

/** Registers number their returns on their own. */
const freeNumber = (number: string, identity: string): string =>
  statement(state.db, 'SELECT 1 FROM product_returns WHERE return_number = ?').get(number)
    ? `CLOUD-${identity}`
    : number
