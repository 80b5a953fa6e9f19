import type { Fields } from '../fields'

/** The ways in which screens, settings and the cloud say yes. */
export const flag = (value: unknown): boolean =>
  value === true || value === 1 || ['1', 'true', 'yes', 'on'].includes(String(value ?? '').toLowerCase())

/** The first field that holds something, an empty text included. */
export const firstPresent = (config: Fields, ...names: string[]): unknown =>
  names.map(name => config[name]).find(value => value !== undefined && value !== null)

const isFilled = (value: unknown) => String(value ?? '').trim() !== ''

/** Whether somebody has ever set up fiscal documents. What a new database holds is no sign of it. */
export function configuredFiscalMode(config: Fields): boolean {
  if (flag(config.modeConfigured) || flag(config.enabled ?? config.fiscalEnabled)) return true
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
  return flags.some(name => flag(config[name])) || contents.some(name => isFilled(config[name]))
}

export type FiscalMode = {
  modeConfigured: boolean
  trainingMode: boolean
  environment: 'production' | 'homologation'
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
  const training = stated === undefined ? String(config.environment).toLowerCase() !== 'production' : flag(stated)
  return { modeConfigured, ...fiscalModeOf(!modeConfigured || training) }
}
