import { numberOf, textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { applyBulkProductUpdate } from '../../stock/bulk-products'
import { assertHostMasterWrite } from '../../sync/device-role'
import { afterCatalogChange } from '../after-change'
import { findProductNameConflict } from '../conflicts'
import { normalizeDeleteIds } from '../product/archive'
import { flagOf, typedNumber } from '../product/rules'

/** What can be changed for many products at once, and how each value is read. */
const fields: Readonly<Record<string, (value: unknown) => unknown>> = {
  ...all(textOf, [
    ...['name', 'subcategory', 'brand', 'notes', 'promotion_start', 'promotion_end', 'expiration_date'],
    ...['cfop', 'csosn', 'cst', 'origin', 'product_type', 'fiscal_item_type', 'merchandise_source', 'cfop_mode'],
    ...['cfop_same_state', 'cfop_other_state', 'ibs_cbs_cst', 'ibs_cbs_class', 'service_list_code'],
    ...['service_municipal_code', 'service_cnae', 'service_city_code', 'service_taxation_nature', 'unit'],
    'quantity_price_mode',
  ]),
  ...all(flagOf, [
    ...['active', 'favorite', 'promotion_enabled', 'expiry_tracking', 'lot_control', 'ibs_cbs_enabled'],
    ...['service_iss_withheld', 'quantity_price_enabled', 'storefront_published'],
  ]),
  ...all(numberOf, [
    ...['stock', 'price', 'cost', 'margin_percent', 'min_stock', 'max_stock', 'promotion_price', 'supplier_id'],
    ...['tax_rate', 'ibs_uf_rate', 'ibs_mun_rate', 'cbs_rate', 'service_iss_rate', 'quantity_price_min'],
    'quantity_price_value',
  ]),
  category: value => (value === '__none__' ? '' : textOf(value)),
  ncm: value => digitsOf(value).slice(0, 8),
  cest: value => digitsOf(value).slice(0, 7),
}

function all<Rule>(rule: Rule, names: readonly string[]): Record<string, Rule> {
  return Object.fromEntries(names.map(name => [name, rule]))
}

const given = (value: unknown) => textOf(value) !== ''

const noFiscalCodes = {
  cfop_mode: 'auto',
  ...all('', ['cfop', 'cfop_same_state', 'cfop_other_state', 'csosn', 'cst', 'ibs_cbs_cst', 'ibs_cbs_class']),
  ...all(0, ['tax_rate', 'ibs_uf_rate', 'ibs_mun_rate', 'cbs_rate']),
}

const unitOfKind: Readonly<Record<string, string>> = { weight: 'KG', meter: 'M', service: 'SERV' }

export type BulkUpdate = {
  ids?: unknown
  category?: unknown
  /** "category": every product of the category instead of the chosen ones. */
  mode?: string
  changes?: Readonly<Record<string, unknown>>
}

export function bulkUpdateProducts({ ids = [], category = '', mode = 'selected', changes = {} }: BulkUpdate) {
  assertHostMasterWrite('A edição em massa de produtos', 'products')
  const targets = mode === 'category' && textOf(category) ? productsOf(textOf(category)) : normalizeDeleteIds(ids)
  if (!targets.length) throw new Error('Selecione produtos ou escolha uma categoria.')

  const { values, computed, parameters } = assignments(changes)
  if (!Object.keys(values).length && !Object.keys(computed).length) throw new Error('Informe ao menos uma alteração.')
  assertName(values.name, targets)
  if (given(changes.stock) && !Number.isFinite(typedNumber(changes.stock)))
    throw new Error('Informe um saldo de estoque válido. Nenhum produto foi alterado.')
  const factors = [parameters.adjustment, parameters.margin].map(Number)
  if (Number(values.price) <= 0 || factors.some(percent => percent <= -100))
    throw new Error('O novo preço precisa ser maior que zero. Nenhum produto foi alterado.')

  const operatorId = state.currentOperator?.id ?? null
  const done = state.db
    .transaction(() => {
      const result = applyBulkProductUpdate({ values, computed, parameters, ids: targets, stamp: now(), operatorId })
      carryPrices(targets, { ...parameters, price: values.price, cost: values.cost }, computed.price)
      const { stockCounts, retiredPendingStockMovements } = result
      const details = { ids: targets, fields: Object.keys(changes), stockCounts, retiredPendingStockMovements }
      audit(operatorId, 'products.bulk_update', details)
      return result
    })
    .immediate()
  afterCatalogChange({
    ids: targets,
    reason: 'da edição em massa de produtos',
    source: 'products-bulk-update',
    images: false,
  })
  return { ok: true as const, count: done.changes || targets.length }
}

const productsOf = (category: string): number[] =>
  statement<{ id: number }>(state.db, "SELECT id FROM products WHERE category = ? AND COALESCE(deleted_at, '') = ''")
    .all(category)
    .map(({ id }) => id)

function assignments(changes: Readonly<Record<string, unknown>>) {
  const values: Record<string, unknown> = {}
  const computed: Record<string, string> = {}
  const parameters: Record<string, unknown> = {}
  const keepsMargin = !textOf(changes.margin_action).startsWith('recalculate')
  for (const [field, value] of Object.entries(changes))
    if (Object.hasOwn(fields, field) && given(value) && (field !== 'margin_percent' || keepsMargin))
      values[field] = fields[field]!(value)

  // A subcategory belongs to one category: products that leave theirs leave the subcategory too.
  if ('category' in values && !('subcategory' in values))
    computed.subcategory =
      "CASE WHEN lower(trim(COALESCE(category, ''))) = lower(trim(@category)) THEN subcategory ELSE '' END"
  if (given(changes.price_adjust_percent)) {
    computed.price = 'ROUND(price * (1 + @adjustment / 100), 2)'
    parameters.adjustment = numberOf(changes.price_adjust_percent)
  }
  if (given(changes.target_margin_percent)) {
    // Without a cost there is nothing to add a margin to: the price stays.
    computed.price = 'CASE WHEN cost > 0 THEN ROUND(cost * (1 + @margin / 100), 2) ELSE price END'
    computed.margin_percent = 'CASE WHEN cost > 0 THEN @margin ELSE margin_percent END'
    parameters.margin = numberOf(changes.target_margin_percent)
  }
  if (flagOf(changes.use_fiscal_defaults)) Object.assign(values, noFiscalCodes)
  const kind = textOf(values.product_type)
  if (unitOfKind[kind] && !('unit' in values)) values.unit = unitOfKind[kind]
  if (kind === 'service' && !('fiscal_item_type' in values)) values.fiscal_item_type = 'service'
  return { values, computed, parameters }
}

function assertName(name: unknown, targets: readonly number[]): void {
  if (name === undefined) return
  if (targets.length > 1)
    throw new Error('O nome é único por produto. Para renomear, selecione somente um cadastro por vez.')
  const other = findProductNameConflict(name, targets[0])
  if (other) throw new Error(`O nome informado já pertence ao produto “${other.name}”.`)
}

/**
 * Sizes, colours and loose units are sold at prices of their own, which follow here: the till would go on with the old
 * ones. Boxes and portions are priced apart and stay.
 */
function carryPrices(ids: readonly number[], parameters: Record<string, unknown>, computed?: string): void {
  const price = computed ?? (parameters.price === undefined ? 'price' : '@price')
  const cost = parameters.cost === undefined ? 'cost' : '@cost'
  if (price === 'price' && cost === 'cost') return
  const { db } = state
  const among = (column: string) => `${column} IN (SELECT value FROM json_each(@ids))`
  const given = { ...parameters, ids: JSON.stringify(ids) }
  // A size without a price costs what its product costs.
  db.prepare(
    `UPDATE product_variants SET price = CASE WHEN price > 0 THEN ${price} ELSE price END, cost = ${cost}
     WHERE ${among('product_id')} AND product_id IN (SELECT id FROM products WHERE ${among('id')} AND fraction_sale_enabled <> 1)`,
  ).run(given)
  db.prepare(
    `UPDATE products SET price = lowest.price FROM (
       SELECT product_id, min(price) AS price FROM product_variants
       WHERE ${among('product_id')} AND active = 1 AND price > 0 GROUP BY product_id) lowest
     WHERE products.id = lowest.product_id AND fraction_sale_enabled <> 1`,
  ).run(given)
  db.prepare(`UPDATE products SET sale_unit_price = price WHERE ${among('id')} AND fraction_sale_enabled = 1`).run(
    given,
  )
}
