import { useCallback } from 'react'
import { operatorCan } from '../../../common/people/roles'
import { useShell } from '../../shell/layout/shell'
import { type LedgerAction, rightFor } from './actions'

/** What the person at the screen may do with bills. */
export function useLedgerRights(): (action: LedgerAction) => boolean {
  const { operator } = useShell('operator')
  return useCallback(action => operatorCan(operator, rightFor[action]), [operator])
}
