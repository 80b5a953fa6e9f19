/*
 * Turns the fields of a set-up into a list of passed and failed checks, from which readiness,
 * percentage and warnings all follow. The state is looked up in the catalogue first, then come the
 * checks on the company, and one on the CSC only where the NFC-e is enabled. Nothing is kept
 * between calls. fiscalReadiness calls it when its request to the cloud throws, and from there
 * treats the result like the cloud's own answer: it may be stored and goes back to the page.
 */
import { isCnpj } from '../../../common/documents'
import { type Fields, textOf } from '../../../common/fields'
import { firstFilled, fiscalEnvironmentCredentials } from '../../../common/fiscal/credentials'
import { isTruthySetting } from '../../../common/fiscal/mode'
import { normalizeBrazilZip } from '../../../common/fiscal/postcodes'
import { digitsOf } from '../../../common/text'
import { FISCAL_UF_CATALOG, type FiscalUf } from './uf-catalog'

/**
 * A failed check becomes the warning "label: help". The tests cut that text at its first colon, so
 * a label must not contain one.
 */
type Check = { code: string; label: string; ok: boolean; help: string }

/**
 * ok says only that a judgement was made; whether the set-up passes is in ready.
 */
type LocalFiscalReadiness = {
  ok: true
  ready: boolean
  /** Percent. */
  score: number
  uf: string
  /**
   * Null for a state outside the catalogue; uf then still carries what was typed, in capitals.
   */
  ufInfo: FiscalUf | null
  checks: Check[]
  warnings: string[]
  /**
   * These inform only: they lower neither score nor ready.
   */
  regulatoryWarnings: string[]
  states: FiscalUf[]
  offlineFallback: true
  cloudError: string
  note: string
}

/** What a state's tax office asks for beside the set-up itself. */
const regulatory: Record<string, string[]> = {
  PR: [
    'PARANÁ: o estabelecimento precisa da autorização de uso do sistema emissor para o modelo 65 e de CSC/ID CSC próprios do ambiente no Receita/PR. A autorização da NF-e 55 não substitui a autorização da NFC-e 65.',
  ],
  SC: [
    'BLOQUEIO SC: o QuorvoOnline ainda precisa ser credenciado como desenvolvedor de PAF-NFC-e na SEF/SC. Depois, o estabelecimento deve autorizar e vincular o PAF no SAT, manter DTEC e CSC corretos. Não use produção antes dessas etapas.',
    'Santa Catarina: confirme TTD 707, Autorização de Uso de PAF-NFC-e vinculando desenvolvedor e estabelecimento, CSC do ambiente correto e liberação na SVRS.',
  ],
  PE: [
    'PERNAMBUCO: pagamentos por cartão ou outro meio eletrônico precisam ficar vinculados à NFC-e correspondente. Configure um TEF/Pin Pad homologado, credenciamento de homologação e produção e CSC correto antes de usar em produção.',
  ],
}

/** Judges a set-up while the cloud can't: whether everything is there, not whether the tax office accepts it. */
export function localFiscalReadiness(config: Fields, cloudError: unknown = ''): LocalFiscalReadiness {
  // The catalogue and the regulatory texts are both looked up by exact capitals, so "sp" has to
  // become "SP" first.
  const uf = firstFilled(config, 'state', 'uf').toUpperCase()
  const ufInfo = FISCAL_UF_CATALOG.find(state => state.uf === uf) ?? null
  const withNfce = isTruthySetting(config.nfceEnabled)
  // Seven checks, or eight with the NFC-e. The list is never empty, so the percentage never
  // divides by zero.
  const checks = [...companyChecks(config, ufInfo !== null), ...(withNfce ? [cscCheck(config)] : [])]
  const passed = checks.filter(({ ok }) => ok).length
  // One miss in eight gives 7 / 8 = 87.5, shown as 88; without the NFC-e it is 6 / 7, shown as 86.
  return {
    ok: true,
    ready: passed === checks.length,
    score: Math.round((passed / checks.length) * 100),
    uf,
    ufInfo,
    checks,
    warnings: checks.filter(({ ok }) => !ok).map(({ label, help }) => `${label}: ${help}`),
    regulatoryWarnings: (withNfce && regulatory[uf]) || [],
    states: FISCAL_UF_CATALOG,
    offlineFallback: true,
    cloudError: textOf(cloudError),
    note: 'A prontidão técnica não substitui credenciamento, regras tributárias nem autorização da SEFAZ.',
  }
}

function companyChecks(config: Fields, knownState: boolean): Check[] {
  const has = (...names: string[]) => names.every(name => textOf(config[name]) !== '')
  const check = (code: string, label: string, ok: boolean, help: string): Check => ({ code, label, ok, help })
  // Only the length counts: seven digits pass even if no city has that code.
  const cityCode = digitsOf(config.cityCode).length === 7
  const zip = normalizeBrazilZip(config.zipCode).length === 8
  // One sign of a certificate is enough, so a file name outweighs a flag that says no. Expiry and
  // password are not looked at here.
  const certificate =
    isTruthySetting(config.certificateConfigured) || has('certificateFileName') || has('certificateBase64')
  // Warnings keep this order, and the tests compare it.
  return [
    check('uf', 'UF válida', knownState, 'Selecione uma das 27 UFs brasileiras.'),
    check(
      'document',
      'CNPJ do emitente',
      isCnpj(firstFilled(config, 'document', 'cnpj')),
      'Informe o CNPJ da própria empresa.',
    ),
    check('legal_name', 'Razão social', has('legalName'), 'Use a razão social cadastrada na Receita/SEFAZ.'),
    check('ie', 'Inscrição estadual', has('stateRegistration'), 'Confirme IE ou ISENTO com o contador.'),
    check('city', 'Município e código IBGE', has('city') && cityCode, 'Informe cidade e código IBGE de 7 dígitos.'),
    check(
      'address',
      'Endereço fiscal completo',
      has('address', 'number', 'neighborhood') && zip,
      'Informe logradouro, número, bairro e CEP com 8 dígitos.',
    ),
    check('certificate', 'Certificado A1', certificate, 'Envie PFX/P12 e valide a senha.'),
  ]
}

/**
 * Looks at the codes of the selected environment alone: a set-up with only production codes fails
 * once homologation is chosen. The code and its ID must both be there.
 */
function cscCheck(config: Fields): Check {
  const codes = fiscalEnvironmentCredentials(config)
  return {
    code: 'csc',
    label: `CSC da NFC-e (${codes.environment === 'production' ? 'produção' : 'homologação'})`,
    ok: codes.configured && codes.cscId !== '',
    help: 'Informe CSC e ID CSC específicos do ambiente selecionado.',
  }
}
