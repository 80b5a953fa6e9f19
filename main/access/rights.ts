import type { OperatorView } from '../../common/people/operator'
import {
  canViewManagementFinancials,
  hasPermission,
  isExactOwnerAdminRole,
  isLoggedOwnerAdmin,
} from '../../common/people/roles'
import { state } from '../frame/state'

/** Whether the person at the till holds a right; nobody logged in holds none. */
export const currentOperatorHas = (right: string): boolean => hasPermission(state.currentOperator, right)

export function requirePermission(
  right: string,
  message = 'Seu operador não tem permissão para esta função.',
): OperatorView {
  if (!currentOperatorHas(right)) throw new Error(message)
  return state.currentOperator!
}

export const currentOperatorIsOwnerAdmin = (): boolean => isLoggedOwnerAdmin(state.currentOperator)

/** The action completes the sentence: "excluir funcionários". */
export function assertCurrentOperatorOwnerAdmin(action = 'concluir esta operação'): OperatorView {
  if (!currentOperatorIsOwnerAdmin()) throw new Error(`Somente o proprietário ou um administrador pode ${action}.`)
  return state.currentOperator!
}

export const currentOperatorCanViewManagementFinancials = (): boolean =>
  canViewManagementFinancials(state.currentOperator)

export function assertCurrentOperatorManagement(action = 'ver estas informações'): OperatorView {
  if (!currentOperatorCanViewManagementFinancials()) throw new Error(`Somente administrador ou gerente pode ${action}.`)
  return state.currentOperator!
}

/** Who looks after this computer and its data: the owner, an administrator or whoever may change the settings. */
export function currentOperatorMaintainsComputer(): boolean {
  const operator = state.currentOperator
  return (
    isExactOwnerAdminRole(operator?.role) ||
    operator?.permissions.some(right => right === '*' || right === 'settings') === true
  )
}
