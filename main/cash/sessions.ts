import type { OperatorView } from '../../common/people/operator'
import { isLoggedOwnerAdmin } from '../../common/people/roles'
import type { CashSession } from '../../common/selling/cash'
import { ownsCashSession } from '../access/authorize'
import { currentOperatorIsOwnerAdmin } from '../access/rights'
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { deviceFingerprint } from '../frame/settings'
import { state } from '../frame/state'

/** The newest open session of this computer that meets a condition; other computers' sessions are none of its business. */
function openCashSession(condition = 'TRUE', ...values: (number | string)[]): CashSession | null {
  if (!state.databaseOpen) return null
  const found = statement<CashSession>(
    state.db,
    `SELECT * FROM cash_sessions
     WHERE status = 'open' AND device_fingerprint = ? AND ${condition} ORDER BY id DESC LIMIT 1`,
  ).get(deviceFingerprint(), ...values)
  return found ?? null
}

/** Whoever opened it. */
export const anyOpenCashSession = (): CashSession | null => openCashSession()

export const openCashSessionById = (id: number): CashSession | null => openCashSession('id = ?', id)

const getOperatorOpenCashSession = (operatorId = state.currentOperator?.id): CashSession | null =>
  operatorId ? openCashSession('operator_id = ?', operatorId) : null

/** The session that the logged operator's sales and movements are booked to. */
export function getCurrentOpenCashSession(): CashSession | null {
  const operator = state.currentOperator
  if (!state.databaseOpen || !operator) return null

  if (state.activeCashSessionOverrideId && currentOperatorIsOwnerAdmin()) {
    const taken = openCashSessionById(state.activeCashSessionOverrideId)
    if (taken) return taken
    state.activeCashSessionOverrideId = null
  }
  const own = getOperatorOpenCashSession()
  if (own || !operator.name) return own
  // Sessions from before they carried the operator's id.
  return openCashSession('COALESCE(operator_id, 0) = 0 AND operator_name = ?', operator.name)
}

/** While a session is open, only its operator or the shop's management may stand at this till. */
export function ensureOperatorCanEnterOpenCash(
  user: { id: number; name: string; role: string },
  session: CashSession | null,
): void {
  if (!session || ['owner', 'admin'].includes(user.role.toLowerCase()) || ownsCashSession(user, session)) return
  throw new Error(
    `O caixa de ${session.operator_name || 'outro funcionário'} ainda está aberto. Feche esse caixa antes de entrar com outro PIN. Um administrador pode entrar sem fechá-lo.`,
  )
}

/** An owner or administrator who logs in serves the cash session that somebody else left open. */
export function takeOverOpenCashSession(operator: OperatorView | null = state.currentOperator): CashSession | null {
  state.activeCashSessionOverrideId = null
  if (!operator || !isLoggedOwnerAdmin(operator)) return null
  const session = anyOpenCashSession()
  if (!session || session.operator_id === operator.id) return null

  state.activeCashSessionOverrideId = session.id
  audit(operator.id, 'cash.admin_takeover', {
    sessionId: session.id,
    originalOperatorId: session.operator_id ?? null,
    originalOperatorName: session.operator_name,
    deviceFingerprint: deviceFingerprint(),
  })
  return session
}
