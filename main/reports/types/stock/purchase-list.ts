import type { ReportResult } from '../../../../common/reports/result'
import { purchaseListData } from '../../../stock/purchase-list/list'
import { money, quantity } from '../figures'

/** What the shop has to buy now, whatever period was asked for. */
export function purchaseListReport(): ReportResult {
  const { rows, groups, totalItems, totalUnits, estimatedCost } = purchaseListData()
  return {
    summary: [
      { label: 'Produtos para comprar', value: totalItems },
      { label: 'Unidades sugeridas', value: quantity(totalUnits) },
      money('Custo estimado', estimatedCost),
      { label: 'Fornecedores', value: groups.length },
    ],
    columns: [
      { key: 'name', label: 'Produto' },
      { key: 'supplier_name', label: 'Fornecedor' },
      { key: 'stock', label: 'Estoque atual' },
      { key: 'suggested_quantity', label: 'Comprar' },
      { key: 'estimated_cost', label: 'Custo estimado', type: 'money' },
    ],
    // All that the shopping list knows of a product would be ten times as much.
    rows: rows.map(({ id, name, supplier_name, stock, unit, suggested_quantity, estimated_cost }) => ({
      ...{ id, name, supplier_name, stock, unit, suggested_quantity, estimated_cost },
    })),
    printable: true,
  }
}
