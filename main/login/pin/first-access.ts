/*
 * Decides whether this computer still needs its owner's first PIN, tells the PIN screen so, and
 * stores the PIN once it is chosen. The progress lives in settings, above all
 * first_admin_pin_pending and host_operators_ready. Asking for the status can itself move these
 * flags, and choosing a PIN is refused unless the first one stands at '1'. The new PIN, the
 * lowered flag and the owner's session are written in one transaction, so a failure there leaves
 * the choice open.
 */
import { hostname } from 'node:os'
import { digitsOf } from '../../../common/text'
import { ensureUniquePinHash, pinHashOf, type UserRow, validateAdminPin } from '../../access/operators/pin-hash'
import { operatorView, userById } from '../../access/operators/view'
import { presentAtDashboard } from '../../access/till/presence'
import { claimOperatorSession } from '../../access/till/single-device'
import { deviceRoleState } from '../../computer/role'
import { assertOperatorPinTenant } from '../../database/companies/pin-company'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertNoTechnician } from '../../support/technician/state'
import { anyUsablePin, syncAccountOperators } from '../../sync/people/operators'
import { assumeOpenCash, enterTill, refreshOperatorsInBackground, synchronizeLogin } from './login'

const pinPending = () => getSetting('first_admin_pin_pending') === '1'
const operatorsReady = () => getSetting('host_operators_ready') === '1'

/** Who answers for the company on this computer: the owner before any administrator, the oldest first. */
export function firstOwnerAdmin(): UserRow | undefined {
  // SQLite yields 1 or 0 for the comparison, so an owner with id 5 comes before an administrator
  // with id 1. Without an active one of either role the result is undefined.
  return statement<UserRow>(
    state.db,
    `SELECT * FROM users WHERE active = 1 AND role IN ('owner', 'admin') ORDER BY role = 'owner' DESC, id LIMIT 1`,
  ).get()
}

/** What the PIN screen must ask for: the first PIN of a new company, or the PIN of somebody who is known. */
export async function firstAdminStatus() {
  assertOperatorPinTenant()
  let syncWarning = ''
  // A failed sync becomes a warning in the answer instead of an error, so the screen still learns
  // what to ask for. The fallback shows only when the error carries no text.
  const refresh = async (fallback = '') => {
    try {
      await syncAccountOperators({ required: true })
    } catch (error) {
      syncWarning = messageOf(error) || fallback
    }
  }

  if (getSetting('auth_token')) {
    if (opensWithoutCloud()) refreshOperatorsInBackground('PINs locais disponíveis; sincronização adiada')
    else await refresh()
  }
  // Comes after the sync, because it judges by flags and people that the sync may just have
  // brought.
  rearmUnfinishedRegistration()
  if (getSetting('auth_token') && pinPending() && deviceRoleState().role === 'terminal')
    await refresh('Os PINs do Host ainda não foram recebidos.')

  const deviceRole = deviceRoleState()
  // Left at '1' here, the flag would make loginOperator refuse everybody until a first PIN is
  // defined.
  if (!deviceRole.isHost) setSetting('first_admin_pin_pending', '0')
  return {
    pending: deviceRole.isHost && pinPending(),
    pinRequired: deviceRole.role === 'terminal' || operatorsReady(),
    assignmentRequired: deviceRole.role === 'unassigned',
    deviceRole,
    syncWarning,
    adminName: firstOwnerAdmin()?.name ?? 'Administrador',
    companyName: getSetting('company_name'),
    tenantId: getSetting('tenant_id'),
  }
}

/** A shop that has worked here opens with the PINs it has, whether or not the cloud answers. */
export function opensWithoutCloud(): boolean {
  if (pinPending() || !anyUsablePin()) return false
  // A Host with one past session opens even when host_operators_ready is '0'; a terminal in the
  // same state has to wait.
  return operatorsReady() || (deviceRoleState().isHost && everLoggedIn())
}

const everLoggedIn = (): boolean => !!statement(state.db, 'SELECT 1 FROM operator_sessions LIMIT 1').get()

/** A registration that broke off left an owner whose PIN nobody knows: the first PIN is asked for again. */
function rearmUnfinishedRegistration(): void {
  const settled =
    operatorsReady() || deviceRoleState().role === 'terminal' || pinPending() || getSetting('first_admin_pin_set_at')
  if (settled || everLoggedIn()) return
  const pinChosen = statement(
    state.db,
    `SELECT 1 FROM audit_logs
     WHERE action IN ('operator.first_pin_created', 'operator.pin_recovered', 'operator.profile_updated') LIMIT 1`,
  ).get()
  // Only an active owner or administrator still named 'admin' counts as left over; under another
  // username nothing is armed again.
  const seeded = statement(
    state.db,
    "SELECT 1 FROM users WHERE username = 'admin' AND role IN ('owner', 'admin') AND active = 1",
  ).get()
  if (pinChosen || !seeded) return
  setSetting('first_admin_pin_pending', '1')
  setSetting('first_admin_pin_provision_state', 'recovered_registration')
  // With host_operators_ready back at '0', a Host's status reports pending true and pinRequired
  // false.
  for (const key of ['host_operators_ready', 'host_master_ready', 'initial_master_sync_completed'] as const)
    setSetting(key, '0')
}

/** The first person at a new company's Host chooses the owner's PIN and is logged in with it. */
export async function setFirstAdminPin({ pin, confirmPin }: { pin: string; confirmPin: string }) {
  assertNoTechnician()
  assertOperatorPinTenant()
  if (getSetting('auth_token')) await syncAccountOperators({ required: true })
  // Checked before the claim, so that a mistyped confirmation never gets as far as claiming a
  // session.
  const { owner } = firstPin(pin, confirmPin)
  await claimOperatorSession(owner)

  // Somebody may have chosen it while the cloud answered.
  const { pinHash } = firstPin(pin, confirmPin)
  // The owner's row was read before the update, so the new hash is laid over it by hand for the
  // session.
  const operator = enterTill({ ...owner, pin_hash: pinHash, must_change_credentials: 0 }, () => {
    storePin(owner.id, pinHash)
    setSetting('first_admin_pin_pending', '0')
    setSetting('first_admin_pin_set_at', now())
    setSetting('first_admin_pin_provision_state', 'configured')
    audit(owner.id, 'operator.first_pin_created', { device: hostname() })
  })
  presentAtDashboard()

  // The PIN is already committed here. If the sync fails, the login is undone but the PIN stays,
  // and the next attempt is an ordinary login.
  const loginSync = await synchronizeLogin(operator)
  state.currentOperator = operatorView(userById(owner.id) ?? owner, operator.sessionId)
  return { ...assumeOpenCash(state.currentOperator), loginSync }
}

/**
 * Only checks and computes, without writing, which is why it can run once before the claim and
 * once after.
 */
function firstPin(pin: string, confirmPin: string) {
  if (deviceRoleState().role === 'terminal')
    throw new Error('Este é um caixa secundário. Entre com um PIN já configurado no computador Host.')
  if (!pinPending()) throw new Error('O PIN principal já foi definido.')
  const digits = validateAdminPin(pin)
  if (digitsOf(confirmPin) !== digits) throw new Error('Os PINs não conferem.')
  const owner = firstOwnerAdmin()
  if (!owner) throw new Error('Administrador local não encontrado.')
  const pinHash = pinHashOf(digits)
  ensureUniquePinHash(pinHash, owner.id)
  return { owner, pinHash }
}

/**
 * Does not look for duplicates or open a transaction itself: both callers run ensureUniquePinHash
 * first and call it inside their own transaction.
 */
export function storePin(userId: number, pinHash: string): void {
  statement(state.db, 'UPDATE users SET pin_hash = ?, must_change_credentials = 0, updated_at = ? WHERE id = ?').run(
    pinHash,
    now(),
    userId,
  )
}
