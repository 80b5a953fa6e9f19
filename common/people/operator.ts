import type { DeviceRoleState } from './device-role'
import type { WorkShiftRow } from './work-shifts'

/** The company's registration data that a person may see and complete. */
export type CompanyProfile = {
  connected: boolean
  /** The company has a name, a document or an account of its own. */
  identified: boolean
  tenantId: string
  companyName: string
  companyDocument: string
  onboardingCompleted: boolean
  profileComplete: boolean
  missingCompanyFields: string[]
  legalName: string
  phone: string
  email: string
  address: string
  city: string
  state: string
  zip: string
  segment: string
  receiptMessage: string
  timezone: string
}

/** The person at the till as the screens and every check of rights know them. */
export type OperatorView = {
  id: number
  name: string
  username: string
  role: string
  email: string
  workShift: string
  workShiftLabel: string
  shiftStart: string
  shiftEnd: string
  workShifts: WorkShiftRow[]
  needsWorkShiftSetup: boolean
  sessionId: number | null
  mustChangeCredentials: boolean
  needsCompanyOnboarding: boolean
  needsCompanyWhatsAppCompletion: boolean
  needsCompanyProfileCompletion: boolean
  missingCompanyFields: string[]
  onboardingMode: 'credentials_only' | 'full' | 'none'
  companyProfile: CompanyProfile
  companyCloudHydration: {
    status: string
    checkedAt: string
    complete: boolean
    missingCompanyFields: string[]
    error: string
  }
  deviceRole: DeviceRoleState
  permissions: string[]
  /** A technician's session: everything allowed, nothing to complete. */
  maintenance?: boolean
}
