/*
 * Decides who is named as answering for a return, or throws. The logged-in operator is tried
 * first; only without the right there does the typed PIN count.
 */
import { type ReturnRight, userCanProductReturn } from '../../common/selling/returns'
import type { Approver } from '../access/authorize'
import { activeUsersByPin, storedPermissions } from '../access/operators/pin-hash'
import { PinRefused, wrongPin } from '../access/pin-refusal'
import { state } from '../frame/state'

const refusals: Record<ReturnRight, string> = {
  returns:
    'Este operador não tem permissão para registrar devoluções. Peça a liberação no cadastro de funcionários ou informe um PIN autorizado.',
  returns_manage: 'Informe o PIN de alguém com permissão para perdas e quarentena.',
}

/** Who answers for a return: the person at the till, or else whoever's PIN was typed. */
export function authorizeProductReturn(right: ReturnRight = 'returns', pin: unknown = ''): Approver {
  const operator = state.currentOperator
  // Checked before the PIN, so even a wrong PIN is ignored when the operator holds the right.
  if (operator && userCanProductReturn(operator, right)) {
    const { id, name, username, role, permissions } = operator
    return { id, name: name || username || 'Operador', role: role || '', permissions }
  }
  // Null becomes no PIN, and ' 2580 ' is looked up as '2580'.
  const typed = String(pin ?? '').trim()
  const people = typed ? activeUsersByPin(typed) : []
  if (typed && !people.length) throw wrongPin()
  // A PIN may match several active users, so the first one who holds the right is taken.
  const approver = people
    .map(({ id, name, role, permissions_json }) => ({
      id,
      name: name || 'Autorizador',
      role: role || '',
      permissions: storedPermissions(permissions_json),
    }))
    .find(person => userCanProductReturn(person, right))
  if (!approver) throw new PinRefused(refusals[right])
  return approver
}
