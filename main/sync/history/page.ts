import { type Fields, numberOf, textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'

type HistoryPage = {
  rows: Fields[]
  /** From where the next one goes on. */
  cursor: Fields
  hasMore: boolean
  /** Whatever was read of the history so far counts no more. */
  isCleared: boolean
}

/** What the company's registers have told of their sales after that place, in the order in which it arrived. */
export async function historyPage(after: Fields): Promise<HistoryPage> {
  const context = tenantRequestContext()
  const query = new URLSearchParams({
    fingerprint: deviceFingerprint(),
    after: textOf(after.at) || '2000-01-01 00:00:00.000000',
    afterId: String(numberOf(after.id)),
  })
  const answer = await serverRequest(`/api/sync/company-history544?${query}`, {
    timeout: 20_000,
    retries: 0,
    cacheTtl: 0,
    priority: 'background',
  })
  assertTenantRequestContext(context)
  if (textOf(answer.tenantId) !== getSetting('tenant_id')) throw new Error('Histórico de outra empresa descartado.')
  if (answer.clear === true) return { rows: [], cursor: {}, hasMore: false, isCleared: true }
  const cursor = recordOf(answer.cursor)
  if (!Array.isArray(answer.rows) || !answer.rows.every(isRecord) || !textOf(cursor.at))
    throw new Error('O Cloud devolveu um histórico incompleto. A recuperação será retomada.')
  return { rows: answer.rows, cursor, hasMore: answer.hasMore === true, isCleared: false }
}
