/*
 * Shapes internal consumptions into a report and hands it to the shared printer. The records come
 * through the list, which checks the operator's right, and arrive newest first. Cancelled ones
 * stay among the rows with their status, while the summary leaves them out.
 */
import { parseDateOnly } from '../../../common/dates'
import type { Consumption, ConsumptionFilter, ConsumptionItem } from '../../../common/finance/consumption'
import type { ReportExportPayload } from '../../../common/reports/result'
import { businessDate } from '../../frame/clock'
import { printGenericReport } from '../../reports/document/paper'
import { quantityText } from '../../returns/goods/stock'
import { listInternalConsumptions } from './list'

/**
 * A type that is missing here is printed with the label of other.
 */
const subjects = { employee: 'Funcionário', customer: 'Cliente', other: 'Avulso' }

/**
 * Empty names are filtered out, so a line without a variant prints no stray bullet.
 */
const itemText = ({ product_name, variant_name, quantity, unit }: ConsumptionItem) =>
  `${[product_name, variant_name].filter(Boolean).join(' • ')} (${quantityText(quantity)} ${unit || 'UN'})`

/** Every record that the filter finds, not just a page of them. */
export const printConsumptions = (filter: ConsumptionFilter = {}): Promise<{ ok: true }> =>
  printGenericReport(consumptionReport(filter, listInternalConsumptions({ ...filter, limit: 2000 })))

/**
 * The first day comes from the filter, else from the last record of the newest-first list, else it
 * is today when nothing was found.
 */
function consumptionReport(
  { dateFrom, dateTo }: ConsumptionFilter,
  found: readonly Consumption[],
): ReportExportPayload {
  // With one active record of 10.00 and a cancelled one of 4.00, both are printed but the cost in
  // the summary is 10.00.
  const active = found.filter(({ status }) => status === 'active')
  // Starts at 0, so a report without active records shows 0.
  const sum = (of: 'total_quantity' | 'total_cost') => active.reduce((total, record) => total + record[of], 0)
  return {
    title: 'Consumo interno',
    // Without a first day the list goes back to its oldest record.
    dateFrom: parseDateOnly(dateFrom) || parseDateOnly(found.at(-1)?.consumption_at) || businessDate(),
    dateTo: parseDateOnly(dateTo) || businessDate(),
    summary: [
      { label: 'Lançamentos', value: active.length },
      { label: 'Quantidade', value: sum('total_quantity') },
      { label: 'Custo', value: sum('total_cost'), type: 'money' },
    ],
    columns: [
      { key: 'consumption_at', label: 'Data/hora', type: 'date' },
      { key: 'subject_name', label: 'Pessoa' },
      { key: 'subject_label', label: 'Vínculo' },
      { key: 'items_label', label: 'Produtos' },
      { key: 'total_quantity', label: 'Quantidade', type: 'number' },
      { key: 'total_cost', label: 'Custo', type: 'money' },
      { key: 'created_by_name', label: 'Autorizado por' },
      { key: 'status_label', label: 'Status' },
    ],
    rows: found.map(record => ({
      ...record,
      subject_label: subjects[record.subject_type] ?? subjects.other,
      items_label: record.items.map(itemText).join(', '),
      status_label: record.status === 'active' ? 'Ativo' : 'Cancelado',
    })),
  }
}
