/*
 * Ties the channel names to the functions that answer them and sets the guard for each. byOperator
 * wraps the whole table, and single entries get a stricter guard on top: the right to the settings
 * for changing operations, catalogEdit for saving a service. Some handlers check further by
 * themselves, such as switchBusinessProfile with its PIN and segmentPreset when it applies, so an
 * entry that looks bare here may still refuse.
 */
import { businessProfilePresets } from '../../common/company/business-profiles'
import { byOperator, byRight } from '../access/guards'
import { catalogEdit } from '../catalog/guard'
import {
  applyOperationPreset,
  deleteOperation,
  listOperationPresets,
  listOperations,
  operationArea,
  saveOperation,
} from './operations/operations'
import { activeBusinessProfile } from './profile'
import { switchBusinessProfile } from './profile-switch'
import { segmentPreset } from './segment-preset'
import { saveAppointment } from './service/appointment'
import { saveContract } from './service/contract'
import { activeMembershipPlans, serviceDashboard } from './service/dashboard'
import { saveMembershipPlan } from './service/membership-plans'
import { saveServiceProduct } from './service/service-product'

/**
 * Two names lead to segmentPreset, so a change to it reaches the callers of both.
 */
export const businessChannels = byOperator({
  'business-profile:presets': () => businessProfilePresets,
  'business-profile:get': activeBusinessProfile,
  'business-profile:apply': switchBusinessProfile,
  'business-segment:preset': segmentPreset,
  'business:preset': segmentPreset,
  'operations:list': listOperations,
  'operations:area': operationArea,
  'operations:presets': listOperationPresets,
  'operations:apply-preset': byRight('settings', applyOperationPreset),
  'operations:save': byRight('settings', saveOperation),
  'operations:delete': byRight('settings', deleteOperation),
  'vertical:dashboard': serviceDashboard,
  'vertical:appointments:save': saveAppointment,
  'vertical:contracts:save': saveContract,
  'vertical:service:save': catalogEdit('Os produtos e o estoque mestre', saveServiceProduct),
  'service:membership-plans:list': activeMembershipPlans,
  'service:membership-plan:save': saveMembershipPlan,
})
