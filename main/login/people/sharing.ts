import { operatorSyncStatus, syncSavedOperators } from '../../sync/people/confirm-operators'

export async function shareOperatorsNow() {
  await syncSavedOperators()
  return operatorSyncStatus()
}
