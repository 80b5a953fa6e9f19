import type { ReportResult } from '../../../common/reports/result'
import type { PayloadOf } from '../../../main/program/channels'
import { rendererApi } from '../../shell/client'
import { reports } from '../store'
import { shapeInventoryBalance, shapeProductsSold } from './shape'

/** What was sold of the chosen goods, or what is in stock; one page of it, or all. */
export async function askProductReport(type: string, { all }: { all: boolean }): Promise<ReportResult> {
  const { dateFrom, dateTo, operatorNames, workShifts, cashDevices, selection } = reports()
  const chosen = { ...selection, ...(all && { exportAll: true, page: 1 }) }
  if (type === 'inventory_balance')
    return shapeInventoryBalance(
      await rendererApi.invoke('reports:inventory-balance', chosen as PayloadOf<'reports:inventory-balance'>),
    )
  return shapeProductsSold(
    await rendererApi.invoke('reports:products-sold', {
      dateFrom,
      dateTo,
      operatorNames,
      workShifts,
      cashDevices,
      ...chosen,
      ...(type === 'suppliers_sold' && { groupBy: 'supplier' }),
    }),
  )
}
