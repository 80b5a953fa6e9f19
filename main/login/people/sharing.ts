import { operatorSyncStatus, shareSavedOperators } from '../../sync/people/confirm-operators'

export async function shareOperatorsNow() {
  await shareSavedOperators()
  return operatorSyncStatus()
}
