/*
 * Holds a company's fiscal settings and reports how far its set-up has come. Settings and mode
 * both live in company.fiscal, and each answer about the settings lays the current mode over them.
 * Saving turns given secrets into marks; status, readiness and prerequisites read the marks, not
 * the secrets. The way out of training passes through prerequisites, so the certificate and the
 * production CSC with its id must be saved first. A computer's own mode goes before the company's.
 */
import { documentOf } from '../../../common/documents'
import { isTruthySetting } from '../../../common/fiscal/mode'
import { brazilianStates } from '../../../common/fiscal/states'
import { type CompanyAsk, type CompanyRoutes, now, Refusal, text } from '../../ask'
import { deviceOf, deviceRole } from '../../devices'
import type { Company, Json } from '../../state'

/** What a company needs for its notes: kept like a safe, which tells what it holds and gives nothing out. */
export const setUpRoutes: CompanyRoutes = {
  'GET /api/fiscal/config': ({ company }) => configAnswer(company),
  'POST /api/fiscal/config': keepConfig,
  'POST /api/fiscal/config/csc/remove': ({ company, body }) => {
    const which = body.environment === 'production' ? 'Production' : 'Homologation'
    const { config } = company.fiscal
    // Mark and id are cleared together, and only for the one environment; the other CSC stays.
    company.fiscal.config = { ...config, [`csc${which}Configured`]: false, [`cscId${which}`]: '' }
    return configAnswer(company)
  },
  'GET /api/fiscal/status': ({ company }) => {
    // Only the certificate decides this status. A missing CSC doesn't show here but in the
    // readiness check.
    const { certificateConfigured, certificateValid } = prerequisites(company)
    const { config } = company.fiscal
    return {
      ok: certificateConfigured,
      ready: certificateConfigured,
      checks: { composer: true, certificate: certificateConfigured, sefaz: true },
      errors: certificateConfigured ? [] : ['Certificado A1 não configurado.'],
      certificate: {
        configured: certificateConfigured,
        valid: certificateValid,
        fileName: text(config.certificateFileName),
        subjectCnpj: certificateConfigured ? documentOf(config.document) : '',
        expiresAt: certificateConfigured ? inDays(300) : '',
      },
      sefaz: { connected: true, cStat: '107' },
      provider: 'nfephp',
    }
  },
  'GET /api/fiscal/training-mode': ask => modeAnswer(ask, false),
  'POST /api/fiscal/training-mode': setMode,
  'POST /api/fiscal/readiness': ({ company, body }) => {
    // The body is laid over the saved settings for this check alone, so a form can be tried before
    // it is saved.
    const config: Json = { ...company.fiscal.config, ...body }
    const checks = [
      check('certificate', 'Certificado A1', isTruthySetting(config.certificateConfigured)),
      check(
        'csc',
        'CSC de produção',
        isTruthySetting(config.cscProductionConfigured) && text(config.cscIdProduction) !== '',
      ),
      check('company', 'Empresa', text(config.document) !== '' && text(config.state) !== ''),
      check('tax', 'Tributação', text(config.defaultCfop) !== ''),
    ]
    const passed = checks.filter(({ ok }) => ok).length
    // Every check must pass. Three out of four give a score of 75 and ready stays false.
    const ready = passed === checks.length
    return {
      ok: true,
      ready,
      productionReady: ready,
      score: Math.round((passed / checks.length) * 100),
      checks,
      warnings: [],
      message: ready ? 'Pronto para emitir em produção.' : 'Complete os itens marcados.',
    }
  },
  'GET /api/fiscal/uf-catalog': () => ({
    ok: true,
    count: brazilianStates.length,
    states: brazilianStates.map(([uf]) => ({ uf, nfce: true })),
  }),
}

const check = (code: string, label: string, ok: boolean) => ({ code, label, ok, help: ok ? '' : `Confira: ${label}.` })
/**
 * Counted from the moment of the call, so the expiry date moves along with each request.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString()

/**
 * The settings are spread first so that the mode's values win over saved fields of the same name.
 * This shows the company's mode, not that of a single computer.
 */
const configAnswer = ({ fiscal: { config, mode } }: Company) => ({
  ok: true,
  config: {
    ...config,
    enabled: config.certificateConfigured === true,
    environment: mode.training ? 'homologation' : 'production',
    trainingMode: mode.training,
    fiscalModeRevision: mode.revision,
    fiscalModeUpdatedAt: mode.updatedAt,
  },
  certificateConfigured: config.certificateConfigured === true,
})

/** Secrets leave a mark that they were given, and nothing else. */
const secrets: Record<string, string> = {
  certificateBase64: 'certificateConfigured',
  certificatePassword: 'certificatePasswordConfigured',
  cscProduction: 'cscProductionConfigured',
  cscHomologation: 'cscHomologationConfigured',
  fallbackWebhookToken: 'fallbackWebhookTokenConfigured',
}

/** What a save leaves out stays as it is, and the next number never goes back. */
function keepConfig({ company, body }: CompanyAsk) {
  // The fields named here don't reach the settings as they are: environment, for one, only picks
  // which CSC is meant.
  const { fingerprint: _, saveScope: __, csc, cscId, environment, allowEmptyCertificatePassword, ...rest } = body
  const before = company.fiscal.config
  const config: Json = { ...before }
  const codes: Json = {}
  if (csc !== undefined || cscId !== undefined) {
    const which = environment === 'production' ? 'Production' : 'Homologation'
    // The plain names become those of one environment: with 'production', csc turns into
    // cscProduction, which the loop below then treats as a secret.
    Object.assign(codes, { [`csc${which}`]: csc, [`cscId${which}`]: cscId })
  }
  for (const [field, value] of Object.entries({ ...rest, ...codes })) {
    // A field without a mark is saved as sent. A secret only sets its mark, and a blank one leaves
    // the mark as it was, so saving a form with empty secret fields loses nothing.
    const mark = secrets[field]
    if (!mark) config[field] = value
    else if (text(value)) config[mark] = true
  }
  // A certificate may have no password; the caller says so, and the password then counts as given.
  if (text(body.certificateBase64) && allowEmptyCertificatePassword) config.certificatePasswordConfigured = true
  // With 50 saved, a sent 20 stays 50 and a sent 80 becomes 80. Anything that isn't a number
  // counts as 1. Going back would give out numbers that notes already carry.
  config.nfceNumber = Math.max(1, Number(before.nfceNumber) || 1, Number(config.nfceNumber) || 1)
  company.fiscal.config = config
  return configAnswer(company)
}

/**
 * The marks must be exactly true. The CSC needs its id as well, and homologation codes don't
 * count, since this is about leaving training.
 */
export function prerequisites({ fiscal: { config } }: Company) {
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
  // null means that the computer never chose, so the company's mode holds and the answer says
  // inherited.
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
  // Checked before anything is written, so a refusal leaves both modes as they were.
  if (!body.trainingMode && !prerequisites(company).ready)
    throw new Refusal(422, 'Configure o certificado A1 e o CSC de produção antes de sair do treinamento.')
  // The revision follows the mode that held so far, inherited or not: after an inherited 4 comes
  // 5. It rises even when the same mode is chosen again, while changed then stays false.
  const before = device.fiscalMode ?? company.fiscal.mode
  const mode = { training: body.trainingMode, revision: before.revision + 1, updatedAt: now() }
  device.fiscalMode = mode
  // Computers with a mode of their own don't notice this; those without one read the new mode at
  // their next request.
  if (device.id === company.hostDeviceId) company.fiscal.mode = mode
  return modeAnswer(ask, before.training !== mode.training)
}
