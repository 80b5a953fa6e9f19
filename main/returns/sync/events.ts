/*
 * Turns a stored outbox event of a return or of lent containers into the form in which it travels.
 * The stored action is mapped to a current type, the JSON payload is read as a record, and that
 * type's entry in a table of functions fills in what the payload lacks, from the event's own uuid
 * or from the local tables. An unknown action or an unreadable payload throws, so no half-made
 * event is returned.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { customerReturnableCloudPayload } from '../containers/events'
import { productReturnDetails } from '../goods/details'
import { returnIdOf } from '../goods/record'
import type { ReturnEvent } from '../outbox'
import type { CustomerReturnable, ProductReturnEvent } from '../records'
import { productReturnCloudPayload } from './payload'

type EventType = ReturnEvent['action']

/** How an event is sent. Files of earlier versions hold other names, and data that has to be completed. */
const types: Record<string, EventType> = {
  'obligation.upsert': 'obligation.upsert',
  'obligation.create': 'obligation.upsert',
  obligation_create: 'obligation.upsert',
  'obligation.cancel': 'obligation.cancel',
  obligation_cancel: 'obligation.cancel',
  'obligation.discard': 'obligation.discard',
  obligation_discard: 'obligation.discard',
  'return.record': 'return.record',
  'return.create': 'return.record',
  create: 'return.record',
  'return.cancel': 'return.cancel',
  cancel: 'return.cancel',
  'return.quarantine.resolve': 'return.quarantine.resolve',
  'quarantine.resolve': 'return.quarantine.resolve',
  resolve_quarantine: 'return.quarantine.resolve',
}

export type SentEvent = { eventUuid: string; type: EventType; occurredAt: string; data: Fields }

/** An event as it travels; fails for one that nobody can read. */
export function productReturnOutboxEnvelope(event: ProductReturnEvent): SentEvent {
  const data = dataOf(event)
  // Looks at own keys alone: an action such as 'constructor' would otherwise find a member that
  // every object inherits.
  const type = Object.hasOwn(types, event.action) ? types[event.action]! : null
  if (!type) throw new Error(`Ação de devolução não suportada no outbox: ${event.action}.`)
  return {
    eventUuid: event.event_uuid,
    type,
    occurredAt: event.created_at || now(),
    data: completed[type](data, event.return_sync_uuid),
  }
}

function dataOf({ payload_json, event_uuid, id }: ProductReturnEvent): Fields {
  // An empty payload counts as an empty record, which the type's function may still complete.
  // Valid JSON that is no record falls through to the same error as broken JSON.
  try {
    const data: unknown = JSON.parse(payload_json || '{}')
    if (isRecord(data)) return data
  } catch {
    // Said below.
  }
  throw new Error(`O evento ${event_uuid || id} possui dados inválidos.`)
}

/**
 * The first value that has text, in the order given, or '' when none has. Callers put the current
 * name of a field before its older ones and the event's uuid last.
 */
const first = (...values: unknown[]): string => values.map(textOf).find(Boolean) ?? ''

/**
 * The id is set after the spread, so it replaces whatever the payload held under that name.
 */
const closedObligation = (data: Fields, uuid: string): Fields => ({
  ...data,
  obligationId: first(data.obligationId, data.obligationSyncUuid, uuid),
})

/**
 * Upserts and records are rebuilt from the tables only when the payload names no id of its own;
 * otherwise, or when no stored record is found, the payload goes out as it is. The other types
 * keep their payload and have single fields filled in.
 */
const completed: Record<EventType, (data: Fields, uuid: string) => Fields> = {
  'obligation.upsert': (data, uuid) =>
    (!first(data.obligationId, data.obligation_id) && storedObligation(uuid)) || data,
  'obligation.cancel': closedObligation,
  'obligation.discard': closedObligation,
  'return.record': (data, uuid) => {
    // 0 stands for "leave the payload alone", as does a uuid that finds no return.
    const id = first(data.returnId, data.return_id) ? 0 : returnIdOf('sync_uuid', uuid)
    return id ? productReturnCloudPayload(productReturnDetails(id)) : data
  },
  'return.cancel': (data, uuid) => {
    // Some payloads carry the whole return inside; its uuid and reason serve where the outer
    // fields are empty.
    const nested = recordOf(data.return)
    return {
      ...data,
      returnId: first(data.returnId, data.return_id, nested.sync_uuid, uuid),
      reason: first(data.reason, nested.cancellation_reason),
    }
  },
  'return.quarantine.resolve': ({ return: _, itemId, ...data }, uuid) => ({
    ...data,
    itemKey: first(data.itemKey, data.item_key, itemId && itemUuid(idOf(itemId))),
    returnId: first(data.returnId, data.return_id, uuid),
  }),
}

const itemUuid = (id: number) =>
  statement<{ uuid: string }>(state.db, 'SELECT item_sync_uuid AS uuid FROM product_return_items WHERE id = ?').get(id)
    ?.uuid

/**
 * Null when the containers are not in the table, which makes the caller fall back to the payload.
 */
function storedObligation(uuid: string): Fields | null {
  const owed = statement<CustomerReturnable>(state.db, 'SELECT * FROM customer_returnables WHERE sync_uuid = ?').get(
    uuid,
  )
  if (!owed) return null
  // A sale that is not found leaves the number empty instead of stopping the event.
  const { number = '' } =
    statement<{ number: string }>(state.db, 'SELECT number FROM sales WHERE id = ?').get(owed.sale_id) ?? {}
  const source = statement<Fields>(state.db, 'SELECT id, cloud_sync_key FROM products WHERE id = ?').get(
    owed.source_product_id,
  )
  return customerReturnableCloudPayload(owed, {
    saleNumber: number,
    sourceProductCatalogKey: source ? sharedCatalogKeyForProduct(source) : '',
  })
}
