import { randomUUID } from 'node:crypto'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { type JsonRecord, recordOf } from '../../../../common/json'
import { petNotifications } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { petshopChanged } from '../frame/changed'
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

type Queued = { notification: NotificationRow; isNew: boolean }

/** Queues a message, unless there is one of its key. */
export function queueNotification(message: NewNotification | Fields, syncUuid: string = randomUUID()): Queued {
  const given: Fields = message ?? {}
  const { db } = state
  const stamp = now()
  const event_code = textOf(given.eventCode ?? given.event_code).slice(0, 60)
  const entity_id = textOf(given.entityId ?? given.entity_id).slice(0, 100)
  const channel = textOf(given.channel).slice(0, 30) || 'internal'
  const available_at = textOf(given.availableAt ?? given.available_at).slice(0, 40) || stamp
  const dedupe_key = (
    textOf(given.dedupeKey ?? given.dedupe_key) ||
    sha256([event_code, entity_id, channel, available_at.slice(0, 10)].join('|'))
  ).slice(0, 160)
  const known = statement<NotificationRow>(db, 'SELECT * FROM petshop_notifications WHERE dedupe_key = ?')
  const before = known.get(dedupe_key)
  if (before) return { notification: before, isNew: false }
  insertRow(db, petNotifications, {
    event_code,
    entity_type: textOf(given.entityType ?? given.entity_type).slice(0, 60) || 'pet',
    entity_id,
    customer_id: idOf(given.customerId ?? given.customer_id) || null,
    pet_id: idOf(given.petId ?? given.pet_id) || null,
    channel,
    recipient: textOf(given.recipient).slice(0, 40),
    title: textOf(given.title).slice(0, 220),
    message: textOf(given.message).slice(0, 4000),
    dedupe_key,
    available_at,
    metadata_json: JSON.stringify(recordOf(given.metadata)),
    sync_uuid: syncUuid,
    created_at: stamp,
    updated_at: stamp,
  })
  return { notification: known.get(dedupe_key)!, isNew: true }
}

export function createNotification(message: NewNotification): NotificationRow {
  const { notification } = queueNotification(message)
  petshopChanged('da notificação Pet Shop')
  return notification
}
