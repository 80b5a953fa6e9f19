import { presentAgain } from '../../access/till/presence'
import { activeTenantId, sameTenant } from '../../database/companies/active-account'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { push } from '../../frame/push'
import { quietly } from '../../frame/quietly'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { joinAsGuest } from '../../login/account/guest'
import { verifyCompanySoon } from '../../login/account/switch'
import { endCloudSession } from '../../server/session'
import { approvedMaintenanceServer, type TechnicianAccess } from './exchange'
import { ensureMaintenanceOperator, letOperatorReturn, maintenanceOperatorView, putOperatorAside } from './operator'
import { signTechnicianIn, signTechnicianOut } from './sign-in'
import { hasTechnician, maintenanceSessionState } from './state'
import { goHome, leaveHome, wayHome } from './way-home'

/** Lets a technician in whom the cloud has let in already. A session that is under way ends with that. */
export async function startTechnicianSession(access: TechnicianAccess) {
  // Whoever waits for the cloud may find another company open: what is approved for one says nothing about the next.
  approvedMaintenanceServer(access.server)
  if (hasTechnician()) {
    endCloudSession().catch(() => {})
    restoreMaintenanceSession()
  }
  if (sameTenant(getSetting('tenant_id').trim() || activeTenantId(), access.tenantId)) {
    // When this fails, such as on a full disk, whoever sells goes on.
    signTechnicianIn(access)
    putOperatorAside()
    verifyCompanySoon()
  } else {
    putOperatorAside()
    await visit(access)
  }

  presentAgain({ currentScreen: 'maintenance', route: '/', isSelling: false, sessionStartedAt: now() })
  const { tenantId, tenantName, expiresAt, server, routeMode: apiMode } = access
  quietly('Auditoria do acesso técnico', () =>
    audit(maintenanceOperatorView().id, 'maintenance.access_started', { tenantId, expiresAt, server, apiMode }),
  )
  appendRuntimeLog(`Acesso técnico temporário ativado para ${tenantName || tenantId}.`)
  endOnTime()
  state.mainWindow?.show()
  push('maintenance:activated', { expiresAt, tenantName })
  loadPageAnew()
  return { ok: true as const, expiresAt, tenantName }
}

/** Another company's books are another file. When it cannot be entered, the shop is as it was. */
async function visit(access: TechnicianAccess): Promise<void> {
  try {
    leaveHome(access)
    // What an earlier session left here, when its end was never reached.
    if (hasTechnician()) signTechnicianOut()
    if (getSetting('tenant_id') && getSetting('api_url')) approvedMaintenanceServer(access.server)
    signTechnicianIn(access, '')
    await joinAsGuest(access.token)
  } catch (error) {
    endCloudSession(access.token).catch(() => {})
    // Unless somebody ended the session while the cloud was asked, and is at the till again.
    if (wayHome() || !state.currentOperator) restoreMaintenanceSession()
    throw error
  }
}

export type SessionEnd = 'manual' | 'logout' | 'expired' | 'restart'

/** Gives the computer back to the shop: its company, its sign-in, and whoever was at the till. */
export function restoreMaintenanceSession(reason: SessionEnd = 'manual') {
  const visiting = wayHome() !== null
  if (hasTechnician()) {
    // The shop comes back, whatever state another company's file is in.
    if (visiting) quietly('Dados do acesso técnico', signTechnicianOut)
    else signTechnicianOut()
  }
  if (visiting) goHome()
  verifyCompanySoon()
  const operatorRestored = letOperatorReturn()
  appendRuntimeLog(`Acesso técnico encerrado (${reason}).`)
  return { ok: true as const, restored: getSetting('auth_token') !== '', operatorRestored }
}

/** Ends the session here and in the cloud, whose answer nobody waits for; the page then begins anew. */
export function endTechnicianSession(reason: SessionEnd) {
  if (reason !== 'expired') endCloudSession().catch(() => {})
  const result = restoreMaintenanceSession(reason)
  push('maintenance:ended', result)
  loadPageAnew()
  return result
}

/** The page may not hear a push: behind a PIN screen nobody listens. */
export function loadPageAnew(): void {
  setTimeout(() => {
    const window = state.mainWindow
    if (window && !window.destroyed()) window.reload()
  }, 180).unref()
}

const lookAgainMs = 20_000
let watch: NodeJS.Timeout | undefined

/** On its minute, also after the computer has slept. What fails then, such as on a full disk, is tried again. */
function endOnTime(): void {
  clearTimeout(watch)
  const { active, expired, expiresAt } = maintenanceSessionState()
  const isOver = expired || (!state.databaseOpen && wayHome() !== null)
  if (isOver && quietly('Fim do acesso técnico', () => endTechnicianSession('expired'))) return
  const left = isOver ? lookAgainMs : Date.parse(expiresAt ?? '') - Date.now()
  if ((active || isOver) && left >= 0) watch = setTimeout(endOnTime, Math.min(left + 1, lookAgainMs)).unref()
}

/**
 * At the start, before anybody is at the till. A technician goes on in the shop's own company until the hour is over; from
 * another one the shop comes back to its own.
 */
export function resumeTechnicianSession(): void {
  const { active, expired } = maintenanceSessionState()
  if (wayHome()) {
    if (active) endCloudSession().catch(() => {})
    restoreMaintenanceSession(expired ? 'expired' : 'restart')
  } else if (expired) restoreMaintenanceSession('expired')
  else if (active) {
    ensureMaintenanceOperator()
    endOnTime()
  }
}
