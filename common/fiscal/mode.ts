import { type Fields, textOf } from '../fields'

export type FiscalEnvironment = 'production' | 'homologation'

/** What a note issued in practice must say of itself. */
export const withoutValue = 'NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL'

/** The ways in which screens, settings and the cloud say yes. */
export const isTruthySetting = (value: unknown): boolean =>
  value === true || value === 1 || ['1', 'true', 'yes', 'on'].includes(String(value ?? '').toLowerCase())

/** The first field that holds something, an empty text included. */
export const firstPresent = (config: Fields, ...names: string[]): unknown =>
  names.map(name => config[name]).find(value => value !== undefined && value !== null)

/** Null for a word that names neither environment. */
export function statedEnvironment(value: unknown): FiscalEnvironment | null {
  const word = textOf(value).toLowerCase()
  return word === 'production' || word === 'homologation' ? word : null
}

const isFilled = (value: unknown) => String(value ?? '').trim() !== ''

/** Whether somebody has ever set up fiscal documents. What a new database holds is no sign of it. */
function configuredFiscalMode(config: Fields): boolean {
  if (isTruthySetting(config.modeConfigured) || isTruthySetting(config.enabled ?? config.fiscalEnabled)) return true
  if (Number(firstPresent(config, 'fiscalModeRevision', 'revision')) > 0) return true
  if (isFilled(firstPresent(config, 'fiscalModeUpdatedAt', 'updatedAt'))) return true
  const flags = [
    'productionReady',
    'certificateConfigured',
    'cscConfigured',
    'cscProductionConfigured',
    'cscHomologationConfigured',
  ]
  const contents = ['certificateBase64', 'csc', 'cscProduction', 'cscHomologation']
  return flags.some(name => isTruthySetting(config[name])) || contents.some(name => isFilled(config[name]))
}

export type FiscalMode = {
  modeConfigured: boolean
  trainingMode: boolean
  environment: FiscalEnvironment
  fiscalMode: 'production' | 'training'
}

export const fiscalModeOf = (trainingMode: boolean): Omit<FiscalMode, 'modeConfigured'> => ({
  trainingMode,
  environment: trainingMode ? 'homologation' : 'production',
  fiscalMode: trainingMode ? 'training' : 'production',
})

/** Training or real documents. A company that has set nothing up trains, whatever its record says. */
export function resolveFiscalMode(config: Fields): FiscalMode {
  const modeConfigured = configuredFiscalMode(config)
  const stated = firstPresent(config, 'trainingMode', 'fiscalTrainingMode', 'fiscal_training_mode')
  const training =
    stated === undefined ? String(config.environment).toLowerCase() !== 'production' : isTruthySetting(stated)
  return { modeConfigured, ...fiscalModeOf(!modeConfigured || training) }
}
