import { audit } from '../../../main/frame/audit'
import { quietly } from '../../../main/frame/quietly'
import { state } from '../../../main/frame/state'

/** Notes what was changed and by whom. The change stands already: without its note, too. */
export function noteChange(action: string, details: Record<string, unknown>): void {
  const operator = state.currentOperator
  const operatorName = operator?.name || operator?.username || ''
  quietly('Auditoria de autopeças', () => audit(operator?.id, action, { ...details, operatorName }))
}
