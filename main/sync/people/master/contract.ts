import { textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { Failure } from '../../../frame/failure'

/** Which form the Host's copy has. A terminal takes over the forms that it knows, and no other. */
export const hostMasterContract = 'host-master-v7-petshop'

const understood = new Set(['host-master-v6-full-catalog', hostMasterContract])

/** The cloud's view of the Host's data. */
export type MasterState = {
  [field: string]: unknown
  revision?: unknown
  ready?: unknown
  syncContract?: unknown
  hostDeviceId?: unknown
  operatorHash?: unknown
  snapshot?: unknown
}

export const contractOf = (master: MasterState): string =>
  textOf(master.syncContract) || textOf(recordOf(master.snapshot).syncContract)

export function assertCompatibleMasterContract(contract: unknown): void {
  if (understood.has(textOf(contract))) return
  throw new Failure(
    'SYNC_VERSION_INCOMPATIBLE',
    'As versões destes computadores usam formatos de sincronização incompatíveis. Atualize o Host e este caixa para a versão atual. Os dados locais foram preservados.',
  )
}

export const revisionOf = (value: unknown): number => Math.max(0, Number(value) || 0)
