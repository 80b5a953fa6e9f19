/*
 * Puts messages into the table of notifications, at most one for each key. A message is first
 * brought into the shape of a row, with lengths cut and gaps filled, and its key is then looked up
 * before anything is written. `queueNotification` tells its caller whether the row is new, while
 * `createNotification` also announces the change and hands back the stored row.
 */
import { randomUUID } from 'node:crypto'
import { type JsonRecord, recordOf } from '../../../../common/json'
import { petNotifications } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { petshopChanged } from '../frame/changed'
import { given, referenceOf, shortened } from '../frame/form'
import type { NotificationRow } from '../records'
import type { MessageChannel } from './rules'

export type NewNotification = {
  eventCode: string
  entityType?: string
  /** The record that it is about. */
  entityId?: number | string
  customerId?: number | null
  petId?: number | null
  channel?: MessageChannel
  recipient?: string
  title?: string
  message?: string
  /** What is made once, whatever becomes of it; left out, the event, its record, the channel and the day. */
  dedupeKey?: string
  availableAt?: string
  metadata?: JsonRecord
}

function rowOf(message: NewNotification) {
  const stamp = now()
  const event_code = shortened(given(message, 'event_code'), 60)
  const entity_id = shortened(given(message, 'entity_id'), 100)
  const channel = shortened(message.channel, 30) || 'internal'
  const available_at = shortened(given(message, 'available_at'), 40) || stamp
  // The key is built from the shortened and completed values, so a message without a channel and
  // one for "internal" get the same key. A time of 08:00 or 18:00 makes no difference, as ten
  // characters of the date are used; title and wording have no part in it.
  const dedupe_key =
    shortened(given(message, 'dedupe_key'), 160) ||
    sha256([event_code, entity_id, channel, available_at.slice(0, 10)].join('|'))
  return {
    event_code,
    entity_type: shortened(given(message, 'entity_type'), 60) || 'pet',
    entity_id,
    customer_id: referenceOf(given(message, 'customer_id')),
    pet_id: referenceOf(given(message, 'pet_id')),
    channel,
    recipient: shortened(message.recipient, 40),
    title: shortened(message.title, 220),
    message: shortened(message.message, 4000),
    dedupe_key,
    available_at,
    metadata_json: JSON.stringify(recordOf(message.metadata)),
    created_at: stamp,
    updated_at: stamp,
  }
}

/**
 * The status is not asked for: a message already sent or failed still occupies its key.
 */
const queued = (key: string): NotificationRow | undefined =>
  statement<NotificationRow>(state.db, 'SELECT * FROM petshop_notifications WHERE dedupe_key = ?').get(key)

/** Queues a message unless there is one of its key. */
export function queueNotification(message: NewNotification, syncUuid: string): { key: string; isNew: boolean } {
  const row = rowOf(message)
  const key = row.dedupe_key
  const isNew = !queued(key)
  if (isNew) insertRow(state.db, petNotifications, { ...row, sync_uuid: syncUuid })
  return { key, isNew }
}

export function createNotification(message: NewNotification): NotificationRow {
  const { key } = queueNotification(message, randomUUID())
  petshopChanged('da notificação Pet Shop')
  // There is a row in either case, the new one or the earlier one of the same key. In the latter
  // case the caller gets the earlier text and not its own.
  return queued(key)!
}
