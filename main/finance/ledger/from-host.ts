import type { LedgerEntry } from '../../../common/finance/ledger'
import { hostIdMap } from '../../computer/host-ids'
import { assertHostMasterWrite, deviceRoleState } from '../../computer/role'

/** At a terminal, the entries that came with the Host's copy. */
export const entriesFromHost = (): ReadonlySet<number> =>
  new Set(deviceRoleState().role === 'terminal' ? Object.values(hostIdMap().accounts ?? {}) : [])

/**
 * At a terminal, entries that the Host sent can only be read: what is paid or changed here never reaches the Host, and its
 * next copy would open them again. Those made here stay free.
 */
export function assertNotHostManaged(accountIds: readonly number[]): void {
  const received = entriesFromHost()
  if (accountIds.some(id => received.has(Number(id)))) assertHostMasterWrite('Os lançamentos recebidos do Host')
}

/** An installment of store credit is this computer's own, whatever came in for the entry that mirrors it. */
export const assertMadeHere = (entries: readonly LedgerEntry[]): void =>
  assertNotHostManaged(entries.filter(entry => !entry.credit_installment_id).map(({ id }) => id))
