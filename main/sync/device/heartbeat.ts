/*
 * Reports this register's operator, screen, cash session and sales of the day to the cloud, and
 * applies what comes back. Calls for the same tenant context share one request while it is under
 * way. The answer is first checked against the context and the company; only then are role,
 * confirmed cash closures and heartbeat times stored. Last comes the check of the operator's
 * session, at most about once a minute within one epoch.
 */
import { hostname } from 'node:os'
import { isWithin } from '../../../common/dates'
import { isRecord, recordOf } from '../../../common/json'
import { presenceState } from '../../access/till/presence'
import { checkOperatorSession } from '../../access/till/single-device'
import { acknowledgeCashClosureSignals, pendingCashClosureSignals } from '../../cash/closure-signals'
import { anyOpenCashSession } from '../../cash/sessions'
import { deviceSecurityPayload } from '../../computer/identity'
import { localRegisterCode } from '../../computer/register-code'
import { saveDeviceRoleState } from '../../computer/role'
import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { statement } from '../../database/statements'
import { businessDate, now } from '../../frame/clock'
import { programVersion } from '../../frame/program-version'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { saleBusinessDateSql } from '../../reports/daily'
import { reportDb } from '../../returns/report-db'
import { missingRoute } from '../../server/answer'
import { assertCloudTenantResponse } from '../../server/own-company'
import { type CloudRecord, serverRequest } from '../../server/request'
import { pendingCounts } from '../push/pending'

/** Who works at this register, on which screen, and how its day is going. */
export function currentDevicePresencePayload() {
  const operator = state.currentOperator
  const { currentScreen, isSelling, sessionStartedAt } = presenceState()
  const session = anyOpenCashSession()
  // An aggregate without GROUP BY gives one row even on a day without sales, so the result is
  // there; COALESCE turns the NULL sum of no rows into 0.
  const today = statement<{ sales: number; total: number }>(
    reportDb(),
    `SELECT COUNT(*) AS sales, COALESCE(SUM(s.total), 0) AS total
     FROM sales s WHERE s.status = 'completed' AND ${saleBusinessDateSql} = ?`,
  ).get(businessDate())!
  // Without an open cash session its fields go out as empty strings, not as null. At most 20
  // closures travel at once: with 25 waiting, the first 20 go.
  return {
    operatorName: operator?.name ?? '',
    operatorRole: operator?.role ?? '',
    currentScreen,
    isSelling: isSelling === true,
    cashOpen: session !== null,
    cashSessionId: session ? String(session.id) : '',
    cashOpenedAt: session?.opened_at ?? '',
    registerCode: localRegisterCode(),
    cashWorkShift: session?.work_shift ?? '',
    cashShiftStart: session?.shift_start ?? '',
    cashShiftEnd: session?.shift_end ?? '',
    appVersion: programVersion(),
    sessionStartedAt,
    computerName: hostname(),
    todaySalesCount: today.sales,
    todaySalesTotal: today.total,
    pendingSales: pendingCounts().sales,
    catalogRevision: Number(getSetting('catalog_cloud_revision')) || 0,
    recentCashClosures: pendingCashClosureSignals().slice(0, 20),
  }
}

export type Heartbeat = CloudRecord & { ok?: boolean; skipped?: boolean; reason?: string }

const oneAtATime = createInFlightGate()

/** Tells the company's other computers who works here and where; the answer may change this computer's part. */
export async function syncPresenceHeartbeat(): Promise<Heartbeat> {
  if (!getSetting('auth_token')) return { ok: false, skipped: true, reason: 'not_authenticated' }
  const context = tenantRequestContext()
  // The context is the key, so a call made under another context does not get the answer meant for
  // this one.
  return oneAtATime(JSON.stringify(context), () => sendPresence(context))
}

async function sendPresence(context: TenantRequestContext): Promise<Heartbeat> {
  let answer: Heartbeat
  try {
    answer = await serverRequest('/api/sync/presence', {
      method: 'POST',
      body: deviceSecurityPayload({ presence: currentDevicePresencePayload() }),
      timeout: 8000,
      retries: 0,
      priority: 'heartbeat',
    })
  } catch (error) {
    // A cloud that does not know this route is no failure: the caller gets a skipped result, and
    // nothing is stored. Other errors go on to the caller.
    if (missingRoute(error)) return { ok: false, skipped: true, reason: 'cloud_update_required' }
    throw error
  }
  // The context was taken before the request. It is checked again here because the company may
  // have changed during the wait, and the answer must not be written into another one's settings.
  assertTenantRequestContext(context)
  assertCloudTenantResponse(answer, 'presença Host/caixa')

  const { deviceRole, presenceReconciliation } = answer
  if (isRecord(deviceRole)) saveDeviceRoleState(deviceRole)
  // The ids may stand at the top or inside the reconciliation. An empty list at the top still
  // counts, as ?? passes over null and undefined alone.
  const confirmed = answer.cashClosureAckIds ?? recordOf(presenceReconciliation).cashClosureAckIds
  if (Array.isArray(confirmed)) acknowledgeCashClosureSignals(confirmed)
  setSetting('cloud_last_heartbeat_at', now())
  setSetting('last_online_at', now())
  await checkOperatorNowAndThen(context.epoch)
  return answer
}

/**
 * No check has been made yet: the epoch of -1 and the time 0 belong to none.
 */
let lastCheck = { epoch: -1, at: 0 }

/** Whether the person at this till is still its only one: once a minute says it soon enough. */
async function checkOperatorNowAndThen(epoch: number): Promise<void> {
  // A new epoch is checked at once, even 5 seconds after the last check; in the same epoch those 5
  // seconds mean waiting.
  if (!state.currentOperator || (lastCheck.epoch === epoch && isWithin(lastCheck.at, 60_000))) return
  // Noted before the request, so a check that fails also counts and is not repeated with the next
  // heartbeat inside the minute.
  lastCheck = { epoch, at: Date.now() }
  await checkOperatorSession()
}
