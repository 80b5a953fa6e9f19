/*
 * Maps each cost channel to its handler and passes them to byRight with the finance right, so they
 * share one requirement and one refusal message.
 */
import { byRight } from '../../access/guards'
import { costDashboard } from './dashboard'
import { listCosts } from './list'
import { removeCosts, removeCostsSafely } from './remove'
import { saveCost } from './save'
import { saveStockWaste } from './waste'

export const costChannels = byRight(
  'finance',
  {
    'costs:list': listCosts,
    'costs:save': saveCost,
    'costs:save-stock-waste': saveStockWaste,
    'costs:delete': removeCosts,
    'costs:delete-safe': removeCostsSafely,
    'costs:dashboard': costDashboard,
  },
  'Seu funcionário não tem permissão para esta operação financeira.',
)
