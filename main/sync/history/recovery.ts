import { storedRecord } from '../../../common/json'
import { sharedRun } from '../../../common/shared-run'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { deviceRoleState } from '../../computer/role'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns, withCheck } from '../../frame/turns'
import { hostHistory544 } from '../../sales-history/company-copy/store'
import { forgetCompanySales } from '../../sales-history/list/company/view'
import { movedSales, settleMoved } from '../device/replaced-till'
import { hearNews, hearOlderNews } from './news'
import { historyPage } from './page'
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
      const { rows, cursor, hasMore, isCleared } = await historyPage(storedRecord(getSetting('host_history_cursor544')))
      if (!deviceRoleState().isHost) return { skipped: true }
      if (isCleared) {
        await hostHistory544().clear()
        assertTenantRequestContext(context)
        setSetting('host_history_cursor544', '')
        forgetCompanySales()
        break
      }
      const moved = movedSales(rows)
      applied += await hostHistory544().ingest(tenant, rows)
      assertTenantRequestContext(context)
      await settleMoved(moved)
      assertTenantRequestContext(context)
      await inTurns(withCheck(settleSoldKits(rows), check))
      await inTurns(withCheck(hearNews(rows), check))
      // Only now: what a stop in the middle left out comes again. The hour of an empty answer is no news.
      if (rows.length || !getSetting('host_history_cursor544'))
        setSetting('host_history_cursor544', JSON.stringify(cursor))
      if (!hasMore) break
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
