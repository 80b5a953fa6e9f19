/*
 * Answers a company's fiscal requests out of its own state, with no outside service. Settings,
 * training mode and issued documents all sit in company.fiscal, while a computer may hold a mode
 * of its own that goes before the company's. Saving the settings sets marks, prerequisites reads
 * those marks, and setMode needs them before it lets a computer leave training. Issuing builds a
 * numbered document with an access key and stores it by environment and sale.
 */
import { createHash } from 'node:crypto'
import { type CompanyAsk, type CompanyRoutes, now, number, Refusal, record, text } from '../ask'
import type { Company, Json } from '../state'
import { deviceOf, deviceRole } from './devices'

/** Issues documents that look authorized and exist nowhere else. */
export const fiscalRoutes: CompanyRoutes = {
  'GET /api/fiscal/config': ({ company }) => configAnswer(company),
  'POST /api/fiscal/config': keepConfig,
  'GET /api/fiscal/status': ({ company }) => {
    const checks = prerequisites(company)
    return {
      ...configAnswer(company),
      ready: true,
      checks: { certificate: checks.certificateConfigured, csc: checks.cscConfigured },
      errors: [],
      certificate: {
        configured: checks.certificateConfigured,
        fileName: text(company.fiscal.config.certificateFileName),
      },
      provider: 'local',
    }
  },
  'GET /api/fiscal/training-mode': ask => modeAnswer(ask, false),
  'POST /api/fiscal/training-mode': setMode,
  'POST /api/fiscal/preflight': ({ body }) => {
    // Items that aren't a list count the same as an empty list.
    const errors = Array.isArray(body.items) && body.items.length > 0 ? [] : ['A venda não tem itens.']
    return { ok: errors.length === 0, ready: errors.length === 0, errors }
  },
  'POST /api/fiscal/issue': issue,
}

const configAnswer = ({ fiscal }: Company) => ({
  ok: true,
  config: fiscal.config,
  certificateConfigured: fiscal.config.certificateConfigured === true,
})

/** That a certificate, its password or a CSC was given is remembered; they themselves are not. */
function keepConfig({ company, body }: CompanyAsk) {
  // The secrets are taken out by name here, so that rest can be merged into the settings without
  // them.
  const { fingerprint: _, certificateBase64, certificatePassword, csc, cscProduction, cscHomologation, ...rest } = body
  const config: Json = { ...company.fiscal.config, ...rest }
  if (text(certificateBase64)) config.certificateConfigured = true
  if (text(certificatePassword)) config.certificatePasswordConfigured = true
  // A plain csc goes to the environment named in the body; anything other than 'production' counts
  // as homologation.
  const production = body.environment === 'production'
  if (text(cscProduction) || (text(csc) && production)) config.cscProductionConfigured = true
  if (text(cscHomologation) || (text(csc) && !production)) config.cscHomologationConfigured = true
  if (text(body.cscId)) config[production ? 'cscIdProduction' : 'cscIdHomologation'] = text(body.cscId)
  company.fiscal.config = config
  return configAnswer(company)
}

/**
 * Only production codes count here, because this decides whether training may end. A homologation
 * CSC alone leaves ready false.
 */
function prerequisites({ fiscal: { config } }: Company) {
  const certificateConfigured = config.certificateConfigured === true
  const cscConfigured = config.cscProductionConfigured === true
  const cscIdConfigured = text(config.cscIdProduction) !== ''
  return {
    certificateConfigured,
    certificateValid: certificateConfigured,
    cscConfigured,
    cscIdConfigured,
    ready: certificateConfigured && cscConfigured && cscIdConfigured,
  }
}

function modeAnswer(ask: CompanyAsk, changed: boolean) {
  const { company } = ask
  const device = deviceOf(ask)
  // The computer's own mode goes first; null means that it never chose and follows the company.
  const mode = device.fiscalMode ?? company.fiscal.mode
  const environment = mode.training ? 'homologation' : 'production'
  const ready = prerequisites(company)
  return {
    ok: true,
    trainingMode: mode.training,
    environment,
    effectiveEnvironment: environment,
    inherited: device.fiscalMode === null,
    revision: mode.revision,
    updatedAt: mode.updatedAt,
    prerequisites: ready,
    hostConfigurationReady: ready.ready,
    hostReadiness: ready,
    deviceRole: deviceRole(company, device),
    changed,
  }
}

/** Each computer chooses for itself; what the Host chooses also holds for those that never chose. */
function setMode(ask: CompanyAsk) {
  const { company, body } = ask
  const device = deviceOf(ask)
  if (typeof body.trainingMode !== 'boolean') throw new Refusal(422, 'Informe trainingMode como true ou false.')
  // Entering training needs no set-up; only leaving it does.
  if (!body.trainingMode && !prerequisites(company).ready) {
    throw new Refusal(422, 'Configure o certificado A1 e o CSC de produção antes de sair do treinamento.')
  }
  // The revision goes on from the mode in force for this computer: one that inherits revision 4
  // gets a first mode of its own with revision 5.
  const before = device.fiscalMode ?? company.fiscal.mode
  const mode = { training: body.trainingMode, revision: before.revision + 1, updatedAt: now() }
  device.fiscalMode = mode
  // Both then hold the same object, so a change must replace the mode, as here, and not alter its
  // fields.
  if (device.id === company.hostDeviceId) company.fiscal.mode = mode
  return modeAnswer(ask, before.training !== mode.training)
}

/** One document for each sale, however often it is asked for. */
function issue({ company, body }: CompanyAsk) {
  const sale = text(record(body.sale).id)
  if (!sale) throw new Refusal(422, 'A venda não foi identificada.')
  const environment = body.environment === 'production' ? 'production' : 'homologation'
  const { documents } = company.fiscal
  const known = documents.get(`${environment}:${sale}`)
  if (known) return known

  // Both environments share the count, so after two homologation documents the first production
  // one gets number 3.
  const number_ = documents.size + 1
  const cnpj = text(record(body.company).document).replace(/\D/g, '').padStart(14, '0').slice(-14)
  const issuedAt = now()
  // The first four bytes of the hash, cut to at most eight digits. The same sale gives the same
  // code.
  const code = createHash('sha256').update(sale).digest().readUInt32BE() % 1e8
  // The parts have fixed widths, 2+4+14+2+3+9+1+8, which makes 43 digits; the check digit is the
  // 44th.
  const key = [
    '35',
    issuedAt.slice(2, 4) + issuedAt.slice(5, 7),
    cnpj,
    '65',
    '001',
    String(number_).padStart(9, '0'),
    '1',
    String(code).padStart(8, '0'),
  ].join('')
  const accessKey = key + checkDigit(key)
  const document = {
    ok: true,
    status: 'autorizada',
    cStat: '100',
    model: '65',
    environment,
    accessKey,
    protocol: `135${String(number(issuedAt.slice(2, 4)))}${String(number_).padStart(10, '0')}`,
    number: number_,
    series: '1',
    authorizedAt: issuedAt,
    xml: `<nfeProc><NFe><infNFe Id="NFe${accessKey}"/></NFe></nfeProc>`,
  }
  // Stored under the key looked up above, which is how a repeated request gets this same document
  // back.
  documents.set(`${environment}:${sale}`, document)
  return document
}

/**
 * Weights run from 2 to 9 from the right and start over. For '12' the sum is 2×2 + 1×3 = 7, so the
 * digit is 11 - 7 = 4. Remainders 0 and 1 give 0, as 11 or 10 wouldn't fit one digit.
 */
function checkDigit(key: string): number {
  const sum = [...key].reverse().reduce((total, digit, index) => total + Number(digit) * (2 + (index % 8)), 0)
  return sum % 11 < 2 ? 0 : 11 - (sum % 11)
}
