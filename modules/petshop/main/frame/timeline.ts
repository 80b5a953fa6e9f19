import { randomUUID } from 'node:crypto'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'

export type TimelineEntry = {
  customerId?: number | null
  petId?: number | null
  /** What happened, as a code: "weight". */
  type: string
  title: string
  description?: string
  /** The record that it is about. */
  entity?: { type: string; id: number | string }
  metadata?: Fields
}

/** Adds a line to the history of a tutor and a pet. Runs in the transaction of what it tells. */
export function addTimeline({ customerId, petId, type, title, description, entity, metadata }: TimelineEntry): void {
  statement(
    state.db,
    `INSERT INTO petshop_timeline (customer_id, pet_id, event_type, title, description, entity_type, entity_id,
       metadata_json, created_by, sync_uuid, created_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  ).run(
    idOf(customerId) || null,
    idOf(petId) || null,
    textOf(type).slice(0, 60) || 'note',
    textOf(title).slice(0, 180) || 'Atualização',
    textOf(description).slice(0, 2000),
    textOf(entity?.type).slice(0, 60),
    textOf(entity?.id).slice(0, 100),
    JSON.stringify(metadata ?? {}),
    state.currentOperator?.id ?? null,
    randomUUID(),
    now(),
  )
}
