import type { ReportColumn, ReportFilterItem } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import type { SoldGoods } from './sold-goods'

export type Goods = {
  product_id: number
  name: string
  barcode: string | null
  sku: string | null
  category: string | null
  unit: string | null
  stock: number
  min_stock: number
  cost: number
  price: number
  created_at: string
  supplier: string | null
}

/** Products as they are now, by name. */
export const goodsWhere = (condition: string, values: object = {}): Goods[] =>
  statement<Goods>(
    state.db,
    `SELECT p.id AS product_id, p.name, p.barcode, p.sku, p.category, p.unit, p.stock, p.min_stock, p.cost, p.price,
       p.created_at, (SELECT name FROM suppliers WHERE id = p.supplier_id) AS supplier
     FROM products p WHERE ${condition} ORDER BY p.natural_sort_key, p.id`,
  ).all(values)

/** All fields are written out: a record that grows from another one takes ten times as long, and there may be 30,000. */
export const withSales = (goods: Goods, sold: SoldGoods | undefined) => ({
  product_id: goods.product_id,
  name: goods.name,
  barcode: goods.barcode,
  sku: goods.sku,
  category: goods.category,
  unit: goods.unit,
  stock: goods.stock,
  min_stock: goods.min_stock,
  cost: goods.cost,
  price: goods.price,
  created_at: goods.created_at,
  supplier: goods.supplier,
  quantity: sold ? Math.round(sold.quantity * 1000) / 1000 : 0,
  revenue: sold ? Math.round(sold.revenue * 100) / 100 : 0,
  sales_count: sold?.sales_count ?? 0,
  last_sale: sold?.last_sale || null,
})

export const goodsColumns: ReportColumn[] = [
  { key: 'name', label: 'Produto' },
  { key: 'barcode', label: 'Código de barras' },
  { key: 'sku', label: 'SKU' },
  { key: 'category', label: 'Categoria' },
  { key: 'supplier', label: 'Fornecedor' },
  { key: 'unit', label: 'Unidade' },
  { key: 'stock', label: 'Estoque atual', type: 'number' },
  { key: 'min_stock', label: 'Mínimo', type: 'number' },
  { key: 'cost', label: 'Custo atual', type: 'money' },
  { key: 'price', label: 'Preço atual', type: 'money' },
  { key: 'quantity', label: 'Qtd. vendida no período', type: 'number' },
  { key: 'sales_count', label: 'Vendas', type: 'number' },
  { key: 'revenue', label: 'Total dos itens vendidos', type: 'money' },
  { key: 'last_sale', label: 'Última venda registrada', type: 'date' },
]

export const quantitiesFilter: ReportFilterItem = {
  label: 'Quantidades',
  value: 'Compare produtos da mesma unidade. Estoque, custo, preço e fornecedor refletem o cadastro atual.',
}
