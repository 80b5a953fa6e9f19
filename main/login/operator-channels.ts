import { canAdministerEmployees, canReadAudit } from '../../common/people/roles'
import { listAudit } from '../access/audit-list'
import { authorizeOnce } from '../access/authorize'
import { byAnybody, byOperator, byOwner, byOwnerOnHost, byRule, onHost } from '../access/guards'
import { saveWorkShifts } from '../access/save-work-shifts'
import { updatePresence } from '../access/till/presence'
import { getWorkShifts } from '../access/work-shifts'
import { namingFields } from '../frame/field-refusal'
import { operatorSyncStatus } from '../sync/people/confirm-operators'
import { completeCompanyProfile, completeCompanyWhatsApp } from './account/completion'
import { deleteOperator, listOperators, saveOperator } from './people/employees'
import { completeFirstAccess, updateProfile } from './people/profile'
import { shareOperatorsNow } from './people/sharing'
import { firstAdminStatus, setFirstAdminPin } from './pin/first-access'
import { loginOperator, logoutOperator, operatorAtWork } from './pin/login'
import { recoverAdminPin } from './pin/recovery'
import { returnToCashOperator, switchToAdmin } from './pin/switch'

const noAdministration = 'Sem permissão para administrar funcionários.'

/** The PIN screen: who is here, and how somebody gets in. */
const gateChannels = byAnybody({
  'operator:current': operatorAtWork,
  'operator:login': loginOperator,
  'operator:logout': logoutOperator,
  'operator:first-admin-status': firstAdminStatus,
  'operator:set-first-admin-pin': setFirstAdminPin,
  'operator:recover-admin-pin': recoverAdminPin,
})

export const operatorChannels = byOperator({
  ...gateChannels,
  'operator:switch-admin': switchToAdmin,
  'operator:return-to-cash-operator': returnToCashOperator,
  'operator:authorize': authorizeOnce,
  'operator:complete-first-access': completeFirstAccess,
  'operator:complete-company-whatsapp': completeCompanyWhatsApp,
  'operator:complete-company-profile': completeCompanyProfile,
  ...namingFields({
    // A terminal's people would be overwritten by the Host's.
    'operator:update-profile': onHost('Funcionários e PINs', updateProfile),
    'operator:save': byRule(
      canAdministerEmployees,
      'Sem permissão para cadastrar ou editar funcionários.',
      byOwnerOnHost('Funcionários e PINs', saveOperator),
    ),
  }),
  'operator:list': listOperators,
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
})
