import { normalizeBusinessTimezone } from '../../common/dates'
import { documentOf, isValidCpfCnpj } from '../../common/documents'
import { storedList } from '../../common/json'
import { isExactOwnerAdminRole, type OperatorRights } from '../../common/people/roles'
import { digitsOf, foldSearchText } from '../../common/text'
import { now } from '../frame/clock'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'

/** Names that a new database or a hurried registration carries; they identify nobody. */
const placeholderNames = new Set(['empresa', 'minha empresa', 'mercado central', 'quorvoonline', 'quorvo online'])

function isMeaningfulCompanyName(name: unknown): boolean {
  const plain = foldSearchText(name)
  return plain.length >= 2 && !placeholderNames.has(plain)
}

export function companyIdentityStatus() {
  const tenantId = getSetting('tenant_id').trim()
  const companyDocument = documentOf(getSetting('company_document'))
  const connected = tenantId !== '' && getSetting('auth_token') !== ''
  return {
    connected,
    identified:
      connected ||
      companyDocument.length >= 11 ||
      isMeaningfulCompanyName(getSetting('company_name')) ||
      isMeaningfulCompanyName(getSetting('tenant_trade_name')),
    tenantId,
    companyName: getSetting('company_name') || getSetting('tenant_trade_name'),
    companyDocument,
    onboardingCompleted: getSetting('onboarding_completed') === '1',
  }
}

export const isCompanyPhone = (value: unknown): boolean => /^\d{10,13}$/.test(digitsOf(value))

/** One run of signs with an at sign and, later, a dot: what shops have long stored as an e-mail. */
export const looksLikeEmail = (value: unknown): boolean => /^\S+@\S+\.\S+$/.test(String(value ?? '').trim())

/** What the company's record must hold, in the order in which a person is asked for it. */
export const companyFieldRules = {
  company_name: isMeaningfulCompanyName,
  company_document: isValidCpfCnpj,
  company_phone: isCompanyPhone,
  company_email: looksLikeEmail,
  company_address: atLeast(3),
  company_city: atLeast(2),
  company_state: (value: unknown) => String(value ?? '').trim().length === 2,
  company_zip: (value: unknown) => digitsOf(value).length === 8,
} satisfies Record<string, (value: unknown) => boolean>

export type CompanyField = keyof typeof companyFieldRules

function atLeast(length: number) {
  return (value: unknown) => String(value ?? '').trim().length >= length
}

export function companyProfileCompletionStatus() {
  const missingCompanyFields = (Object.keys(companyFieldRules) as CompanyField[]).filter(
    field => !companyFieldRules[field](getSetting(field)),
  )
  return { profileComplete: missingCompanyFields.length === 0, missingCompanyFields }
}

/** Companies from before the first steps existed have done them: who is identified is not asked again. */
export function repairLegacyOnboardingState(): void {
  const { identified, onboardingCompleted } = companyIdentityStatus()
  if (!identified || onboardingCompleted) return
  setSetting('onboarding_completed', '1')
  setSetting('onboarding_repaired_at', now())
}

export function companyProfileView() {
  repairLegacyOnboardingState()
  return {
    ...companyIdentityStatus(),
    ...companyProfileCompletionStatus(),
    legalName: getSetting('company_legal_name'),
    phone: getSetting('company_phone'),
    email: getSetting('company_email'),
    address: getSetting('company_address'),
    city: getSetting('company_city'),
    state: getSetting('company_state'),
    zip: getSetting('company_zip'),
    segment: getSetting('business_segment'),
    receiptMessage: getSetting('tenant_receipt_message'),
    timezone: normalizeBusinessTimezone(getSetting('business_timezone')),
  }
}

/** What the cloud last said about the company's record. */
export function companyCloudHydrationState() {
  return {
    status: getSetting('company_profile_remote_check_status'),
    checkedAt: getSetting('company_profile_remote_checked_at'),
    complete: getSetting('company_profile_remote_complete') === '1',
    missingCompanyFields: storedList(getSetting('company_profile_remote_missing_fields')).map(String),
    error: getSetting('company_profile_remote_error'),
  }
}

type Asked = (OperatorRights & { maintenance?: boolean }) | null

export const needsCompanyWhatsAppCompletion = (operator: Asked = state.currentOperator): boolean =>
  answersForCompany(operator) && !isCompanyPhone(getSetting('company_phone')) && !cloudMayKnowMore()

export const needsCompanyProfileCompletion = (operator: Asked = state.currentOperator): boolean =>
  answersForCompany(operator) && !companyProfileCompletionStatus().profileComplete && !cloudMayKnowMore()

/** A technician's session completes nothing in the owner's name. */
const answersForCompany = (operator: Asked): boolean => !operator?.maintenance && isExactOwnerAdminRole(operator?.role)

/** A connected company is asked only for what the cloud, once reached, did not have either. */
const cloudMayKnowMore = (): boolean =>
  companyIdentityStatus().connected && getSetting('company_profile_remote_check_status') !== 'online'
