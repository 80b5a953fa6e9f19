import { formerRecords, hostIdMap } from '../../computer/host-ids'
import { assertHostMasterWrite, deviceRoleState, hostMasterRefusal } from '../../computer/role'

const label = 'Os lançamentos recebidos do Host'

/**
 * At a terminal, the entries of the Host of the moment, whoever made them: those of its copy and, until that has come, all
 * that the former Host had in its books.
 */
export const entriesFromHost = (): ReadonlySet<number> =>
  new Set(
    deviceRoleState().role === 'terminal'
      ? [...Object.values(hostIdMap().accounts ?? {}), ...formerRecords('accounts')]
      : [],
  )

/** Why nobody may pay or change what is the Host's here; for a screen that says so before money is counted. */
export const atHostOnly = (): string => hostMasterRefusal(label)

/**
 * At a terminal, the Host's entries can only be read: what is paid or changed here never reaches the Host, and its next copy
 * would open them again. Those made here stay free.
 */
export function assertNotHostManaged(accountIds: readonly (number | null | undefined)[]): void {
  const received = entriesFromHost()
  if (accountIds.some(id => received.has(Number(id)))) assertHostMasterWrite(label)
}
