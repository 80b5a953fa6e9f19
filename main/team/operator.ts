import type { OperatorView } from '../../common/people/operator'
import { state } from '../frame/state'

export function requireOperator(): OperatorView {
  if (!state.currentOperator) throw new Error('Entre com seu operador.')
  return state.currentOperator
}

/** A technician sells under the number of whoever is in charge, but for nobody's goal. */
export const technicianUsername = 'suporte-tecnico'
