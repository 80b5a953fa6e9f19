import { canAdministerEmployees } from '../../../common/people/roles'
import { state } from '../../frame/state'
import { assertHostMasterWrite } from '../../sync/device-role'
import { operatorSyncStatus, syncSavedOperators } from '../../sync/operators'

function requireEmployeeAdministration(): void {
  if (!canAdministerEmployees(state.currentOperator)) throw new Error('Sem permissão para administrar funcionários.')
}

/** Whether the other computers have the people and PINs of today. */
export function operatorSharing() {
  requireEmployeeAdministration()
  return operatorSyncStatus()
}

export async function shareOperatorsNow() {
  requireEmployeeAdministration()
  assertHostMasterWrite('Funcionários e PINs')
  await syncSavedOperators()
  return operatorSyncStatus()
}
