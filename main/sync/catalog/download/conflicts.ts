import { isWithin } from '../../../../common/dates'
import type { Fields } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { type CatalogRow, rowRevision } from './row'

/*
 * A product whose code somebody else has waits here as it came, and nothing else waits for it. It is tried again by
 * itself: somebody corrects the code, in this shop or in the cloud's panel.
 */

export type WaitingProduct = {
  catalog_key: string
  revision: number
  message: string
  /** Milliseconds since 1970. */
  retry_after: number
}

const waitMs = 30_000

/** Whether it is time to try it again. */
export const hasWaited = ({ retry_after }: WaitingProduct): boolean => !isWithin(retry_after - waitMs, waitMs)

/** Without what they hold: every exchange asks for them. */
export const waitingProducts = (): WaitingProduct[] =>
  statement<WaitingProduct>(
    state.db,
    'SELECT catalog_key, revision, message, retry_after FROM catalog_sync_conflicts ORDER BY revision, catalog_key',
  ).all()

export const waitingRow = ({ catalog_key }: WaitingProduct): CatalogRow =>
  storedRecord<Fields>(
    statement<string>(state.db, 'SELECT payload_json FROM catalog_sync_conflicts WHERE catalog_key = ?')
      .pluck()
      .get(catalog_key),
  )

export function letWait(key: string, row: CatalogRow, message: string): void {
  statement(
    state.db,
    `INSERT INTO catalog_sync_conflicts (catalog_key, revision, payload_json, message, retry_after)
     VALUES (?, ?, ?, ?, ?)
     ON CONFLICT (catalog_key) DO UPDATE SET revision = excluded.revision, payload_json = excluded.payload_json,
       message = excluded.message, retry_after = excluded.retry_after WHERE excluded.revision >= revision`,
  ).run(key, rowRevision(row), JSON.stringify(row), message.slice(0, 1000), Date.now() + waitMs)
}

/** Its stock moves on in the cloud while it waits. */
export const refreshWaiting = (key: string, row: CatalogRow): void =>
  void statement(state.db, 'UPDATE catalog_sync_conflicts SET payload_json = ? WHERE catalog_key = ?').run(
    JSON.stringify(row),
    key,
  )

export const endWaiting = (key: string, revision: number): void =>
  void statement(state.db, 'DELETE FROM catalog_sync_conflicts WHERE catalog_key = ? AND revision <= ?').run(
    key,
    revision,
  )

/** Active products of the cloud that wait for a code and that nobody here has yet. */
export function sharedCatalogDeferredActiveCount(): number {
  if (!state.databaseOpen) return 0
  const held = statement<{ payload_json: string }>(
    state.db,
    `SELECT payload_json FROM catalog_sync_conflicts WHERE NOT EXISTS (
       SELECT 1 FROM products WHERE cloud_sync_key = catalog_key AND COALESCE(cloud_sync_key,'')<>''
         AND active = 1 AND COALESCE(deleted_at, '') = '')`,
  ).all()
  return held.filter(({ payload_json }) => {
    const row = storedRecord<{ deleted: unknown; product: { active?: unknown } }>(payload_json)
    return row.deleted !== true && Number(row.product?.active ?? 1) !== 0
  }).length
}

/** Codes got free: nobody waits longer than to the next page. */
export const retryWaiting = (): void =>
  void statement(state.db, 'UPDATE catalog_sync_conflicts SET retry_after = 0').run()
