/*
 * Defines what the team screens know of an employee: the row type, the roles on offer, and the
 * step from stored access to what the editor works on. accessOf gives the editor its starting
 * state, and presetOf supplies role and permissions for a new person or a newly chosen role. Both
 * pass permissions through expandFinancePermissions, so the two routes yield lists treated alike.
 */
import {
  expandFinancePermissions,
  isOwnerAdminRole,
  type OperatorRole,
  roleLabels,
  rolePermissionPresets,
} from '../../../../common/people/roles'
import type { WorkShiftRow } from '../../../../common/people/work-shifts'
import type { ResultOf } from '../../../../main/program/channels'
import { operatorShift, workShiftFor } from '../../shifts/work-shift-table'

/**
 * Extract picks the array form out of the channel's result type and [number] takes its element, so
 * the row type follows the channel.
 */
export type Employee = Extract<ResultOf<'operator:list'>, readonly unknown[]>[number]

/** Those who sell and serve first; the office after them. */
export const teamRoles: readonly OperatorRole[] = [
  'waiter',
  'kitchen',
  'owner',
  'admin',
  'manager',
  'cashier',
  'seller',
  'stock',
  'buyer',
  'finance',
  'mechanic',
]

/**
 * The Record type makes the compiler demand a text for each role. The teamRoles array has no such
 * check, so a new role must be added there by hand.
 */
export const roleDescriptions: Record<OperatorRole, string> = {
  owner: 'Controle total da empresa e das autorizações.',
  admin: 'Administra cadastros, configurações e equipe.',
  manager: 'Gerencia operação, caixa, fiscal e relatórios.',
  cashier: 'Vendas, clientes e rotina do caixa.',
  seller: 'Vendas e relacionamento com clientes.',
  stock: 'Produtos, estoque e fornecedores.',
  buyer: 'Compras, fornecedores, reposição e comparação de custos.',
  finance: 'Financeiro, indicadores e relatórios.',
  mechanic: 'Ordens de serviço, check-in, diagnóstico e execução da oficina.',
  waiter: 'Mesas, comandas e atendimento no salão.',
  kitchen: 'Acompanha preparo e pedidos da cozinha.',
}

/**
 * Object.hasOwn ignores inherited keys; with `in`, a role called "toString" would pass as known.
 */
const isKnownRole = (role: string): role is OperatorRole => Object.hasOwn(roleLabels, role)

/** A role written by an older program stands as it is. */
export const roleLabel = (role: string | null | undefined): string =>
  role && isKnownRole(role) ? roleLabels[role] : (role ?? '')

export const canBeDeleted = ({ role }: Employee): boolean => !isOwnerAdminRole(role)

/**
 * A shift from 08:00 to 14:00 ends in "08:00–14:00" here, and in "08:00 às 14:00" with the
 * separator the employee sheet passes.
 */
export const shiftText = (employee: Employee, between = '–'): string => {
  const { label, start, end } = operatorShift(employee)
  return `${label} • ${start}${between}${end}`
}

/** What the editor changes beside the typed fields. */
export type Access = { role: string; permissions: string[]; active: boolean; shift: WorkShiftRow }

/**
 * An unknown role keeps its name and starts from an empty permission list.
 */
export const presetOf = (role: string): Pick<Access, 'role' | 'permissions'> => ({
  role,
  permissions: expandFinancePermissions(isKnownRole(role) ? rolePermissionPresets[role] : []),
})

export const accessOf = (employee: Employee | null): Access =>
  employee
    ? {
        role: employee.role,
        permissions: expandFinancePermissions(employee.permissions),
        active: employee.active !== 0,
        shift: operatorShift(employee),
      }
    : { ...presetOf('cashier'), active: true, shift: { ...workShiftFor('morning') } }
