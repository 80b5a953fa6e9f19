import { isWithin } from '../../../common/dates'
import type { OperatorView } from '../../../common/people/operator'
import { canViewManagementFinancials } from '../../../common/people/roles'
import type { UserRow } from '../../access/operators/pin-hash'
import { operatorView, userById } from '../../access/operators/view'
import { type Presence, presenceState, presentAgain, presentAtLogin } from '../../access/till/presence'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { technicianUsername } from '../../team/operator'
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
    username: technicianUsername,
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

type AtTill = { operator: OperatorView; cashSessionId: number | null; presence: Readonly<Presence>; since: number }

/** Who was at the till before the technician. In memory alone: after a new start a PIN is asked for. */
let aside: AtTill | null = null
let isReturning = false

/*
 * Whoever is at the till changes with the page. What the old one had under way was meant for another sign-in, or even for
 * another company's books: until the new page asks who is there, nobody is, and it is refused.
 */

export function putOperatorAside(): void {
  const { currentOperator: operator, activeCashSessionOverrideId: cashSessionId } = state
  // Whoever is just coming back waits for the next technician, too.
  if (!isReturning) aside = operator && { operator, cashSessionId, presence: presenceState(), since: Date.now() }
  isReturning = false
  state.currentOperator = null
  state.activeCashSessionOverrideId = null
}

/** Anybody ends the technician's session, and by then whoever manages the company may have gone home. */
const managerStaysMs = 10 * 60_000

/** Whether somebody comes back without a PIN: whose session at this till is still open. */
export function letOperatorReturn(): boolean {
  state.currentOperator = null
  state.activeCashSessionOverrideId = null
  presentAtLogin()
  isReturning = personReturning() !== undefined
  return isReturning
}

function personReturning(): UserRow | undefined {
  if (!aside) return
  const { operator, since } = aside
  const isOpen = statement(state.db, 'SELECT 1 FROM operator_sessions WHERE id = ? AND ended_at IS NULL')
  const person = isOpen.get(operator.sessionId) ? userById(operator.id) : undefined
  if (person?.active !== 1 || person.deleted_at) return
  // A clock that was set back proves nothing.
  const isLate = !isWithin(since, managerStaysMs)
  return isLate && canViewManagementFinancials(operatorView(person)) ? undefined : person
}

function bringOperatorBack(): void {
  const person = personReturning()
  if (aside && person && !state.currentOperator) {
    state.currentOperator = operatorView(person, aside.operator.sessionId)
    state.activeCashSessionOverrideId = aside.cashSessionId
    presentAgain(aside.presence)
  }
  aside = null
  isReturning = false
}

/** Who is at the till: during a session nobody but the technician, and after it whoever was there before. */
export function ensureMaintenanceOperator(): OperatorView | null {
  if (isReturning) bringOperatorBack()
  // Without a token the session waits to hear what this computer is in the company: nobody works there before.
  if (!state.currentOperator?.maintenance && maintenanceSessionState().active && getSetting('auth_token'))
    state.currentOperator = maintenanceOperatorView()
  return state.currentOperator
}
