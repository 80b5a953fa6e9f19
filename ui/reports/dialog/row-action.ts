/*
 * Finds the label and route that lead from a report's row to its record. A table keyed by report
 * type holds a function for each known report, and reportRowAction falls back to the catalogue's
 * route for the rest. Nothing here checks whether the user may open the screen; useRowAction in
 * ResultTable.tsx does that with the menu.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import { visibleReportCatalog } from '../../../common/reports/catalogue'

export type RowAction = { label: string; route: string }

const toProduct = (row: Fields): RowAction => {
  // The product's own number goes first, as id may belong to something else: id 3 with product_id
  // 9 opens product 9.
  const id = idOf(row.product_id) || idOf(row.id)
  return id ? { label: 'Abrir produto', route: `/produtos?edit=${id}` } : { label: 'Ver produtos', route: '/produtos' }
}
/**
 * The path has to end where the number is to follow, as in "/caixa?session=".
 */
const to =
  (label: string, path: string) =>
  (row: Fields): RowAction => ({ label, route: `${path}${idOf(row.id)}` })

/** Another register's has a name in place of a number. */
const toSale = ({ id }: Fields): RowAction => ({
  label: 'Ver venda',
  route: `/vendas?sale=${encodeURIComponent(textOf(id) || '0')}`,
})
const toCustomer = to('Abrir cliente', '/clientes?detail=')
const toEmployee = to('Ver funcionário', '/usuarios?detail=')

const actions: Record<string, (row: Fields) => RowAction> = {
  sales: toSale,
  cash: to('Conferir caixa', '/caixa?session='),
  customers: toCustomer,
  credit: () => ({ label: 'Abrir Fiados', route: '/fiados' }),
  operators: toEmployee,
  vendors: to('Ver vendedor', '/vendedores?detail='),
  products: toProduct,
  best_sellers: toProduct,
  daily: toProduct,
  expiry: toProduct,
  purchase_list: toProduct,
  smart_product: toProduct,
  smart_supplier: toProduct,
  smart_least: toProduct,
  smart_best: toProduct,
  smart_dormant: toProduct,
  smart_sales: toSale,
  // These rows carry the customer under customer_id, so it is handed on as the id that toCustomer
  // reads.
  smart_customers: row => toCustomer({ id: row.customer_id }),
  smart_employees: toEmployee,
  // The id can be a text here. Unencoded, the "&" in "manhã&x=1" would begin a second parameter.
  shifts: row => ({ label: 'Abrir caixas', route: `/caixa?shift=${encodeURIComponent(textOf(row.id))}` }),
  peak_hours: row => ({ label: 'Ver vendas', route: `/vendas?hour=${encodeURIComponent(textOf(row.hour))}` }),
  finance: to('Abrir financeiro', '/financeiro?entry='),
}

/** Where the record behind a row of this report stands, or at least the screen that owns it. */
export function reportRowAction(type: string, row: Fields): RowAction | undefined {
  // With a plain lookup, the type "constructor" would find an inherited function and call it.
  if (Object.hasOwn(actions, type)) return actions[type]!(row)
  const route = visibleReportCatalog(false).find(entry => entry.type === type)?.route
  return route ? { label: 'Abrir módulo', route } : undefined
}
