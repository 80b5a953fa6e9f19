import { recentSales } from './recent'

export const salesListChannels = {
  'sales:recent': recentSales,
}
