import type { OperatorView } from '../../../common/people/operator'
import { defaultPermissionsOf, effectivePermissions, isExactOwnerAdminRole } from '../../../common/people/roles'
import {
  companyCloudHydrationState,
  companyProfileView,
  needsCompanyProfileCompletion,
  needsCompanyWhatsAppCompletion,
} from '../../company/profile'
import { shownDeviceRole } from '../../computer/role'
import { statement } from '../../database/statements'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import { normalizeWorkShiftData, workShiftScheduleRows, workShiftsConfigured } from '../work-shifts'
import { storedPermissions, type UserRow } from './pin-hash'

/** The person at the till as every check of rights and every screen knows them. */
export function operatorView(row: UserRow, sessionId: number | null = null): OperatorView {
  const shift = normalizeWorkShiftData(row)
  const mustChangeCredentials = row.must_change_credentials === 1
  const company = companyFacts(row)
  return {
    id: row.id,
    name: row.name,
    username: row.username,
    role: row.role,
    email: row.email ?? '',
    workShift: shift.code,
    workShiftLabel: shift.label,
    shiftStart: shift.start,
    shiftEnd: shift.end,
    workShifts: workShiftScheduleRows(),
    needsWorkShiftSetup: isExactOwnerAdminRole(row.role.toLowerCase()) && !workShiftsConfigured(),
    sessionId,
    mustChangeCredentials,
    ...company,
    onboardingMode:
      mustChangeCredentials && company.companyProfile.identified
        ? 'credentials_only'
        : company.needsCompanyOnboarding
          ? 'full'
          : 'none',
    companyCloudHydration: companyCloudHydrationState(),
    deviceRole: shownDeviceRole(),
    // A row without any list is from before lists existed; its role says what it may do.
    permissions: effectivePermissions(
      row.role,
      row.permissions_json ? storedPermissions(row.permissions_json) : defaultPermissionsOf(row.role),
    ),
  }
}

/** What the company still lacks, and whether this person is the one to be asked. */
export function companyFacts(operator: { role: string; maintenance?: boolean }) {
  const companyProfile = companyProfileView()
  return {
    companyProfile,
    missingCompanyFields: companyProfile.missingCompanyFields,
    needsCompanyOnboarding:
      !operator.maintenance &&
      isExactOwnerAdminRole(operator.role) &&
      !companyProfile.identified &&
      !companyProfile.onboardingCompleted,
    needsCompanyWhatsAppCompletion: needsCompanyWhatsAppCompletion(operator),
    needsCompanyProfileCompletion: needsCompanyProfileCompletion(operator),
  }
}

export function userById(id: number | null | undefined): UserRow | undefined {
  return statement<UserRow>(state.db, 'SELECT * FROM users WHERE id = ?').get(id ?? null)
}

/** Reads the logged operator's row again, in the same session, and tells the page. */
export function refreshCurrentOperator(): OperatorView {
  const { currentOperator } = state
  const row = userById(currentOperator?.id)
  if (!currentOperator || !row) throw new Error('Operador não autenticado')
  state.currentOperator = currentOperator.maintenance
    ? { ...currentOperator, ...companyFacts(currentOperator) }
    : operatorView(row, currentOperator.sessionId)
  // The Host's list is taken over every few seconds, and mostly says the same.
  if (JSON.stringify(state.currentOperator) !== JSON.stringify(currentOperator))
    push('operator:changed', state.currentOperator)
  return state.currentOperator
}
