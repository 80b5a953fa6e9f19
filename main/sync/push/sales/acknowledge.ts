import type { Db } from '../../../database/connection'
import { statement } from '../../../database/statements'

type Sent = { sync_uuid?: string | null; updated_at?: string | null; status?: string | null }

/** The cloud has these sales as they were sent. One that changed meanwhile goes again. Answers which are confirmed. */
export const acknowledgeSales = (db: Db, sales: readonly Sent[], stamp: string): string[] =>
  db
    .transaction(() =>
      sales.flatMap(({ sync_uuid: uuid, updated_at, status }) => {
        const { changes } = statement(
          db,
          `UPDATE sales SET synced_at = ?
           WHERE sync_uuid = ? AND COALESCE(updated_at, '') = ? AND COALESCE(status, '') = ?`,
        ).run(stamp, uuid, updated_at ?? '', status ?? '')
        return uuid && changes ? [uuid] : []
      }),
    )
    .immediate()
