import type { Fields } from '../fields'
import { recordOf } from '../json'
import { flag } from './mode'

/** Whether this till issues real documents: the company is ready, and nobody has put the computer into practice. */
export function canIssueFiscalInProduction(fiscal: Fields | null, device?: Fields | null): boolean {
  const config = recordOf(fiscal?.config)
  if (fiscal?.production !== true || !flag(config.productionConfigurationReady)) return false
  if (!flag(config.enabled ?? config.fiscalEnabled)) return false
  const mode: Fields = device ?? config
  if (flag(mode.trainingMode) || mode.fiscalMode === 'training') return false
  return String(mode.effectiveEnvironment ?? mode.environment ?? '').toLowerCase() === 'production'
}

/** What practice needs before the first test note. */
export function fiscalHomologationPrerequisites(device: Fields) {
  const known = recordOf(device.prerequisites)
  const configured = known.certificateConfigured === true
  const valid = configured && known.certificateValid === true
  return [
    {
      key: 'csc',
      label: 'CSC de homologação',
      description: 'Código de segurança do contribuinte para NFC-e de teste.',
      ready: known.cscConfigured === true,
    },
    {
      key: 'csc-id',
      label: 'ID do CSC',
      description: 'Identificador numérico do CSC de homologação.',
      ready: known.cscIdConfigured === true,
    },
    {
      key: 'certificate',
      label: 'Certificado A1 válido',
      description: configured
        ? 'O certificado instalado será revalidado agora pelo computador Host.'
        : 'Instale o certificado A1 no computador Host para continuar.',
      ready: valid,
      configured,
      validationPending: configured && !valid,
    },
  ]
}

/** A sale's document, step by step. */
export const issuingSteps = (succeeded: boolean): string[] => [
  'Preparando dados da venda',
  'Reservando numeração fiscal',
  'Assinando com o certificado A1',
  'Enviando para a SEFAZ',
  succeeded ? 'Autorização confirmada' : 'Processando retorno da SEFAZ',
  'Imprimindo o documento',
]
