/*
 * Offers the recent sales as `sales:recent`, wrapped by `byOperator`.
 */
import { byOperator } from '../../access/guards'
import { recentSales } from './recent'

export const salesListChannels = byOperator({
  'sales:recent': recentSales,
})
