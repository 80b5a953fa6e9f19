/*
 * Binds the sheet's export and import to their channels, through byOperator.
 */
import { byOperator } from '../../access/guards'
import { exportSales } from './export'
import { importSalesHistory } from './import'

export const salesSheetChannels = byOperator({
  'sales:export': exportSales,
  'sales:import': importSalesHistory,
})
