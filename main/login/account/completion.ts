import { documentOf } from '../../../common/documents'
import { isExactOwnerAdminRole } from '../../../common/people/roles'
import { digitsOf } from '../../../common/text'
import { refreshCurrentOperator } from '../../access/operators/view'
import { emitBrandingChanged } from '../../company/branding'
import {
  type CompanyField,
  companyFieldRules,
  companyProfileCompletionStatus,
  isCompanyPhone,
} from '../../company/profile'
import { changeCompanyRecord } from '../../company/record/change'
import { flushPendingBranding } from '../../company/record/upload'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { whileSomebodyWaits } from '../../server/patience'
import { syncLocalData } from '../../sync/push/local-data'

/** What the first steps ask about the company. */
export type CompanyFields = Record<CompanyField | 'company_legal_name', string>

const trim = (value: unknown) => String(value ?? '').trim()

/** How each field is stored, whatever way it was typed. */
const stored: Record<keyof CompanyFields, (value: unknown) => string> = {
  company_name: trim,
  company_legal_name: trim,
  company_document: documentOf,
  company_phone: digitsOf,
  company_email: value => trim(value).toLowerCase(),
  company_address: trim,
  company_city: trim,
  company_state: value => trim(value).toUpperCase(),
  company_zip: digitsOf,
}
const fieldNames = Object.keys(stored) as (keyof CompanyFields)[]

/** The fields ready to store; what the request leaves out comes from the fallback. */
export function cleanCompanyFields(
  request: Partial<CompanyFields>,
  fallback: (field: keyof CompanyFields) => string = () => '',
): CompanyFields {
  const sent = (field: keyof CompanyFields) => (Object.hasOwn(request, field) ? request[field] : fallback(field))
  return Object.fromEntries(fieldNames.map(field => [field, stored[field](sent(field))])) as CompanyFields
}

const refusals: Record<CompanyField, string> = {
  company_name: 'Informe o nome fantasia da empresa.',
  company_document: 'Informe um CPF/CNPJ válido.',
  company_phone: 'Informe um WhatsApp válido com DDD.',
  company_email: 'Informe um e-mail válido da empresa.',
  company_address: 'Informe o endereço da empresa.',
  company_city: 'Informe a cidade.',
  company_state: 'Informe uma UF válida.',
  company_zip: 'Informe um CEP válido com 8 dígitos.',
}

/** Refuses the first field that is not right, in the order of the form. */
export function checkCompanyFields(
  fields: CompanyFields,
  messages: Partial<typeof refusals> = {},
  rules: Partial<Record<CompanyField, (value: unknown) => boolean>> = {},
): void {
  const everyRule = { ...companyFieldRules, ...rules }
  for (const field of Object.keys(companyFieldRules) as CompanyField[])
    if (!everyRule[field](fields[field])) throw new Error(messages[field] ?? refusals[field])
}

function companyOwner(refusal: string) {
  const operator = state.currentOperator
  if (!operator || !isExactOwnerAdminRole(operator.role)) throw new Error(refusal)
  return operator
}

type WhatsApp = { company_phone?: string; phone?: string; whatsapp?: string }

export async function completeCompanyWhatsApp({ company_phone, phone, whatsapp }: WhatsApp) {
  const operator = companyOwner('Entre com o PIN do proprietário ou administrador para confirmar o WhatsApp.')
  if (operator.maintenance) throw new Error('Encerre o acesso técnico antes de alterar o WhatsApp da empresa.')
  const digits = digitsOf(company_phone || phone || whatsapp)
  if (!isCompanyPhone(digits)) throw new Error('Informe um WhatsApp válido com DDD.')

  state.db
    .transaction(() => {
      changeCompanyRecord({ company_phone: digits })
      setSetting('company_whatsapp_confirmed_at', now())
    })
    .immediate()

  const onboardingWarning = getSetting('auth_token')
    ? await shareRecord('O envio ao Cloud será tentado novamente automaticamente.', 'WhatsApp salvo neste PDV.')
    : 'WhatsApp salvo neste PDV. Ele será enviado ao Cloud quando esta conta voltar a ficar online.'
  const view = refreshCurrentOperator()
  audit(operator.id, 'company.whatsapp_completed_after_admin_pin', {
    phoneLast4: digits.slice(-4),
    cloudQueued: onboardingWarning !== '',
    source: 'pin_gate',
  })
  return { ...view, onboardingWarning }
}

export async function completeCompanyProfile(request: Partial<CompanyFields>) {
  const operator = companyOwner('Entre com o PIN do proprietário ou administrador para completar o cadastro.')
  const { missingCompanyFields: missingBefore } = companyProfileCompletionStatus()
  const fields = cleanCompanyFields(request, getSetting)
  checkCompanyFields(fields)

  const at = now()
  state.db
    .transaction(() => {
      changeCompanyRecord(fields)
      setSetting('onboarding_completed', '1')
      setSetting('company_profile_completed_at', at)
      setSetting('company_whatsapp_confirmed_at', at)
    })
    .immediate()
  emitBrandingChanged()

  const onboardingWarning = getSetting('auth_token')
    ? await shareRecord(
        'A sincronização com o Cloud será tentada novamente automaticamente.',
        'Dados salvos neste PDV.',
      )
    : ''
  const view = refreshCurrentOperator()
  audit(operator.id, 'company.profile_completed_after_admin_pin', {
    missingBefore,
    completed: companyProfileCompletionStatus().profileComplete,
    cloudQueued: onboardingWarning !== '',
  })
  return { ...view, onboardingWarning }
}

/** Sends what was typed. What does not arrive now waits; the person is told, not stopped. */
async function shareRecord(later: string, saved: string): Promise<string> {
  const context = tenantRequestContext()
  try {
    const warning = await whileSomebodyWaits(sendRecord(later))
    assertTenantRequestContext(context)
    return warning ?? `${saved} ${later}`
  } catch (error) {
    assertTenantRequestContext(context)
    return `${saved} O envio ao Cloud ficou na fila: ${messageOf(error)}`
  }
}

async function sendRecord(later: string): Promise<string> {
  const context = tenantRequestContext()
  const record = await flushPendingBranding()
  assertTenantRequestContext(context)
  const warning = record.ok || record.skipped ? '' : record.error || later
  const push = await syncLocalData()
  return push.ok || push.skipped ? warning : push.error || warning || later
}
