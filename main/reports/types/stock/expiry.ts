import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { expirySummary } from '../../../stock/lots/expiry'

/** What is in stock and expires, or has expired, in the period. */
export function expiryReport({ start, end }: ReportScope): ReportResult {
  const rows = expirySummary({ status: 'all' })
    .rows.filter(({ expiration_date }) => expiration_date >= start && expiration_date <= end)
    .map(({ id, product_id, product_name, lot_code, ...lot }) => ({
      ...{ id, product_id, product_name, lot_code },
      expiration_date: lot.expiration_date,
      days_remaining: lot.days_remaining,
      available_quantity: lot.available_quantity,
      unit: lot.unit,
      supplier_name: lot.supplier_name,
    }))
  const expired = rows.filter(({ days_remaining }) => (days_remaining ?? 0) < 0).length
  return {
    summary: [
      { label: 'Lotes no período', value: rows.length },
      { label: 'Vencidos hoje', value: expired },
      { label: 'Ainda na validade', value: rows.length - expired },
    ],
    columns: [
      { key: 'product_name', label: 'Produto' },
      { key: 'lot_code', label: 'Lote' },
      { key: 'expiration_date', label: 'Validade', type: 'date' },
      { key: 'days_remaining', label: 'Dias até vencer' },
      { key: 'available_quantity', label: 'Quantidade atual' },
      { key: 'unit', label: 'Unidade' },
      { key: 'supplier_name', label: 'Fornecedor' },
    ],
    rows,
    selectedFilters: [
      { label: 'Período', value: 'Data de validade do lote; quantidades disponíveis no estoque atual' },
    ],
    printable: true,
  }
}
