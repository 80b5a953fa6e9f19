import { audit } from '../frame/audit'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'

/** For what is done already and must not fail for want of its trace. */
export function financeAudit(action = 'finance.event', details: object = {}): boolean {
  try {
    audit(state.currentOperator?.id, action, details)
    return true
  } catch (error) {
    appendRuntimeLog(`Auditoria financeira pendente (${action}): ${messageOf(error)}`)
    return false
  }
}
