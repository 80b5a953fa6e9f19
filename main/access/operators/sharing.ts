import { operatorSyncStatus, syncSavedOperators } from '../../sync/people/operators'

export async function shareOperatorsNow() {
  await syncSavedOperators()
  return operatorSyncStatus()
}
