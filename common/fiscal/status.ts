import { type Fields, textOf } from '../fields'
import { isRecord, recordOf } from '../json'
import { isTruthySetting } from './mode'

/** Whether this till issues real documents: the company is ready, and nobody has put the computer into practice. */
export function canIssueFiscalInProduction(fiscal: Fields | null, device?: Fields | null): boolean {
  const config = recordOf(fiscal?.config)
  if (fiscal?.production !== true || !isTruthySetting(config.productionConfigurationReady)) return false
  if (!isTruthySetting(config.enabled ?? config.fiscalEnabled)) return false
  const mode: Fields = device ?? config
  if (isTruthySetting(mode.trainingMode) || mode.fiscalMode === 'training') return false
  return String(mode.effectiveEnvironment ?? mode.environment ?? '').toLowerCase() === 'production'
}

/** One of the errors in an answer of the cloud: a text, or a record around one. */
export const complaintText = (error: unknown): string =>
  isRecord(error) ? textOf(error.message) || textOf(error.detail) : textOf(error)

/** A sale's document, step by step. */
export const issuingSteps = (succeeded: boolean): string[] => [
  'Preparando dados da venda',
  'Reservando numeração fiscal',
  'Assinando com o certificado A1',
  'Enviando para a SEFAZ',
  succeeded ? 'Autorização confirmada' : 'Processando retorno da SEFAZ',
  'Imprimindo o documento',
]
