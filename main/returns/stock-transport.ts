import { historySyncEnabled } from '../computer/history-sync'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/** In an event whose goods are told as movements: it moves nothing itself. */
export const asMovements = { stockTransport: 'stock_movements' } as const

/**
 * How the other computers hear of a return's goods. Usually from its events; where the shop keeps its history to itself
 * these wait, perhaps for ever, so the goods travel as movements. What began so goes on so.
 */
export const goodsTravelAsMovements = (returnSyncUuid: string): boolean =>
  !historySyncEnabled() ||
  statement(
    state.db,
    `SELECT 1 FROM product_return_outbox WHERE return_sync_uuid = ? AND action = 'return.record'
       AND iif(json_valid(payload_json), payload_json ->> 'stockTransport', NULL) = '${asMovements.stockTransport}'`,
  ).get(returnSyncUuid) !== undefined
