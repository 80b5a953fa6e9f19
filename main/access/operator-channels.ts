/*
 * Ties the channel names for operators, work shifts, the audit list and presence to their
 * handlers, with a guard beside the name where one is set here. Guards nest and the outer one runs
 * first, so its refusal is the one thrown when several would fail. A handler is reached only after
 * the guards around it have passed.
 */
import { canAdministerEmployees, canReadAudit } from '../../common/people/roles'
import { operatorSyncStatus } from '../sync/people/confirm-operators'
import { listAudit } from './audit-list'
import { authorizeOnce } from './authorize'
import { completeCompanyProfile, completeCompanyWhatsApp } from './company/completion'
import { getWorkShifts, saveWorkShifts } from './company/work-shifts'
import { byOwner, byOwnerOnHost, byRule, onHost } from './guards'
import { deleteOperator, listOperators, saveOperator } from './operators/employees'
import { firstAdminStatus, setFirstAdminPin } from './operators/first-access'
import { recoverAdminPin } from './operators/pin-recovery'
import { completeFirstAccess, updateProfile } from './operators/profile'
import { shareOperatorsNow } from './operators/sharing'
import { loginOperator, logoutOperator, operatorAtWork } from './till/login'
import { updatePresence } from './till/presence'
import { returnToCashOperator, switchToAdmin } from './till/switch'

const noAdministration = 'Sem permissão para administrar funcionários.'

/**
 * Saving an operator passes three checks in turn: the role rule, then owner or administrator, then
 * the Host. The label given to byOwnerOnHost serves twice: lowercased it becomes the action
 * 'alterar funcionários e pins' for the owner check, unchanged it goes to the Host check. onHost
 * adds no rule about who may ask; it only carries over one that the handler already has.
 */
export const operatorChannels = {
  'operator:current': operatorAtWork,
  'operator:login': loginOperator,
  'operator:logout': logoutOperator,
  'operator:switch-admin': switchToAdmin,
  'operator:return-to-cash-operator': returnToCashOperator,
  'operator:authorize': authorizeOnce,
  'operator:first-admin-status': firstAdminStatus,
  'operator:set-first-admin-pin': setFirstAdminPin,
  'operator:recover-admin-pin': recoverAdminPin,
  'operator:complete-first-access': completeFirstAccess,
  'operator:complete-company-whatsapp': completeCompanyWhatsApp,
  'operator:complete-company-profile': completeCompanyProfile,
  // A terminal's people would be overwritten by the Host's.
  'operator:update-profile': onHost('Funcionários e PINs', updateProfile),
  'operator:list': listOperators,
  'operator:save': byRule(
    canAdministerEmployees,
    'Sem permissão para cadastrar ou editar funcionários.',
    byOwnerOnHost('Funcionários e PINs', saveOperator),
  ),
  'operator:delete': byOwner('excluir funcionários', onHost('Excluir funcionários e revogar PINs', deleteOperator)),
  'operator:sync-status': byRule(canAdministerEmployees, noAdministration, operatorSyncStatus),
  'operator:sync-now': byRule(
    canAdministerEmployees,
    noAdministration,
    byOwnerOnHost('Funcionários e PINs', shareOperatorsNow),
  ),
  'work-shifts:get': getWorkShifts,
  'work-shifts:save': byOwner('alterar os horários gerais dos turnos', saveWorkShifts),
  'audit:list': byRule(canReadAudit, 'Sem permissão para consultar a auditoria', listAudit),
  'presence:update': updatePresence,
}
