import { listAudit } from './audit-list'
import { authorizeOnce } from './authorize'
import { completeCompanyProfile, completeCompanyWhatsApp } from './company/completion'
import { getWorkShifts, saveWorkShifts } from './company/work-shifts'
import { deleteOperator, listOperators, saveOperator } from './operators/employees'
import { firstAdminStatus, setFirstAdminPin } from './operators/first-access'
import { recoverAdminPin } from './operators/pin-recovery'
import { completeFirstAccess, updateProfile } from './operators/profile'
import { operatorSharing, shareOperatorsNow } from './operators/sharing'
import { currentOperator } from './operators/view'
import { loginOperator, logoutOperator } from './till/login'
import { updatePresence } from './till/presence'
import { returnToCashOperator, switchToAdmin } from './till/switch'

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
