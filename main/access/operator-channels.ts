import { listAudit } from './audit-list'
import { authorizeOnce } from './authorize'
import { completeCompanyProfile, completeCompanyWhatsApp } from './company-record'
import { firstAdminStatus, setFirstAdminPin } from './first-access'
import { loginOperator, logoutOperator } from './operator-login'
import { completeFirstAccess, updateProfile } from './operator-profile'
import { operatorSharing, shareOperatorsNow } from './operator-sharing'
import { returnToCashOperator, switchToAdmin } from './operator-switch'
import { currentOperator } from './operator-view'
import { deleteOperator, listOperators, saveOperator } from './operators'
import { recoverAdminPin } from './pin-recovery'
import { updatePresence } from './presence'
import { getWorkShifts, saveWorkShifts } from './work-shifts'

export const operatorChannels = {
  'operator:current': currentOperator,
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
  'operator:update-profile': updateProfile,
  'operator:list': listOperators,
  'operator:save': saveOperator,
  'operator:delete': deleteOperator,
  'operator:sync-status': operatorSharing,
  'operator:sync-now': shareOperatorsNow,
  'work-shifts:get': getWorkShifts,
  'work-shifts:save': saveWorkShifts,
  'audit:list': listAudit,
  'presence:update': updatePresence,
}
