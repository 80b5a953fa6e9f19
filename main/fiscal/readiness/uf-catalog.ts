import { brazilianStates } from '../../../common/fiscal/states'
import type { JsonRecord } from '../../../common/json'
import { messageOf } from '../../frame/failure'
import { serverRequest } from '../../server/request'

/** A state, and what it asks for before a shop there may issue NFC-e. */
export type FiscalUf = {
  uf: string
  name: string
  ibge: number
  nfe: true
  nfce: true
  nfse: false
  primary: 'nfce'
  stateRequirements: JsonRecord | null
}

const requirements: Record<string, JsonRecord> = {
  PR: {
    authorizationModel65: true,
    cscByEnvironment: true,
    authorizationHint: 'Autorização de uso do sistema emissor para o modelo 65 no Receita/PR',
  },
  PE: {
    electronicPaymentLinkedToNfce: true,
    accreditation: true,
    cscByEnvironment: true,
    authorizationHint:
      'Credenciamento da NFC-e em homologação e produção, CSC do ambiente e pagamento eletrônico vinculado ao documento fiscal',
  },
  SC: {
    pafNfce: true,
    ttd: '707',
    cscByEnvironment: true,
    authorizationHint: 'Autorização de Uso de PAF-NFC-e no SAT vinculando desenvolvedor e estabelecimento',
  },
}

export const FISCAL_UF_CATALOG: FiscalUf[] = brazilianStates.map(([uf, name, ibge]) => ({
  uf,
  name,
  ibge,
  nfe: true,
  nfce: true,
  nfse: false,
  primary: 'nfce',
  stateRequirements: requirements[uf] ?? null,
}))

export async function fiscalUfCatalog(): Promise<JsonRecord> {
  try {
    return await serverRequest('/api/fiscal/uf-catalog', { timeout: 15_000, retries: 0, priority: 'realtime' })
  } catch (error) {
    // The states are the same without the cloud.
    const { length: count } = FISCAL_UF_CATALOG
    return { ok: true, states: FISCAL_UF_CATALOG, count, offlineFallback: true, warning: messageOf(error) }
  }
}
