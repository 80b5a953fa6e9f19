import { operatorSyncStatus, syncSavedOperators } from '../../sync/operators'

export async function shareOperatorsNow() {
  await syncSavedOperators()
  return operatorSyncStatus()
}
