import { randomUUID } from 'node:crypto'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { asMovements, goodsTravelAsMovements } from './stock-transport'

export type ReturnEvent = {
  /** An event is written once, however often it is told. */
  eventUuid?: string
  /** Of the return, or of what a customer owes. */
  returnSyncUuid?: string
  action:
    | 'obligation.upsert'
    | 'obligation.cancel'
    | 'obligation.discard'
    | 'return.record'
    | 'return.cancel'
    | 'return.quarantine.resolve'
  payload?: object
  stamp?: string
}

/** Writes down for the cloud what happened to a return. Part of the transaction in which it happens. */
export function enqueueProductReturnOutbox({
  eventUuid = randomUUID(),
  returnSyncUuid = '',
  action,
  payload = {},
  stamp = now(),
}: ReturnEvent): string {
  const told =
    action.startsWith('return.') && goodsTravelAsMovements(returnSyncUuid) ? { ...payload, ...asMovements } : payload
  statement(
    state.db,
    `INSERT INTO product_return_outbox (event_uuid, return_sync_uuid, action, payload_json, created_at, updated_at)
     VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT (event_uuid) DO NOTHING`,
  ).run(eventUuid, returnSyncUuid, action, JSON.stringify(told), stamp, stamp)
  return eventUuid
}
