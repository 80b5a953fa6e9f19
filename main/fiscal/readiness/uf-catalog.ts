import type { JsonRecord } from '../../../common/json'
import { serverRequest } from '../../access/server/request'
import { messageOf } from '../../frame/failure'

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

const states: [uf: string, name: string, ibge: number, requirements?: JsonRecord][] = [
  ['AC', 'Acre', 12],
  ['AL', 'Alagoas', 27],
  ['AP', 'Amapá', 16],
  ['AM', 'Amazonas', 13],
  ['BA', 'Bahia', 29],
  ['CE', 'Ceará', 23],
  ['DF', 'Distrito Federal', 53],
  ['ES', 'Espírito Santo', 32],
  ['GO', 'Goiás', 52],
  ['MA', 'Maranhão', 21],
  ['MT', 'Mato Grosso', 51],
  ['MS', 'Mato Grosso do Sul', 50],
  ['MG', 'Minas Gerais', 31],
  ['PA', 'Pará', 15],
  ['PB', 'Paraíba', 25],
  [
    'PR',
    'Paraná',
    41,
    {
      authorizationModel65: true,
      cscByEnvironment: true,
      authorizationHint: 'Autorização de uso do sistema emissor para o modelo 65 no Receita/PR',
    },
  ],
  [
    'PE',
    'Pernambuco',
    26,
    {
      electronicPaymentLinkedToNfce: true,
      accreditation: true,
      cscByEnvironment: true,
      authorizationHint:
        'Credenciamento da NFC-e em homologação e produção, CSC do ambiente e pagamento eletrônico vinculado ao documento fiscal',
    },
  ],
  ['PI', 'Piauí', 22],
  ['RJ', 'Rio de Janeiro', 33],
  ['RN', 'Rio Grande do Norte', 24],
  ['RS', 'Rio Grande do Sul', 43],
  ['RO', 'Rondônia', 11],
  ['RR', 'Roraima', 14],
  [
    'SC',
    'Santa Catarina',
    42,
    {
      pafNfce: true,
      ttd: '707',
      cscByEnvironment: true,
      authorizationHint: 'Autorização de Uso de PAF-NFC-e no SAT vinculando desenvolvedor e estabelecimento',
    },
  ],
  ['SP', 'São Paulo', 35],
  ['SE', 'Sergipe', 28],
  ['TO', 'Tocantins', 17],
]

export const FISCAL_UF_CATALOG: FiscalUf[] = states.map(([uf, name, ibge, stateRequirements = null]) => ({
  uf,
  name,
  ibge,
  nfe: true,
  nfce: true,
  nfse: false,
  primary: 'nfce',
  stateRequirements,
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
