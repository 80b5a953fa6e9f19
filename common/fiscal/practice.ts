/*
 * Builds the checklist for test notes from what the device reports about its CSC and certificate,
 * changing nothing itself.
 */
import type { Fields } from '../fields'
import { recordOf } from '../json'

/** What practice needs before the first test note. */
export function fiscalHomologationPrerequisites(device: Fields) {
  // The comparisons below accept the boolean true alone; a '1' or 'true' leaves an item unready.
  const known = recordOf(device.prerequisites)
  const configured = known.certificateConfigured === true
  // A validity flag without an installed certificate counts for nothing, so ready implies
  // configured, and validationPending means installed but not confirmed valid.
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
