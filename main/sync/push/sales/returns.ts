import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { type SaleStockMovement, variantKey } from '../../../../common/selling/sale-movements'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'

type Event = { event_uuid: string; return_sync_uuid: string; action: string; payload_json: string }
type Item = Fields & { item_sync_uuid: string; quantity: number; stock_delta: number; catalogKey: string }
export type ReturnMovement = Pick<SaleStockMovement, 'movementKey' | 'catalogKey' | 'variantKey' | 'delta'>

/** What came back, or went again, by returns that the cloud has not confirmed. */
export function unsentReturnMovements(): ReturnMovement[] {
  const events = statement<Event>(
    state.db,
    `SELECT event_uuid, return_sync_uuid, action, payload_json FROM product_return_outbox
     WHERE status IN ('pending', 'failed') AND action LIKE 'return.%' ORDER BY id`,
  ).all()
  return events.flatMap(event => movementsOf(event, storedRecord(event.payload_json)))
}

/** As each event says it, for a later one of the same return may wait beside it. */
function movementsOf({ event_uuid, return_sync_uuid, action }: Event, told: Fields): ReturnMovement[] {
  if (told.stockTransport) return []
  const move = (item: Fields, delta: number) => ({
    movementKey: `return:${event_uuid}:${textOf(item.itemKey ?? item.item_sync_uuid)}`,
    catalogKey: textOf(item.catalogKey),
    variantKey: variantKey(item),
    delta,
  })
  if (action === 'return.record') return listOf(told.items).map(item => move(item, numberOf(item.stockDelta)))
  const items = itemsOf(return_sync_uuid)
  if (action === 'return.cancel') return items.map(item => move(item, -item.stock_delta))
  return items
    .filter(item => told.resolution === 'restock' && item.item_sync_uuid === told.itemKey)
    .map(item => move(item, item.quantity))
}

const itemsOf = (returnSyncUuid: string): Item[] =>
  statement<Item>(
    state.db,
    `SELECT i.item_sync_uuid, i.quantity, i.stock_delta, p.cloud_sync_key AS catalogKey, v.name AS variant_name,
       v.sku AS variant_sku, v.barcode AS variant_barcode
     FROM product_returns r CROSS JOIN product_return_items i ON i.return_id = r.id
       JOIN products p ON p.id = i.product_id LEFT JOIN product_variants v ON v.id = i.variant_id
     WHERE r.sync_uuid = ? ORDER BY i.id`,
  ).all(returnSyncUuid)

/** Whether a return that waits concerns a stock which the next upload of the catalog replaces. */
export const returnsOfCountedGoods = (): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM product_return_outbox o CROSS JOIN product_returns r ON r.sync_uuid = o.return_sync_uuid
       CROSS JOIN product_return_items i ON i.return_id = r.id CROSS JOIN products p ON p.id = i.product_id
     WHERE o.status IN ('pending', 'failed') AND (p.cloud_stock_force = 1 OR COALESCE(p.cloud_revision, 0) <= 0) LIMIT 1`,
  ).get() !== undefined
