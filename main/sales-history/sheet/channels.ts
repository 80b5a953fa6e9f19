import { exportSales } from './export'
import { importSalesHistory } from './import'

export const salesSheetChannels = {
  'sales:export': exportSales,
  'sales:import': importSalesHistory,
}
