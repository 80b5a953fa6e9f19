import { canViewManagementFinancials, hasPermission, type OperatorRights } from '../../../common/people/roles'
import { digitsOf } from '../../../common/text'
import type { Approver } from '../../access/authorize'
import { activeUsersByPin, storedPermissions } from '../../access/operators/pin-hash'
import { wrongPin } from '../../access/pin-refusal'
import { state } from '../../frame/state'

/** Management, and whoever looks after the shop's money. */
const managesConsumption = (person: OperatorRights | null): boolean =>
  canViewManagementFinancials(person) || hasPermission(person, 'finance')

/** The action completes the sentence: "consultar o consumo interno". */
export function assertCurrentOperatorInternalConsumption(action: string): void {
  if (!managesConsumption(state.currentOperator))
    throw new Error(
      `Este funcionário não possui permissão financeira para ${action}. Libere a função Financeiro no cadastro dele.`,
    )
}

/** Whoever stands at the till, the goods leave the shop under the name of the person whose PIN was typed. */
export function authorizeInternalConsumptionPin(pin: unknown, action: string): Approver {
  const digits = digitsOf(pin)
  if (digits.length < 4 || digits.length > 8) throw new Error('Informe um PIN autorizado de 4 a 8 números.')
  const [row] = activeUsersByPin(digits)
  if (!row) throw wrongPin()
  const person = { ...row, permissions: storedPermissions(row.permissions_json) }
  if (!managesConsumption(person))
    throw new Error(
      `PIN sem permissão para ${action}. Use o PIN do proprietário, administrador, gerente ou responsável financeiro.`,
    )
  const { id, name, role, permissions } = person
  return { id, name, role, permissions }
}
