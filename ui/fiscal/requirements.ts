import type { Fields } from '../../common/fields'
import { firstFilled } from '../../common/fiscal/credentials'
import { isTruthySetting } from '../../common/fiscal/mode'
import { recordOf } from '../../common/json'

/** One line of what a shop needs before it issues real documents. */
type FiscalRequirementRow = { key: string; label: string; ready: boolean; description: string }

const no = (value: unknown): boolean => value === false || value === 0 || value === '0' || value === 'false'

/** What this till's mode asks for, from the mode, the set-up and what the cloud says of both. */
export function fiscalRequirements484(device: Fields, config: Fields, status: Fields): FiscalRequirementRow[] {
  const training = device.trainingMode ?? config.trainingMode ?? config.environment !== 'production'
  if (isTruthySetting(training))
    return [
      {
        key: 'local-training',
        label: 'Treinamento não fiscal',
        ready: true,
        description: 'Comprovante local; não envia notas à SEFAZ e não exige CSC ou certificado.',
      },
    ]
  const codes = config.preferredDocumentType === 'nfe' ? [] : codeRows(config)
  return [...codes, certificateRow(recordOf(device.prerequisites), config, status)]
}

function codeRows(config: Fields): FiscalRequirementRow[] {
  const inProduction = config.environment === 'production'
  const id = firstFilled(config, 'cscIdProduction') || (inProduction ? firstFilled(config, 'cscId') : '')
  return [
    {
      key: 'csc',
      label: 'CSC de produção',
      ready: isTruthySetting(config.cscProductionConfigured) || (inProduction && isTruthySetting(config.cscConfigured)),
      description: 'Confira o CSC de produção salvo na Central Fiscal.',
    },
    {
      key: 'csc-id',
      label: 'ID do CSC de produção',
      ready: /^\d{1,6}$/.test(id) && Number(id) > 0,
      description: 'Confira o identificador do CSC de produção.',
    },
  ]
}

function certificateRow(prerequisites: Fields, config: Fields, status: Fields): FiscalRequirementRow {
  const certificate = recordOf(status.certificate)
  const checked = isTruthySetting(recordOf(status.checks).certificate)
  const state = String(certificate.status ?? '')
  const configured =
    checked ||
    [config.certificateConfigured, prerequisites.certificateConfigured, certificate.configured, certificate.valid].some(
      isTruthySetting,
    )
  const invalid = no(certificate.valid) || ['expired', 'invalid', 'revoked'].includes(state)
  const valid =
    checked ||
    isTruthySetting(certificate.valid) ||
    state === 'valid' ||
    isTruthySetting(prerequisites.certificateValid)
  return {
    key: 'certificate',
    label: 'Certificado A1',
    ready: configured && valid && !invalid,
    description: invalid
      ? 'Certificado inválido ou vencido • confira o diagnóstico.'
      : configured
        ? 'Salvo no servidor • validação pendente.'
        : 'Confira o certificado salvo na Central Fiscal.',
  }
}
