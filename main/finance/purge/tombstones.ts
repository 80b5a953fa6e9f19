import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'

type PurgedEntity = 'customers' | 'accounts'

/** Other computers learn from these rows what they must not bring back. `ids` is the text of a list. */
export const leaveTombstones = (entity: PurgedEntity, ids: string) =>
  statement(
    state.db,
    `INSERT OR REPLACE INTO entity_purge_tombstones (entity, source_id, purged_at)
     SELECT ?, value, ? FROM json_each(?)`,
  ).run(entity, now(), ids)

/** What was deleted for good, as a record that the Host sends along with those that there are. */
export const tombstones = (entity: PurgedEntity) =>
  statement<{ source_id: number; purged_at: string }>(
    state.db,
    'SELECT source_id, purged_at FROM entity_purge_tombstones WHERE entity = ? ORDER BY source_id',
  )
    .all(entity)
    .map(({ source_id, purged_at }) => ({
      id: source_id,
      sourceMasterId: String(source_id),
      purged: true,
      purged_at,
      name: 'Registro excluído',
      description: 'Registro excluído',
      active: 0,
      status: 'cancelled',
      deleted_at: purged_at,
    }))
