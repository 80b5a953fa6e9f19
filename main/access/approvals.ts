import type { OperatorView } from '../../common/people/operator'
import { state } from '../frame/state'
import { type TenantRequestContext, tenantContextChanged, tenantRequestContext } from '../frame/tenant-context'
import { currentOperatorHas, requirePermission } from './rights'

/*
 * Somebody with the right typed their PIN for the person at the till. The request that they approved comes right after
 * it, and this is what it finds: the page's own word that a PIN was right proves nothing.
 */

const validMs = 60_000

type Approval = { right: string; operatorId: number; until: number; context: TenantRequestContext }
let approval: Approval | null = null

export function leaveApproval(right: string): void {
  const operator = state.currentOperator
  if (operator)
    approval = { right, operatorId: operator.id, until: Date.now() + validMs, context: tenantRequestContext() }
}

export const forgetApprovals = (): void => {
  approval = null
}

/** The right itself, or an approval that was given for one such request. It is used up, whatever becomes of the request. */
export function requireRightOrApproval(right: string, refusal?: string): OperatorView {
  if (currentOperatorHas(right)) return state.currentOperator!
  const given = approval
  const holds =
    given?.right === right &&
    given.operatorId === state.currentOperator?.id &&
    given.until >= Date.now() &&
    !tenantContextChanged(given.context)
  if (!holds) return requirePermission(right, refusal)
  forgetApprovals()
  return state.currentOperator!
}
