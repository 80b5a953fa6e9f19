import { newAchievements } from './achievements'
import { teamHistory } from './history'
import { teamPerformance } from './performance'
import { saveGoal } from './save-goal'
import { vendorOfOperator } from './vendor'
import { bulkCommission, vendorRanking, vendorSales } from './vendor-sales'

export const teamChannels = {
  'team:performance': teamPerformance,
  'team:save': saveGoal,
  'team:history': teamHistory,
  'team:achievements': newAchievements,
  'team:context': vendorOfOperator,
  'vendors:performance': vendorRanking,
  'vendors:sales': vendorSales,
  'vendors:bulk-commission': bulkCommission,
}
