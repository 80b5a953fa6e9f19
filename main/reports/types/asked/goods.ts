/*
 * Reads products for the answers about goods, in two steps: first a list of ids, then the full
 * records for such a list, joined with what each product sold. Between the two a caller can sort
 * or cut the ids cheaply, and the records come back in the order given. The columns and the note
 * on quantities are shared by the answers that list goods.
 */
import type { ReportColumn, ReportFilterItem } from '../../../../common/reports/result'
import { eachRow } from '../../../database/each-row'
import { state } from '../../../frame/state'
import type { SoldGoods } from './sold-goods'

/** The ids of products, by name. */
export function goodsWhere(condition: string, values: object = {}): number[] {
  // The condition becomes part of the SQL, so what a user entered belongs in the values, bound by
  // name.
  const ids: number[] = []
  const take = (id: number) => void ids.push(id)
  // The id settles equal sort keys, so the order is the same each time.
  eachRow(state.db, 'id ORDER BY natural_sort_key, id', `FROM products WHERE ${condition}`, values, take)
  return ids
}

/**
 * The order of these columns is that of the callback's parameters in goodsOf: change both
 * together, or values land in the wrong fields. The supplier is a subquery so that a product
 * without one stays, with null.
 */
const columns = `p.id, p.name, p.barcode, p.sku, p.category, p.unit, p.stock, p.min_stock, p.cost, p.price, p.created_at,
  (SELECT name FROM suppliers WHERE id = p.supplier_id)`

type Goods = {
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
  quantity: number
  revenue: number
  sales_count: number
  last_sale: string | null
}

/** These products in their order, as they are now and with what they sold. There may be 30,000 of them. */
export function goodsOf(ids: readonly number[], sold: ReadonlyMap<number, SoldGoods>, condition = 'TRUE'): Goods[] {
  // SQLite doesn't reorder a CROSS JOIN, so the list of ids leads and the products follow in its
  // order. An id without a product, or one that fails the condition, gives no row.
  const goods: Goods[] = []
  eachRow(
    state.db,
    columns,
    `FROM json_each(@ids) chosen CROSS JOIN products p ON p.id = chosen.value WHERE ${condition}`,
    { ids: JSON.stringify(ids) },
    (
      product_id: number,
      name: string,
      barcode: string | null,
      sku: string | null,
      category: string | null,
      unit: string | null,
      stock: number,
      min_stock: number,
      cost: number,
      price: number,
      created_at: string,
      supplier: string | null,
    ) => {
      // What sold nothing still gets its row, with zeros.
      const { quantity, revenue, sales_count, last_sale } = sold.get(product_id) ?? nothing
      // All fields at once: a record that grows from another one takes ten times as long.
      goods.push({
        product_id,
        name,
        barcode,
        sku,
        category,
        unit,
        stock,
        min_stock,
        cost,
        price,
        created_at,
        supplier,
        quantity,
        revenue,
        sales_count,
        last_sale,
      })
    },
  )
  return goods
}

/**
 * One object serves all unsold products; its fields are copied into the record, so it is never
 * changed.
 */
const nothing: SoldGoods = { quantity: 0, revenue: 0, sales_count: 0, last_sale: null }

/**
 * The keys must match the field names in Goods. The id and the creation date are in the rows too,
 * but have no column.
 */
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

/**
 * Quantities of different units, such as kilos and pieces, stand in one column, hence the advice
 * to the reader.
 */
export const quantitiesFilter: ReportFilterItem = {
  label: 'Quantidades',
  value: 'Compare produtos da mesma unidade. Estoque, custo, preço e fornecedor refletem o cadastro atual.',
}
