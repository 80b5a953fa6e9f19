/*
 * Brings one cloud row about owed containers into `customer_returnables`. A stored record is found
 * by either of its two ids and updated, unless the page lists it as changed here. For a new one
 * the customer and both products are looked up first, and a lookup that finds nothing ends in a
 * `missing` answer before anything is written. Both paths take quantities, status and times from
 * `stateOf`, while names, links and the sale line are set at insertion and then stay.
 */
import { parseDateOnly } from '../../../../common/dates'
import { type Fields, isSet, positive } from '../../../../common/fields'
import { customerReturnables } from '../../../database/schema/customers'
import { statement } from '../../../database/statements'
import { insertRow, updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { returnCustomerKey } from '../../keys'
import type { CustomerReturnable } from '../../records'
import { customerOf } from './customers'
import { identityOf, numberIn, originOf, syncedAt, textIn } from './fields'
import { productByKey, saleIdOf } from './known'
import type { Page, Taken } from './page'

export const obligationIdentity = (row: Fields): string => identityOf(row, 'obligation_id')

/** Takes in what a customer owes of containers, as the cloud has it. */
export function takeObligation(row: Fields, page: Page): Taken {
  const identity = obligationIdentity(row)
  // Without a `local_uuid` the name is built from the identity, so the same row gives the same
  // name each time: `o-1` becomes `cloud-obligation-o-1`.
  const localUuid = textIn(row, 'local_uuid') || `cloud-obligation-${identity}`
  const stored = statement<CustomerReturnable>(
    state.db,
    'SELECT * FROM customer_returnables WHERE sync_uuid = ? OR local_uuid = ?',
  ).get(identity, localUuid)
  if (!stored) return insertObligation(row, { identity, localUuid }, page)
  // The stored `sync_uuid` is asked for, not the row's identity, because the match may have come
  // through `local_uuid`. The whole row is then passed over, yet it counts as known.
  if (page.changedHere.has(stored.sync_uuid)) return 'known'

  const now = stateOf(row, page.stamp)
  // Settling times that are stored here stand, so a later row, or the page's stamp in its place,
  // does not move them. A due date gives way to the row's, but is not emptied by a row without
  // one.
  updateRow(state.db, customerReturnables, stored.id!, {
    ...now,
    due_date: now.due_date || stored.due_date,
    returned_at: stored.returned_at ?? now.returned_at,
    cancelled_at: stored.cancelled_at ?? now.cancelled_at,
    ...syncedAt(page.stamp),
    updated_at: textIn(row, 'updated_at') || page.stamp,
  })
  return 'known'
}

function stateOf(row: Fields, stamp: string) {
  // An absent or unlisted word becomes `pending`; `settled` and `returned` both become `returned`.
  const status = statuses[textIn(row, 'status', 'obligation_status').toLowerCase()] ?? 'pending'
  const deposit = numberIn(row, 'deposit_unit_amount')
  // Only the time that belongs to the status falls back to `settled_at` and then to the stamp. A
  // settled row with `settled_at` alone gets that as `returned_at`, while its `cancelled_at` stays
  // null.
  const when = (wanted: string, name: string) =>
    status === wanted ? textIn(row, name, 'settled_at') || stamp : textIn(row, name) || null
  return {
    quantity_expected: numberIn(row, 'quantity_expected', 'quantity_issued') ?? 0,
    quantity_returned: numberIn(row, 'quantity_returned') ?? 0,
    status,
    due_date: parseDateOnly(textIn(row, 'due_date')),
    deposit_unit_amount: positive(deposit),
    deposit_mode: textIn(row, 'deposit_mode') === 'unpaid' ? 'unpaid' : 'paid',
    inventory_issued: isSet(row.inventory_issued ?? row.inventoryIssued) ? 1 : 0,
    returned_at: when('returned', 'returned_at'),
    cancelled_at: when('cancelled', 'cancelled_at'),
  }
}

const statuses: Record<string, string> = {
  cancelled: 'cancelled',
  settled: 'returned',
  returned: 'returned',
  partial: 'partial',
}

function insertObligation(
  row: Fields,
  { identity, localUuid }: { identity: string; localUuid: string },
  page: Page,
): Taken {
  // The answer names the first thing lacking, in the order customer, source product, container.
  const customer = customerOf(row)
  if (!customer) return { missing: 'customer_key' }
  const source = productByKey(textIn(row, 'source_product_catalog_key', 'sale_item_key'))
  if (!source) return { missing: 'source_product_catalog_key' }
  const container = productByKey(textIn(row, 'return_product_catalog_key', 'catalog_key'))
  if (!container) return { missing: 'return_product_catalog_key' }

  const { stamp } = page
  const saleId = saleIdOf(row)
  const createdAt = textIn(row, 'created_at', 'issued_at') || stamp
  // A sale that is not here does not stop the record: `sale_id` and `sale_item_id` stay null, and
  // `sale_sync_uuid` still holds the cloud's reference. `freeLineOf` passes over lines taken by
  // earlier rows, so rows of one sale must be inserted one after another.
  insertRow(state.db, customerReturnables, {
    local_uuid: localUuid,
    sync_uuid: identity,
    sale_id: saleId,
    sale_item_id: saleId && freeLineOf(saleId, source.id, container.id),
    sale_sync_uuid: textIn(row, 'sale_sync_uuid', 'sale_uuid'),
    customer_id: customer.id,
    customer_key: returnCustomerKey(customer),
    customer_name: textIn(row, 'customer_name') || customer.name,
    customer_document: textIn(row, 'customer_document') || customer.document || '',
    customer_phone: textIn(row, 'customer_phone') || customer.whatsapp || customer.phone || '',
    source_product_id: source.id,
    source_product_name: textIn(row, 'source_product_name') || source.name,
    return_product_id: container.id,
    return_product_catalog_key: container.cloud_sync_key ?? '',
    return_product_name: textIn(row, 'return_product_name', 'product_name') || container.name,
    unit: textIn(row, 'unit') || container.unit || 'UN',
    ...stateOf(row, stamp),
    created_by_name: textIn(row, 'created_by_name'),
    ...originOf(row),
    ...syncedAt(stamp),
    created_at: createdAt,
    updated_at: textIn(row, 'updated_at') || stamp,
  })
  return 'new'
}

/** Two lines of a sale may be of the same product, and each has crates of its own. */
const freeLineOf = (saleId: number, sourceId: number, containerId: number): number | null =>
  statement<{ id: number }>(
    state.db,
    `SELECT i.id FROM sale_items i WHERE i.sale_id = ? AND i.product_id = ? AND NOT EXISTS
       (SELECT 1 FROM customer_returnables c WHERE c.sale_item_id = i.id AND c.return_product_id = ?)
     ORDER BY i.id LIMIT 1`,
  ).get(saleId, sourceId, containerId)?.id ?? null
