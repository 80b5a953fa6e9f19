import type { Fields } from '../fields'
import { type FiscalEnvironment, firstPresent } from './mode'

/** The taxpayer's code for the QR codes of one environment, and those of both. */
type CscCredentials = {
  environment: FiscalEnvironment
  csc: string
  cscId: string
  configured: boolean
  productionCsc: string
  productionId: string
  productionConfigured: boolean
  homologationCsc: string
  homologationId: string
  homologationConfigured: boolean
}

const yes = ['1', 'true', 'yes', 'on', 'sim']
const no = ['0', 'false', 'no', 'off', 'nao', 'não', '']

/** A flag of a setting or of the server. What is absent is off; the fallback is for a word that says neither. */
export function fiscalBooleanServer(value: unknown, fallback = false): boolean {
  const word = String(value ?? '')
    .trim()
    .toLowerCase()
  return yes.includes(word) || (!no.includes(word) && fallback)
}

/** The first of these fields that holds a text. */
export const firstFilled = (config: Fields, ...names: string[]): string =>
  names.map(name => String(config[name] ?? '').trim()).find(Boolean) ?? ''

const environmentOf = (value: unknown): FiscalEnvironment =>
  String(value ?? '').toLowerCase() === 'production' ? 'production' : 'homologation'

export function fiscalEnvironmentCredentials(config: Fields, environment: unknown = ''): CscCredentials {
  const own = environmentOf(config.environment)
  const csc = firstFilled(config, 'csc', 'cscToken', 'csc_token')
  const cscId = firstFilled(config, 'cscId', 'csc_id', 'idCsc')
  const configured = fiscalBooleanServer(firstPresent(config, 'cscConfigured', 'csc_configured'), csc !== '')
  /** The fields of one environment; the general ones stand for the environment that the record is in. */
  const of = (name: FiscalEnvironment, Name: 'Production' | 'Homologation') => {
    const general = own === name
    const code = firstFilled(config, `csc${Name}`, `csc_${name}`, `${name}Csc`) || (general ? csc : '')
    return {
      csc: code,
      id: firstFilled(config, `cscId${Name}`, `csc_id_${name}`, `${name}CscId`) || (general ? cscId : ''),
      configured: fiscalBooleanServer(
        firstPresent(config, `csc${Name}Configured`, `csc_${name}_configured`),
        code !== '' || (general && configured),
      ),
    }
  }
  const production = of('production', 'Production')
  const homologation = of('homologation', 'Homologation')
  const asked = environmentOf(environment || config.environment)
  const chosen = asked === 'production' ? production : homologation
  return {
    environment: asked,
    csc: chosen.csc,
    cscId: chosen.id,
    configured: chosen.configured,
    productionCsc: production.csc,
    productionId: production.id,
    productionConfigured: production.configured,
    homologationCsc: homologation.csc,
    homologationId: homologation.id,
    homologationConfigured: homologation.configured,
  }
}

/** The configuration with the codes of one environment in the general fields. */
export function applyFiscalEnvironmentCredentials<Config extends Fields>(config: Config, environment: unknown = '') {
  const { environment: chosen, csc, cscId, configured } = fiscalEnvironmentCredentials(config, environment)
  return { ...config, environment: chosen, csc, cscId, cscConfigured: configured ? '1' : '0' }
}
