import {
  financeRight,
  isOwnerAdminRole,
  normalizedRoleName,
  type PermissionKey,
  permissionLabels,
} from '../../common/people/roles'
import { digitsOf } from '../../common/text'
import { audit } from '../frame/audit'
import { state } from '../frame/state'
import { leaveApproval } from './approvals'
import { activeUsersByPin, storedPermissions, type UserRow } from './operators/pin-hash'
import { PinRefused, wrongPin } from './pin-refusal'

/** The person whose PIN approved something. Nobody is logged in by it; the caller writes who approved. */
export type Approver = { id: number; name: string; role: string; permissions: string[] }

/** Anybody who holds the right may approve. The PIN counts as it was typed. */
export function authorizeAdminPin(pin: unknown, permission = 'finance'): Approver {
  const [row] = activeUsersByPin(pin)
  if (!row) throw new PinRefused('PIN inválido. Confira o PIN pessoal do autorizador.')

  const approver = {
    id: row.id,
    name: row.name,
    role: normalizedRoleName(row.role),
    permissions: storedPermissions(row.permissions_json),
  }
  const qualified = permission ? financeRight(approver, permission) : managesCompany(row)
  if (!qualified)
    throw new PinRefused(
      `Este PIN não possui a permissão “${nameOf(permission)}”. Libere-a no cadastro do funcionário.`,
    )
  return approver
}

/** As the owner reads it where rights are given. What is not offered there comes with the whole company. */
const nameOf = (permission: string): string => permissionLabels[permission as PermissionKey] ?? 'administrativa'

/** Only an owner or administrator may approve. The action completes the sentence: "restaurar o backup". */
export function authorizeOwnerAdminPin(pin: unknown, action = 'concluir esta operação', field?: string): UserRow {
  const digits = digitsOf(pin)
  if (!hasPinLength(digits))
    throw new PinRefused(`Informe o PIN do proprietário ou administrador para ${action}.`, field)
  const [row] = activeUsersByPin(digits)
  if (!row) throw new PinRefused('PIN do proprietário ou administrador inválido.', field)
  if (!managesCompany(row)) throw new PinRefused('Este usuário não possui autorização administrativa.', field)
  return row
}

type CashSessionOwner = { operator_id?: number | null; operator_name?: string | null }
export type CashCloseApprover = UserRow & { permissions: string[]; administrator: boolean }

/** Everybody closes their own cash session, while logged in; an administrator closes anybody's. */
export function authorizeCashClosePin(pin: unknown, cashSession: CashSessionOwner): CashCloseApprover {
  const digits = digitsOf(pin)
  if (!hasPinLength(digits)) throw new Error('Informe o PIN pessoal de 4 a 8 números para fechar o caixa.')
  const [row] = activeUsersByPin(digits)
  if (!row) throw new Error('PIN inválido. Confira o PIN pessoal informado.')

  const administrator = managesCompany(row)
  if (!administrator && !ownsCashSession(row, cashSession))
    throw new Error(
      'Cada funcionário pode fechar somente o próprio caixa. Use o PIN do responsável por este turno ou um PIN administrativo.',
    )
  if (!administrator && state.currentOperator?.id !== row.id)
    throw new Error('Entre com o funcionário responsável pelo caixa e informe o PIN pessoal dele para fechar.')
  return { ...row, permissions: storedPermissions(row.permissions_json), administrator }
}

/** By id; older sessions know their operator by name alone. */
export function ownsCashSession(operator: { id: number; name: string }, session: CashSessionOwner): boolean {
  if (session.operator_id) return Number(session.operator_id) === Number(operator.id)
  const name = plainName(session.operator_name)
  return name !== '' && name === plainName(operator.name)
}

const plainName = (name: unknown) =>
  String(name ?? '')
    .trim()
    .toLowerCase()

const hasPinLength = (digits: string) => digits.length >= 4 && digits.length <= 8

const managesCompany = (row: UserRow) =>
  isOwnerAdminRole(row.role) || storedPermissions(row.permissions_json).includes('*')

type Confirmation = { permission: string; message?: string; pin?: string; strict?: boolean }

/**
 * A single confirmation in a dialog. Who already holds the right confirms by being logged in, unless the dialog is
 * strict; otherwise anybody with the right may type their PIN.
 */
export function authorizeOnce({ permission, message, pin, strict = false }: Confirmation) {
  const operator = state.currentOperator
  const grants = (permissions: readonly string[]) =>
    permissions.includes('*') || (!!permission && permissions.includes(permission))
  const details = { permission, message, operatorId: operator?.id ?? null }

  if (strict !== true && operator && grants(operator.permissions)) {
    audit(operator.id, 'authorization.self_confirmed', details)
    return { ok: true as const, user: operator }
  }
  const people = pin ? activeUsersByPin(pin) : []
  if (pin && !people.length) throw wrongPin()
  const approver = people.find(row => grants(storedPermissions(row.permissions_json)))
  if (!approver) throw new Error('PIN inválido ou sem permissão para autorizar esta operação.')
  audit(approver.id, 'authorization.approved', details)
  leaveApproval(permission)
  return { ok: true as const, user: { id: approver.id, name: approver.name } }
}
