import { byOperator, byOwner, byRight, onHost } from '../access/guards'
import { newAchievements } from './achievements'
import { teamHistory } from './history'
import { teamPerformance } from './performance'
import { saveGoal } from './save-goal'
import { vendorOfOperator } from './vendor'
import { bulkCommission, vendorRanking, vendorSales } from './vendor-sales'

export const teamChannels = byOperator({
  'team:performance': teamPerformance,
  'team:save': byOwner('Definir metas e vincular vendedores', onHost('Metas e vendedores', saveGoal)),
  'team:history': teamHistory,
  'team:achievements': newAchievements,
  'team:context': vendorOfOperator,
  'vendors:performance': byRight('vendors', vendorRanking),
  'vendors:sales': byRight('vendors', vendorSales),
  'vendors:bulk-commission': byOwner(
    'alterar os vendedores e funcionários',
    onHost('Os vendedores e funcionários', bulkCommission),
  ),
})
