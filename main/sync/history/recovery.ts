import { type Fields, numberOf, textOf } from '../../../common/fields'
import { isRecord, recordOf, storedRecord } from '../../../common/json'
import { sharedRun } from '../../../common/shared-run'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { deviceRoleState } from '../../computer/role'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns, withCheck } from '../../frame/turns'
import { hostHistory544 } from '../../sales-history/company-copy/store'
import { forgetCompanySales } from '../../sales-history/list/company/view'
import { serverRequest } from '../../server/request'
import { movedSales, settleMoved } from '../device/replaced-till'
import { hearNews, hearOlderNews } from './news'
import { settleSoldKits } from './sold-kits'

type HistoryRecovery = { skipped: true } | { ok: true; applied: number }

const everyMs = 30_000
const mostPages = 20

const run = sharedRun<HistoryRecovery>()
let attemptedAt = Number.NEGATIVE_INFINITY

/** Another company has a history of its own. */
export function forgetHostHistory(): void {
  run.forget()
  attemptedAt = Number.NEGATIVE_INFINITY
}

/** On the Host: takes over what the other registers sold since it last looked. Whoever asks meanwhile shares the run. */
export function syncHostHistory544(): Promise<HistoryRecovery> {
  const current = run.current()
  if (current) return current
  const now = Date.now()
  // A clock that was set back must not keep it waiting.
  if (!isHost() || Math.abs(now - attemptedAt) < everyMs) return Promise.resolve({ skipped: true })
  attemptedAt = now
  return run.join(recover)
}

const isHost = () => getSetting('auth_token') !== '' && deviceRoleState().isHost

async function recover(): Promise<HistoryRecovery> {
  const context = tenantRequestContext()
  const tenant = getSetting('tenant_id')
  const check = () => assertTenantRequestContext(context)
  let applied = 0
  try {
    for (let page = 0; page < mostPages; page++) {
      const answer = await nextPage()
      assertTenantRequestContext(context)
      if (!deviceRoleState().isHost) return { skipped: true }
      if (textOf(answer.tenantId) !== tenant) throw new Error('Histórico de outra empresa descartado.')
      if (answer.clear === true) {
        await hostHistory544().clear()
        assertTenantRequestContext(context)
        setSetting('host_history_cursor544', '')
        forgetCompanySales()
        break
      }
      const cursor = recordOf(answer.cursor)
      if (!Array.isArray(answer.rows) || !answer.rows.every(isRecord) || !textOf(cursor.at))
        throw new Error('O Cloud devolveu um histórico incompleto. A recuperação será retomada.')
      const moved = movedSales(answer.rows)
      applied += await hostHistory544().ingest(tenant, answer.rows)
      assertTenantRequestContext(context)
      await settleMoved(moved)
      assertTenantRequestContext(context)
      await inTurns(withCheck(settleSoldKits(answer.rows), check))
      await inTurns(withCheck(hearNews(answer.rows), check))
      // Only now: what a stop in the middle left out comes again. The hour of an empty answer is no news.
      if (answer.rows.length || !getSetting('host_history_cursor544'))
        setSetting('host_history_cursor544', JSON.stringify(cursor))
      if (answer.hasMore !== true) break
    }
    // Last: of 200,000 sales it takes its time, and what was sold just now is waited for.
    await inTurns(withCheck(hearOlderNews(), check))
  } finally {
    // Also what came before a failure is there to be seen.
    if (applied && !tenantContextChanged(context)) {
      forgetCompanySales()
      emitSyncedDataUpdated({ source: 'host-history-recovery', scopes: ['sales', 'dashboard'] })
    }
  }
  return { ok: true, applied }
}

function nextPage(): Promise<Fields> {
  const { at, id } = storedRecord(getSetting('host_history_cursor544'))
  const query = new URLSearchParams({
    fingerprint: deviceFingerprint(),
    after: textOf(at) || '2000-01-01 00:00:00.000000',
    afterId: String(numberOf(id)),
  })
  return serverRequest(`/api/sync/company-history544?${query}`, {
    timeout: 20_000,
    retries: 0,
    cacheTtl: 0,
    priority: 'background',
  })
}
