import type { Fields } from '../fields'

/*
 * The fiscal set-up is edited and saved a page at a time. What a page carries, what of it is secret, and how a saved
 * page goes back into the form stand here, for the form and for whoever stores it.
 */

const company = [
  ...['state', 'crt', 'legalName', 'tradeName', 'document', 'stateRegistration', 'municipalRegistration', 'cityCode'],
  ...['city', 'address', 'number', 'complement', 'neighborhood', 'zipCode', 'phone', 'email', 'businessActivity'],
  ...['defaultMerchandiseSource', 'operationNature', 'presenceIndicator'],
]
const certificate = [
  ...['certificateBase64', 'certificateFileName', 'certificatePassword', 'allowEmptyCertificatePassword'],
]
const nfce = ['nfceSeries', 'nfceNumber', 'cscProduction', 'cscIdProduction', 'cscHomologation', 'cscIdHomologation']
const tax = [
  ...['defaultCfop', 'defaultCfopSameStateOwn', 'defaultCfopSameStateThirdParty', 'defaultCfopOtherStateOwn'],
  ...['defaultCfopOtherStateThirdParty', 'defaultNcm', 'defaultCest', 'defaultCsosn', 'defaultCst', 'defaultOrigin'],
  ...['defaultUnit', 'defaultTaxRate', 'ibsCbsEnabled', 'defaultIbsCbsCst', 'defaultIbsCbsClass'],
  ...['defaultIbsUfRate', 'defaultIbsMunRate', 'defaultCbsRate'],
]
const technical = ['technicalDocument', 'technicalContact', 'technicalEmail', 'technicalPhone']
const provider = [
  ...['providerMode', 'fallbackEnabled', 'fallbackWebhookUrl', 'fallbackWebhookToken', 'autoConnect'],
  ...['soapTimeoutSeconds', 'pendingRetrySeconds'],
]
const coverage = ['state']
const mode = ['issueMode', 'autoIssue', 'customerDocumentMode']

export const fields = {
  company,
  certificate,
  nfce,
  tax,
  technical,
  provider,
  coverage,
  all: [...company, ...certificate, ...nfce, ...tax, ...technical, ...provider, ...mode],
} as const

export type FiscalPage = keyof typeof fields

export const labels: Record<FiscalPage, string> = {
  company: 'Empresa',
  certificate: 'Certificado A1',
  nfce: 'NFC-e e CSC',
  tax: 'Tributação',
  technical: 'Responsável técnico',
  provider: 'Conexão do emissor',
  coverage: 'UF',
  all: 'Configuração fiscal',
}

/** Never shown again once they are stored; an empty one keeps what is there. */
const secretFields = ['cscProduction', 'cscHomologation', 'fallbackWebhookToken', 'certificatePassword'] as const
const keptWhenEmpty = [...secretFields, 'cscIdProduction', 'cscIdHomologation']

/** What the main process says about secrets in place of them. */
const confirmations: Partial<Record<FiscalPage, readonly string[]>> = {
  certificate: [
    'certificateConfigured',
    'certificatePasswordConfigured',
    'certificateValidationValid',
    'certificateValidationCheckedAt',
    'certificateValidationExpiresAt',
  ],
  nfce: ['cscProductionConfigured', 'cscHomologationConfigured'],
}

const isEmpty = (value: unknown) => String(value ?? '').trim() === ''

export function scope(page?: unknown): FiscalPage {
  if (page === undefined || page === null || page === '') return 'all'
  if (typeof page === 'string' && Object.hasOwn(fields, page)) return page as FiscalPage
  throw new Error('Página fiscal inválida. Atualize a Central Fiscal.')
}

/** What a save of this page sends: its own fields, and of secrets only what was typed. */
export function select(record: Fields, page?: unknown): Record<string, unknown> {
  const saveScope = scope(page)
  const own = fields[saveScope].filter(field => Object.hasOwn(record, field))
  const selected = own.filter(field => !(keptWhenEmpty.includes(field) && isEmpty(record[field])))
  const withoutFile = isEmpty(record.certificateBase64)
  const fileFields = ['certificateBase64', 'certificateFileName', 'allowEmptyCertificatePassword']
  const sent = selected.filter(field => !(withoutFile && fileFields.includes(field)))
  return { saveScope, ...Object.fromEntries(sent.map(field => [field, record[field]])) }
}

/** As `select`, after the checks that need no cloud. */
export function validate(record: Fields, page?: unknown): Record<string, unknown> {
  const saved = scope(page)
  if (['company', 'all'].includes(saved) && !isEmpty(record.zipCode)) {
    if (String(record.zipCode).replace(/\D/g, '').length !== 8)
      throw new Error('Informe o CEP da empresa com exatamente 8 dígitos.')
  }
  const withFile = ['certificate', 'all'].includes(saved) && !isEmpty(record.certificateBase64)
  if (withFile && isEmpty(record.certificatePassword) && !record.allowEmptyCertificatePassword)
    throw new Error(
      'Informe a senha do certificado A1. Marque sem senha somente se o PFX/P12 realmente não possuir senha.',
    )
  return select(record, saved)
}

/** The form after a page was saved: that page as it is stored, everything else as it is being typed. */
export function mergeDraft<Form extends Fields>(current: Form, saved: Fields, page?: unknown): Form {
  const merged = scope(page)
  if (merged === 'all') return { ...current, ...saved }
  const secrets: readonly string[] = secretFields
  const taken = [...fields[merged], ...(confirmations[merged] ?? [])].filter(
    field => Object.hasOwn(saved, field) && !secrets.includes(field) && field !== 'certificateBase64',
  )
  const emptied = fields[merged].filter(field => secrets.includes(field))
  return {
    ...current,
    ...Object.fromEntries(taken.map(field => [field, saved[field]])),
    ...Object.fromEntries(emptied.map(field => [field, ''])),
  }
}
