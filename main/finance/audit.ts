import { audit } from '../frame/audit'
import { quietly } from '../frame/quietly'
import { state } from '../frame/state'

/** For what is done already and must not fail for want of its trace. */
export const financeAudit = (action: string, details: object): void =>
  quietly(`Auditoria financeira pendente (${action})`, () => audit(state.currentOperator?.id, action, details))
