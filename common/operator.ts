import type { DeviceRoleState } from './device-role'

export type WorkShiftName = string

export type WorkShift = { id: string; label: string; start: string; end: string }

/** The company's registration data that a person may see and complete. */
export type CompanyProfile = {
  tradeName: string
  legalName: string
  document: string
  phone: string
  email: string
  address: string
  city: string
  state: string
  zipCode: string
  businessSegment: string
  receiptMessage: string
  [field: string]: unknown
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
  workShifts: WorkShift[]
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
