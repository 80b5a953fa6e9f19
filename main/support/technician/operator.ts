import type { OperatorView } from '../../../common/people/operator'
import type { UserRow } from '../../access/operators/pin-hash'
import { operatorView } from '../../access/operators/view'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { maintenanceSessionState } from './state'

/** In whose place the technician acts: the owner before any administrator, and those before anybody else. */
const personInCharge = () =>
  statement<UserRow>(
    state.db,
    `SELECT * FROM users WHERE active = 1 AND COALESCE(deleted_at, '') = ''
     ORDER BY role = 'owner' DESC, role = 'admin' DESC, id LIMIT 1`,
  ).get()

/** The technician at the till: everything allowed, nothing to complete. */
export function maintenanceOperatorView(): OperatorView {
  const person = personInCharge()
  const nobody = { id: null, name: 'QuorvoOnline', username: '', email: '', role: 'admin' } as unknown as UserRow
  return {
    ...operatorView(person ?? nobody),
    name: `Suporte técnico • ${person ? person.name || 'Operador local' : 'QuorvoOnline'}`,
    username: 'suporte-tecnico',
    role: 'admin',
    sessionId: null,
    maintenance: true,
    needsWorkShiftSetup: false,
    mustChangeCredentials: false,
    needsCompanyOnboarding: false,
    needsCompanyWhatsAppCompletion: false,
    needsCompanyProfileCompletion: false,
    onboardingMode: 'none',
    permissions: ['*'],
  }
}

/** Who is at the till: during a session nobody but the technician. */
export function ensureMaintenanceOperator(): OperatorView | null {
  // Without a token the session waits to hear what this computer is in the company: nobody works there before.
  if (!state.currentOperator?.maintenance && maintenanceSessionState().active && getSetting('auth_token'))
    state.currentOperator = maintenanceOperatorView()
  return state.currentOperator
}
