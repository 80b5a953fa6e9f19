import type { Table } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

const weekMs = 7 * 86_400_000

/** What the cloud heard last week is of no use any more. */
export const forgetSent = ({ name }: Table): void => {
  const limit = new Date(Date.now() - weekMs).toISOString()
  statement(state.db, `DELETE FROM ${name} WHERE sent_at < ?`).run(limit)
}
