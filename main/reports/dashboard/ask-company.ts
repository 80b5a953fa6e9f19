import { shiftDate } from '../../../common/dates'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { readFastRemoteCache, refreshFastRemote } from '../../frame/remote/fast-remote-cache'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { serverRequest } from '../../server/request'
import type { DashboardDays } from './days'

const answers = 'dashboard_operations_'
const keptDays = 7

/** Each day has answers of its own, and nobody asks for last month's again. */
function forgetOldAnswers(today: string): void {
  const key = `fast_remote_${answers}`
  const lastDay = `substr(key, ${key.length + '2026-01-01_'.length + 1}, 10)`
  statement(state.db, `DELETE FROM settings WHERE key GLOB '${key}*' AND ${lastDay} < ?`).run(
    shiftDate(today, -keptDays),
  )
}

/**
 * Asks the cloud in the background how all registers are doing, and tells under which name its last answer lies. Empty
 * where this computer has no company to look after.
 */
export function askCompany({ period, today, from, to }: DashboardDays): string {
  if (!getSetting('auth_token') || !deviceRoleState().isHost) return ''
  const days = String({ today: 1, custom: 1, week: 7, month: Number(today.slice(8)) }[period])
  const query = new URLSearchParams({ fingerprint: deviceFingerprint(), days, dateFrom: from, dateTo: to })
  const key = `${answers}${from}_${to}_${days}`
  if (readFastRemoteCache(key, null) === null) forgetOldAnswers(today)
  refreshFastRemote(key, () =>
    serverRequest(`/api/sync/host-operations?${query}`, { timeout: 10_000, retries: 0, cacheTtl: 0 }),
  )
  return key
}
