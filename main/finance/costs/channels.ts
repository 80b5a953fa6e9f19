import { byRight } from '../../access/guards'
import { costDashboard } from './dashboard'
import { listCosts } from './list'
import { removeCosts, removeCostsSafely } from './remove'
import { saveCost } from './save'
import { saveStockWaste } from './waste'

const forFinance = <H extends (payload: never) => unknown>(handler: H): H =>
  byRight('finance', handler, 'Seu funcionário não tem permissão para esta operação financeira.')

export const costChannels = {
  'costs:list': forFinance(listCosts),
  'costs:save': forFinance(saveCost),
  'costs:save-stock-waste': forFinance(saveStockWaste),
  'costs:delete': forFinance(removeCosts),
  'costs:delete-safe': forFinance(removeCostsSafely),
  'costs:dashboard': forFinance(costDashboard),
}
