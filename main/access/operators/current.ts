import type { OperatorView } from '../../../common/people/operator'
import { state } from '../../frame/state'
import { ensureMaintenanceOperator } from '../../support/technician/operator'
import { companyFacts } from './view'

/** The logged operator, with the company's facts as they are now. */
export function currentOperator(): OperatorView | null {
  const operator = ensureMaintenanceOperator()
  if (operator) state.currentOperator = { ...operator, ...companyFacts(operator) }
  return state.currentOperator
}
