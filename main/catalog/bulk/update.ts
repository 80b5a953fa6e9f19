/*
 * Applies one set of changes to many products, chosen by id or by category. The request becomes
 * plain values to store, SQL expressions worked out for each row, and the figures for price, cost
 * and stock. Name, kind and cost are checked against the targets before the transaction opens, so
 * a refusal there leaves nothing written. applyBulkProductUpdate then stores the changes, followed
 * by the repairs for a new kind or unit and the audit entry, all in one transaction. The rest of
 * the catalog is told afterwards.
 */
import { numberOf, textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { applyBulkProductUpdate } from '../../stock/bulk-products'
import { afterCatalogChange } from '../after-change'
import { findProductNameConflict } from '../conflicts'
import { inSizes } from '../price-and-stock/sizes'
import { normalizeDeleteIds } from '../product/archive'
import { repairBetween } from '../product/repair'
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
    ...['margin_percent', 'min_stock', 'max_stock', 'promotion_price', 'supplier_id'],
    ...['tax_rate', 'ibs_uf_rate', 'ibs_mun_rate', 'cbs_rate', 'service_iss_rate', 'quantity_price_min'],
    'quantity_price_value',
  ]),
  // A blank field means "leave it", so emptying the category needs a marker of its own.
  category: value => (value === '__none__' ? '' : textOf(value)),
  ncm: value => digitsOf(value).slice(0, 8),
  cest: value => digitsOf(value).slice(0, 7),
}

/**
 * The rule can be a reader function, as in the table above, or a fixed value, as in noFiscalCodes
 * below.
 */
function all<Rule>(rule: Rule, names: readonly string[]): Record<string, Rule> {
  return Object.fromEntries(names.map(name => [name, rule]))
}

/**
 * Decides whether a field was filled in at all; a blank one is no request to clear the column.
 */
const given = (value: unknown) => textOf(value) !== ''

const noFiscalCodes = {
  cfop_mode: 'auto',
  ...all('', ['cfop', 'cfop_same_state', 'cfop_other_state', 'csosn', 'cst', 'ibs_cbs_cst', 'ibs_cbs_class']),
  ...all(0, ['tax_rate', 'ibs_uf_rate', 'ibs_mun_rate', 'cbs_rate']),
}

const unitOfKind: Readonly<Record<string, string>> = { weight: 'KG', meter: 'M', service: 'SERV' }
/** What is counted from now on keeps no kilos; a sack that is sold closed and loose goes on holding them. */
const countedUnits = {
  unit: `CASE WHEN fraction_sale_enabled <> 1 AND upper(unit) IN ('KG', 'G', 'M', 'SERV') THEN 'UN' ELSE unit END`,
  package_unit: "CASE WHEN product_type IN ('weight', 'meter') THEN 'UN' ELSE package_unit END",
}

/**
 * A unit that is missing here makes plain goods 'product'.
 */
const kindOfUnit: Readonly<Record<string, string>> = { KG: 'weight', M: 'meter' }
/**
 * A unit says how plain goods are sold, else the next start would take it back. What is sold closed and loose has that of
 * its content, and services have one of their own.
 */
const soldByUnit = {
  unit: "CASE WHEN fraction_sale_enabled = 1 OR product_type = 'service' THEN unit ELSE @unit END",
  package_unit: countedUnits.package_unit,
  product_type: `CASE WHEN fraction_sale_enabled <> 1 AND product_type IN ('product', 'weight', 'meter') THEN @kind
    ELSE product_type END`,
}

export type BulkUpdate = {
  ids?: unknown
  category?: unknown
  /** "category": every product of the category instead of the chosen ones. */
  mode?: string
  /**
   * Keyed by the columns in the table above, plus price, cost, stock, price_adjust_percent,
   * target_margin_percent, margin_action and use_fiscal_defaults, which are read separately.
   */
  changes?: Readonly<Record<string, unknown>>
}

export function bulkUpdateProducts({ ids = [], category = '', mode = 'selected', changes = {} }: BulkUpdate) {
  // Mode "category" with a blank category falls back to the ids.
  const targets = mode === 'category' && textOf(category) ? productsOf(textOf(category)) : normalizeDeleteIds(ids)
  if (!targets.length) throw new Error('Selecione produtos ou escolha uma categoria.')

  const edit = { ...assignments(changes), ...figuresOf(changes) }
  const { values, computed, price, cost, stock } = edit
  // Figures are undefined when they weren't asked for, so a stock or cost of 0 still counts as a
  // change.
  if (![...Object.keys(values), ...Object.keys(computed), price, cost, stock].some(change => change !== undefined))
    throw new Error('Informe ao menos uma alteração.')
  assertName(values.name, targets)
  assertKind(values, targets)

  const withoutCost = given(changes.target_margin_percent) ? countWithoutCost(targets) : 0
  const asked = Object.keys(changes).filter(field => given(changes[field]))
  // Products without cost are untouched when the target margin is the sole change asked for; any
  // other field beside it changes them after all. With 10 targets, 3 of them without cost, a
  // margin alone is reported as 7 changed, and a margin with a new brand as 10.
  const unchanged = asked.length === 1 ? withoutCost : 0
  if (unchanged === targets.length)
    throw new Error('Nenhum dos produtos tem custo: informe-o antes da margem alvo. Nenhum produto foi alterado.')

  const operatorId = state.currentOperator?.id ?? null
  // Takes the write lock at the start, and an error in the repairs or the audit undoes the update
  // as well.
  const done = state.db
    .transaction(() => {
      const result = applyBulkProductUpdate({ ...edit, ids: targets, stamp: now(), operatorId })
      // What else follows from another kind or unit, as the next start would have it.
      if (values.product_type || values.unit) for (const id of targets) repairBetween(state.db, id, id)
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
  // When the update reports no changed rows, the number of targets stands in for it.
  return { ok: true as const, count: (done.changes || targets.length) - unchanged, withoutCost }
}

/** A margin adds nothing to them: their price stays, and somebody has to hear of it. */
const countWithoutCost = (ids: readonly number[]): number =>
  statement<{ count: number }>(
    state.db,
    'SELECT count(*) AS count FROM products WHERE id IN (SELECT value FROM json_each(?)) AND NOT cost > 0',
  ).get(JSON.stringify(ids))!.count

const productsOf = (category: string): number[] =>
  statement<{ id: number }>(state.db, "SELECT id FROM products WHERE category = ? AND COALESCE(deleted_at, '') = ''")
    .all(category)
    .map(({ id }) => id)

function assignments(changes: Readonly<Record<string, unknown>>) {
  const values: Record<string, unknown> = {}
  const computed: Record<string, string> = {}
  const parameters: Record<string, unknown> = {}
  // A margin_action that starts with "recalculate" makes a typed margin_percent be ignored.
  const keepsMargin = !textOf(changes.margin_action).startsWith('recalculate')
  // The table decides which names can become columns. hasOwn keeps inherited names such as
  // "constructor" from passing as fields, and unknown names are ignored.
  for (const [field, value] of Object.entries(changes))
    if (Object.hasOwn(fields, field) && given(value) && (field !== 'margin_percent' || keepsMargin))
      values[field] = fields[field]!(value)

  // A subcategory belongs to one category: products that leave theirs leave the subcategory too.
  if ('category' in values && !('subcategory' in values))
    computed.subcategory =
      "CASE WHEN lower(trim(COALESCE(category, ''))) = lower(trim(@category)) THEN subcategory ELSE '' END"
  // A margin means nothing without a cost, so rows whose cost isn't above zero keep the margin
  // they have.
  if (given(changes.target_margin_percent)) {
    computed.margin_percent = 'CASE WHEN cost > 0 THEN @margin ELSE margin_percent END'
    parameters.margin = typedNumber(changes.target_margin_percent)
  }
  // Comes after the typed fields on purpose of order: a cfop typed in the same request is
  // overwritten with a blank.
  if (flagOf(changes.use_fiscal_defaults)) Object.assign(values, noFiscalCodes)
  const kind = textOf(values.product_type)
  // Kind 'weight' alone also stores unit 'KG' and, further down, item type 'goods'. A typed unit
  // is kept.
  if (unitOfKind[kind] && !('unit' in values)) values.unit = unitOfKind[kind]
  if (kind === 'product' && !('unit' in values)) Object.assign(computed, countedUnits)
  if ('unit' in values && !kind) {
    Object.assign(computed, soldByUnit)
    parameters.kind = kindOfUnit[String(values.unit).toUpperCase()] ?? 'product'
  }
  if (kind && !('fiscal_item_type' in values)) values.fiscal_item_type = kind === 'service' ? 'service' : 'goods'
  return { values, computed, parameters }
}

/** Of several ways to say a price the last one counts: typed, by percent, by margin. */
function figuresOf(changes: Readonly<Record<string, unknown>>) {
  // Gives undefined for a blank field, the number if it is large enough, and an error otherwise.
  // NaN fails the comparison even against minus infinity, so an unreadable stock is refused while
  // a negative one passes.
  const typed = (field: string, refusal: string, least = Number.NEGATIVE_INFINITY) => {
    if (!given(changes[field])) return undefined
    const number = typedNumber(changes[field])
    if (number >= least) return number
    throw new Error(`${refusal} Nenhum produto foi alterado.`)
  }
  const positivePrice = 'O novo preço precisa ser maior que zero.'
  // All three are checked before one is chosen, so a bad price is refused even if a margin would
  // have replaced it.
  const price = typed('price', positivePrice, 0.005)
  // At -100 percent the price would be zero, hence the limit just above it.
  const percent = typed('price_adjust_percent', positivePrice, -99.999)
  const margin = typed('target_margin_percent', positivePrice, -99.999)
  // Price 12 with 10 percent gives { percent: 10 }; add a margin of 30 and it is { margin: 30 }. A
  // bare number is the typed price.
  return {
    price: margin === undefined ? (percent === undefined ? price : { percent }) : { margin },
    cost: typed('cost', 'Informe um custo válido.', 0),
    stock: typed('stock', 'Informe um saldo de estoque válido.'),
  }
}

function assertName(name: unknown, targets: readonly number[]): void {
  if (name === undefined) return
  // Refused before looking for conflicts, since the targets would already clash with each other.
  if (targets.length > 1)
    throw new Error('O nome é único por produto. Para renomear, selecione somente um cadastro por vez.')
  const other = findProductNameConflict(name, targets[0])
  if (other) throw new Error(`O nome informado já pertence ao produto “${other.name}”.`)
}

/** Weighed, measured or served, they would lose their boxes, sizes or parts. A unit alone leaves boxes as they are. */
function assertKind({ product_type: kind, unit }: Record<string, unknown>, targets: readonly number[]): void {
  const isService = kind === 'service'
  const byKind = kind === 'weight' || kind === 'meter'
  // Other kinds and units take nothing away from a product, so they need no query.
  if (!isService && !byKind && !kindOfUnit[textOf(unit).toUpperCase()]) return
  // Kind 'weight' refuses boxes, recipes and sizes; 'service' refuses boxes alone; unit KG without
  // a kind refuses recipes and sizes but lets boxes pass. The flags are bound as 0 or 1 because
  // SQLite has no boolean type. One product found is enough, and the message names that one.
  const counted = statement<{ name: string }>(
    state.db,
    `SELECT name FROM products WHERE id IN (SELECT value FROM json_each(@ids))
       AND ((@ofBoxes AND fraction_sale_enabled = 1) OR (NOT @isService AND (recipe_enabled = 1 OR ${inSizes})))`,
  ).get({ ids: JSON.stringify(targets), ofBoxes: Number(byKind || isService), isService: Number(isService) })
  if (!counted) return
  const refusal = isService
    ? 'produto com caixa e avulso não é serviço'
    : 'produto com caixa e avulso, grade ou combo não é vendido por peso nem por metro'
  throw new Error(`${counted.name}: ${refusal}. Tire-o da seleção. Nenhum produto foi alterado.`)
}
