/*
 * Lists the active products, without services, with their stock, price and estimated profit. One
 * query reads them all, low stock first. The headline figures separate plain goods from combos,
 * whose stock value is left out because their components are already counted as goods. rowOf works
 * out the money figures of each product from its current cost and price, not from past sales.
 */
import { roundCurrency } from '../../../common/money'
import { productExtraCostBreakdown } from '../../../common/pricing/extra-costs'
import type { ReportResult } from '../../../common/reports/result'
import type { ProductRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { money, quantity } from './figures'

/**
 * A product without a type counts as a product, so only those marked as a service drop out.
 */
const listed = "active = 1 AND COALESCE(deleted_at, '') = '' AND COALESCE(product_type, 'product') <> 'service'"

/**
 * Feeds both the SELECT and the type below, so the row type cannot drift from what is read. A name
 * added here must also be copied in rowOf to reach the report.
 */
const columns = [
  'id',
  'name',
  'category',
  'stock',
  'unit',
  'cost',
  'price',
  'tax_rate',
  'service_iss_rate',
  'product_type',
  'extra_costs_json',
  'recipe_enabled',
  'recipe_stock_mode',
  'min_stock',
] as const
type Listed = Pick<ProductRow, (typeof columns)[number]>

/** Everything that can be sold, with what is left of its price; what runs out comes first. */
export function catalogReport(): ReportResult {
  // The comparison gives 1 or 0, so DESC puts products at or below their minimum first. Combos
  // take part in this order, although the low-stock headline counts goods only.
  const products = statement<Listed>(
    state.db,
    `SELECT ${columns.join(', ')} FROM products WHERE ${listed} ORDER BY stock <= min_stock DESC, natural_sort_key, id`,
  ).all()
  // Whatever has no recipe is a plain good; the number of combos is later found as the difference
  // between the two lengths.
  const goods = products.filter(({ recipe_enabled }) => !recipe_enabled)
  // Adds unrounded values, and money rounds the total once. The rows round each value by itself,
  // so a column added by hand can differ slightly from the headline.
  const sum = (figure: (product: Listed) => number) => goods.reduce((total, product) => total + figure(product), 0)
  return {
    summary: [
      { label: 'Produtos físicos ativos', value: goods.length },
      { label: 'Itens em estoque', value: quantity(sum(({ stock }) => stock)) },
      money(
        'Custo do estoque físico',
        sum(({ stock, cost }) => stock * cost),
        'Combos usam os componentes; não são somados novamente.',
      ),
      money(
        'Valor de venda',
        sum(({ stock, price }) => stock * price),
      ),
      { label: 'Estoque baixo', value: goods.filter(({ stock, min_stock }) => stock <= min_stock).length },
      {
        label: 'Combos ativos',
        value: products.length - goods.length,
        hint: 'Custo atual da composição; preço de venda definido no cadastro.',
      },
    ],
    columns: [
      { key: 'name', label: 'Produto' },
      { key: 'category', label: 'Categoria' },
      { key: 'stock_kind', label: 'Tipo de saldo' },
      { key: 'stock', label: 'Estoque' },
      { key: 'unit', label: 'Unidade' },
      { key: 'cost', label: 'Custo atual / composição', type: 'money' },
      { key: 'price', label: 'Venda', type: 'money' },
      { key: 'configured_tax_rate', label: 'Imposto', type: 'percent' },
      { key: 'additional_cost', label: 'Custos adicionais', type: 'money' },
      { key: 'gross_profit', label: 'Lucro bruto', type: 'money' },
      { key: 'net_profit', label: 'Lucro líquido estimado', type: 'money' },
      { key: 'net_margin', label: 'Margem líquida', type: 'percent' },
      { key: 'cost_value', label: 'Custo do estoque físico', type: 'money' },
      { key: 'sale_value', label: 'Venda do estoque físico', type: 'money' },
    ],
    rows: products.map(rowOf),
  }
}

/** All fields are written out: a record that grows from another one takes ten times as long, and there may be 50,000. */
function rowOf(product: Listed) {
  const { stock, cost, price, tax_rate, recipe_enabled, recipe_stock_mode } = product
  // The breakdown is given the price as well as the product, so it belongs to this price and has
  // to be worked out again for another.
  const additional_cost = productExtraCostBreakdown(product, price).total
  const gross_profit = roundCurrency(price - cost)
  // The tax is taken from the price, not from the profit, and rounded before it is subtracted.
  // Price 50, cost 30, 10 % tax and 2 of additional costs give a gross profit of 20, a tax of 5
  // and a net profit of 13, a margin of 26 %.
  const net_profit = roundCurrency(gross_profit - roundCurrency((price * tax_rate) / 100) - additional_cost)
  // Combos get null, not 0, as stock values, so they do not look like goods worth nothing. Without
  // a positive price the margin is set to 0, which avoids a division by zero.
  return {
    id: product.id,
    name: product.name,
    category: product.category,
    stock,
    unit: product.unit,
    cost,
    price,
    tax_rate,
    service_iss_rate: product.service_iss_rate,
    product_type: product.product_type,
    extra_costs_json: product.extra_costs_json,
    recipe_enabled,
    recipe_stock_mode,
    min_stock: product.min_stock,
    stock_kind: !recipe_enabled
      ? 'Produto'
      : recipe_stock_mode === 'manual'
        ? 'Combo • saldo manual'
        : 'Combo • montável',
    // What a combo holds is counted where its components are.
    cost_value: recipe_enabled ? null : roundCurrency(stock * cost),
    sale_value: recipe_enabled ? null : roundCurrency(stock * price),
    configured_tax_rate: tax_rate,
    additional_cost,
    gross_profit,
    net_profit,
    net_margin: price > 0 ? (net_profit / price) * 100 : 0,
  }
}
