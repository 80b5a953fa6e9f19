/*
 * Turns the rows of each report view into table columns and gives every view its label. A row
 * arrives together with its standing in the whole result, because a class or a rate can't be read
 * from the row alone. Two small makers build the columns, one for text and one for numbers, and
 * both hand a cell the row first and its standing second. Margin and class are plain functions of
 * their arguments, so they can be tested and used apart from the table.
 */
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { moneyText } from '../../../../../ui/shell/kit/fields/money-text'
import { Tag } from '../../../../../ui/shell/kit/figures/Tag'
import type { Column } from '../../../../../ui/shell/kit/lists/Table'
import { formatDate, formatDateTimeShort, formatIsoDate } from '../../../../../ui/shell/words/dates'
import { formatQuantity3 as quantity } from '../../../../../ui/shell/words/formats'
import type { ViewName, ViewRows } from '../../../main/management/records'
import { vehicleTypeName } from '../../vehicle/words'
import { openPartsTab } from '../page'

/** In their order on the screen. */
export const viewNames = {
  stock: 'Produtos, custo e margem',
  abc: 'Curva ABC e sem giro',
  vehicles: 'Vendas por veículo',
  makes: 'Cobertura por montadora',
  supplierPrices: 'Preços de fornecedores',
  purchases: 'Compras',
  inventory: 'Inventários',
  customerVehicles: 'Garagem dos clientes',
  workshop: 'Oficina',
  warranties: 'Garantias',
  locations: 'Lojas e depósitos',
  unlinked: 'Peças sem aplicação',
} satisfies Record<ViewName, string>

/** Where a row stands among all that were found, and how many goods the shop has. */
type About = { place: number; total: number; products: number }
/**
 * The standing lies flat beside the row, so a single object carries both. The place counts from
 * zero: abcClass compares it with a number of rows, so the first row must have 0 and not 1.
 */
export type Listed<Row> = About & { row: Row }
/**
 * Ties the row type to the view's name, so a cell that asks for a field its view lacks fails to
 * compile.
 */
type Columns<Name extends ViewName> = readonly Column<Listed<ViewRows[Name]>>[]

/**
 * Empty and missing texts fall away before joining, so they leave no stray dot: '', 'A1' and null
 * give just 'A1'. With nothing left the result is an empty string, which lets callers put their
 * own words after ||.
 */
const joined = (...texts: unknown[]) => texts.filter(Boolean).join(' • ')
/**
 * A main line with a smaller one beneath it; either may be text or an element.
 */
const two = (text: ReactNode, small: ReactNode) => (
  <span className="two">
    {text}
    <small>{small}</small>
  </span>
)
/**
 * Expects a value already counted per hundred: 40 becomes '40%' and 12.34 becomes '12,3%'. A ratio
 * such as 0.4 would show as '0,4%'.
 */
const percent = (value: number) => `${value.toLocaleString('pt-BR', { maximumFractionDigits: 1 })}%`

/** As it was typed; where nobody did, what price and cost leave. */
export const marginOf = ({ margin_percent, price, cost }: ViewRows['stock']): number =>
  margin_percent || (price > 0 ? ((price - cost) / price) * 100 : 0)

/** The first fifth of what sells is A, up to the half is B. */
export function abcClass(revenue: number, { place, total }: Pick<About, 'place' | 'total'>) {
  // Asked before the place, so a part with zero or negative revenue gets no letter, however high
  // it stands in the list.
  if (revenue <= 0) return 'Sem giro'
  // Rounding up keeps the bound at 1 or more for any list that isn't empty: 3 rows give 1, and 10
  // rows give 2, so places 0 and 1 are A.
  if (place < Math.ceil(total * 0.2)) return 'A'
  // This bound is also measured from the top, not from where A ends: 10 rows give 5, so B covers
  // places 2 to 4 and C the rest. With a single row both bounds are 1, and its place 0 has already
  // become A.
  return place < Math.ceil(total * 0.5) ? 'B' : 'C'
}

/**
 * A stock below zero comes first and hides the purchase hint, even where a quantity is suggested.
 * Otherwise a suggestion above zero is shown, and the minimum appears just where there is none.
 */
const stockHint = ({ stock, min_stock, suggested_quantity }: ViewRows['stock']) => {
  if (stock < 0) return 'Venda continua liberada'
  return suggested_quantity > 0 ? `Comprar ${quantity(suggested_quantity)}` : `Mín. ${quantity(min_stock)}`
}

/**
 * Warranty statuses that read as pending in the follow-up column; any other status, even one
 * unknown here, reads as up to date.
 */
const waiting = ['opened', 'inspection']

/**
 * The standing comes second, so a cell that needs just the row can leave it out.
 */
type Cell<Row> = (row: Row, about: About) => ReactNode
/**
 * Adapts a cell written for a plain row to the table, which hands over one listed object.
 */
const text = <Row,>(key: string, label: string, cell: Cell<Row>): Column<Listed<Row>> => ({
  key,
  label,
  // The same object goes along twice: its row for the fields, and itself as the standing.
  cell: listed => cell(listed.row, listed),
})
/**
 * Takes exactly the arguments of text, so a column can change from one to the other without
 * touching the rest of the call.
 */
const figure = <Row,>(...column: Parameters<typeof text<Row>>): Column<Listed<Row>> => ({
  ...text(...column),
  number: true,
})

/**
 * The mapped type demands columns for every view, so a new view name won't compile without them.
 * Two cells need more than their row: the class passes place and total to abcClass, and the
 * warranty rate divides the row's count by the shop's goods, so 3 against 200 gives '1,5%'.
 * Workshop efficiency is estimated over actual time: 60 minutes planned and 80 used give '75%',
 * and more than 100% means the work went faster than planned. Both the rate and the efficiency
 * show a dash where the divisor is zero.
 */
export const viewColumns: { [Name in ViewName]: Columns<Name> } = {
  stock: [
    text('name', 'Produto / códigos', row =>
      two(row.name, joined(row.brand, row.part_number, row.oem_code) || 'Sem código técnico'),
    ),
    figure('cost', 'Custo', ({ cost }) => moneyText(cost)),
    figure('price', 'Venda', ({ price }) => moneyText(price)),
    figure('margin', 'Margem', row => percent(marginOf(row))),
    figure('stock', 'Estoque', row => (
      <span className={row.suggested_quantity > 0 ? 'two loss' : 'two'}>
        {quantity(row.stock)}
        <small>{stockHint(row)}</small>
      </span>
    )),
    figure('applications', 'Aplicações', ({ application_count }) => quantity(application_count)),
  ],
  abc: [
    text('name', 'Peça', row => two(row.name, joined(row.brand, row.category, row.part_number))),
    figure('units', 'Unidades', ({ units }) => quantity(units)),
    figure('revenue', 'Faturamento', ({ revenue }) => moneyText(revenue)),
    figure('profit', 'Lucro', ({ profit }) => moneyText(profit)),
    text('last', 'Última venda', ({ last_sale_at }) => (last_sale_at ? formatDate(last_sale_at) : 'Sem giro')),
    text('class', 'Classificação', ({ revenue }, about) => abcClass(revenue, about)),
  ],
  vehicles: [
    text('vehicle', 'Veículo', ({ make, model }) => joined(make, model)),
    text('type', 'Tipo', ({ vehicle_type }) => vehicleTypeName(vehicle_type)),
    text('year', 'Ano', ({ year }) => year || '—'),
    figure('sales', 'Vendas', ({ sales_count }) => quantity(sales_count)),
    figure('units', 'Unidades', ({ units }) => quantity(units)),
    figure('revenue', 'Faturamento', ({ revenue }) => moneyText(revenue)),
  ],
  makes: [
    text('make', 'Montadora', ({ make }) => make),
    text('type', 'Tipo', ({ vehicle_type }) => vehicleTypeName(vehicle_type)),
    figure('models', 'Modelos', ({ models }) => quantity(models)),
    figure('products', 'Peças', ({ products }) => quantity(products)),
    figure('fitments', 'Aplicações', ({ fitments }) => quantity(fitments)),
    text('status', 'Status', ({ products }) =>
      products > 0 ? 'Com cobertura' : <Tag type="warning">Sem peças vinculadas</Tag>,
    ),
  ],
  supplierPrices: [
    text('name', 'Peça / referência', row =>
      two(row.product_name, joined(row.part_number, row.oem_code) || 'Sem referência'),
    ),
    text('supplier', 'Fornecedor', ({ supplier_name }) => supplier_name),
    text('code', 'Código', ({ supplier_code }) => supplier_code || '—'),
    figure('cost', 'Custo atual', ({ current_cost }) => moneyText(current_cost)),
    figure('offer', 'Custo cotado', row => two(moneyText(row.unit_cost), `Mín. ${quantity(row.min_order_quantity)}`)),
    figure('difference', 'Diferença', ({ cost_difference_percent: difference }) => (
      <span className={difference > 0 ? 'loss' : undefined}>{percent(difference)}</span>
    )),
  ],
  purchases: [
    text('supplier', 'Fornecedor', ({ supplier_name }) => supplier_name),
    figure('purchases', 'Compras', ({ purchase_count }) => quantity(purchase_count)),
    figure('items', 'Itens', ({ item_count }) => quantity(item_count)),
    figure('units', 'Unidades', ({ units }) => quantity(units)),
    figure('total', 'Total', ({ purchase_total }) => moneyText(purchase_total)),
    text('last', 'Última entrada', ({ last_entry_date }) => formatIsoDate(last_entry_date)),
  ],
  inventory: [
    text('name', 'Produto', ({ product_name, reason }) => two(product_name, reason || 'Inventário físico')),
    text(
      'place',
      'Local',
      row => joined(row.store_name, row.warehouse, row.aisle, row.shelf, row.bin_location) || 'Estoque geral',
    ),
    figure('previous', 'Anterior', ({ previous_quantity }) => quantity(previous_quantity)),
    figure('counted', 'Contado', ({ counted_quantity }) => <b>{quantity(counted_quantity)}</b>),
    figure('difference', 'Diferença', ({ difference }) => (
      <span className={difference < 0 ? 'loss' : undefined}>{quantity(difference)}</span>
    )),
    text('when', 'Data / operador', row => two(formatDateTimeShort(row.counted_at), row.counted_by || 'Operador')),
  ],
  customerVehicles: [
    text('vehicle', 'Veículo', ({ make, model }) => joined(make, model)),
    text('type', 'Tipo', ({ vehicle_type }) => vehicleTypeName(vehicle_type)),
    figure('customers', 'Clientes', ({ customers }) => quantity(customers)),
    figure('vehicles', 'Veículos', ({ vehicles }) => quantity(vehicles)),
    text('coverage', 'Cobertura', ({ coverage_products }) => `${quantity(coverage_products)} peça(s)`),
    text('use', 'Uso', () => 'Histórico ativo'),
  ],
  workshop: [
    text('status', 'Status', ({ status }) => status),
    figure('orders', 'Ordens', ({ count }) => quantity(count)),
    figure('total', 'Total', row => moneyText(row.total)),
    figure('estimated', 'Previsto', ({ estimated_minutes }) => `${quantity(estimated_minutes)} min`),
    figure('actual', 'Realizado', ({ actual_minutes }) => `${quantity(actual_minutes)} min`),
    figure('efficiency', 'Eficiência', ({ estimated_minutes, actual_minutes }) =>
      actual_minutes > 0 ? `${Math.round((estimated_minutes / actual_minutes) * 100)}%` : '—',
    ),
  ],
  warranties: [
    text('status', 'Status', ({ status }) => status),
    figure('count', 'Processos', ({ count }) => quantity(count)),
    figure('quantity', 'Quantidade', row => quantity(row.quantity)),
    figure('rate', 'Taxa', ({ count }, { products }) =>
      products
        ? `${((count / products) * 100).toLocaleString('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })}%`
        : '—',
    ),
    text('follow', 'Acompanhamento', ({ status }) => (waiting.includes(status) ? 'Pendente' : 'Atualizado')),
    text('action', 'Ação', () => (
      <Button look="ghost" onClick={() => openPartsTab('warranties')}>
        Ver aba Garantias
      </Button>
    )),
  ],
  locations: [
    text('store', 'Loja', ({ store_name }) => store_name),
    text('warehouse', 'Depósito', ({ warehouse }) => warehouse),
    figure('products', 'Produtos', row => quantity(row.products)),
    figure('stock', 'Estoque', ({ stock }) => quantity(stock)),
    figure('reserved', 'Reservado', ({ reserved_stock }) => quantity(reserved_stock)),
    figure('low', 'Estoque baixo', ({ low_stock }) => quantity(low_stock)),
  ],
  unlinked: [
    text('name', 'Peça', ({ name }) => name),
    text('brand', 'Marca', ({ brand }) => brand || '—'),
    text('part', 'Nº peça', ({ part_number }) => part_number || '—'),
    text('oem', 'OEM', ({ oem_code }) => oem_code || '—'),
    figure('stock', 'Estoque', ({ stock }) => quantity(stock)),
    text('action', 'Ação', ({ id }) => (
      <Link className="btn ghost" to={`/produtos?edit=${id}`}>
        Vincular veículos
      </Link>
    )),
  ],
}
