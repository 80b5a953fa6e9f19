/*
 * Brings product fields into the form in which the catalog stores them and settles where they
 * contradict each other. One path picks out the columns and converts each value by its declared
 * type. The other changes a record in place: kind and unit come first, then quantity prices,
 * flags, containers and packages, because later steps read what earlier ones wrote. Both work on
 * the record alone; the check of a returnable container also looks up the linked product and
 * throws when it will not do.
 */
import { type Fields, idOf, isSet, numberOf, positive, textOf, writtenNumber } from '../../../common/fields'
import { isRecord, parsed, storedList } from '../../../common/json'
import { soundAmount } from '../../../common/money'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { normalizedFractionOptions } from '../../../common/pricing/fractions'
import { cents } from '../../../common/pricing/rounding'
import { normalizeRecipeUnit, RECIPE_UNITS } from '../../../common/pricing/units'
import { digitsOf } from '../../../common/text'
import { products } from '../../database/schema/catalog'
import { sharedCatalogKeyForProduct } from '../keys/keys'
import { assertSizesAreClear } from '../price-and-stock/sizes'
import { type ProductRow, productById } from '../product-rows'

/** A product on its way into the catalog: columns by name, as a form or a spreadsheet gave them. */
export type ProductDraft = Record<string, unknown>

/** A flag of a request: off for 0, "0", false and nothing, on for the rest. */
export const flagOf = (value: unknown): 0 | 1 => (value && value !== '0' ? 1 : 0)

/** What somebody typed, as a number: "2,5" or "1.234,56"; NaN for nothing and for what is none. */
export function typedNumber(value: unknown): number {
  const text = textOf(value)
  return text ? soundAmount(writtenNumber(text)) : Number.NaN
}

/** Kept by the database itself. */
const ownColumns = new Set(['id', 'natural_sort_key'])

/** The record's columns in the form in which they are stored; what is no column of a product is dropped. */
export function productColumns(record: Fields): ProductDraft {
  const stored: ProductDraft = {}
  for (const [column, definition] of Object.entries<string>(products.columns)) {
    const value = record[column]
    // An absent field stays absent, so a partial record says nothing about the other columns. Null
    // and empty text do count as given and are handled below.
    if (ownColumns.has(column) || value === undefined) continue
    // The declaration in the schema decides the conversion: a nullable number that was emptied
    // becomes null, a required one 0. Null for a required text is left out altogether.
    const required = definition.includes('NOT NULL')
    if (value === null || value === '') {
      // An emptied number is none; a text that must be there takes its usual value.
      if (!definition.startsWith('TEXT')) stored[column] = required ? 0 : null
      else if (value === '' || !required) stored[column] = value
    } else if (definition.startsWith('REAL')) stored[column] = soundAmount(numberOf(value))
    else if (!definition.startsWith('TEXT')) stored[column] = numberOf(value)
    else stored[column] = typeof value === 'object' ? JSON.stringify(value) : String(value)
  }
  return stored
}

/**
 * Narrower than flagOf: the text "true" is on there but off here.
 */
const strict = (value: unknown): 0 | 1 => (isSet(value) ? 1 : 0)
/**
 * The first name is also the answer for anything unknown, so the order of the list matters. The
 * names must be in lower case to be found.
 */
const oneOf = <T extends string>(value: unknown, known: readonly T[]): T =>
  known.find(name => name === textOf(value).toLowerCase()) ?? known[0]!
/**
 * Nothing and 0 take the usual number, while other values are cut to a whole number of at least 1:
 * with 6 as usual, 0 gives 6, 2.9 gives 2 and 0.5 gives 1.
 */
const wholeFrom = (value: unknown, usual: number) => Math.max(1, Math.trunc(numberOf(value) || usual))
/**
 * Text that holds something other than a list, such as an object, ends up as "[]".
 */
const listText = (value: unknown): string => JSON.stringify(Array.isArray(value) ? value : storedList(value))

const noRecipe = { recipe_enabled: 0, recipe_items_json: '[]' }
const noScale = { scale_code: '', scale_label_value_type: 'auto', scale_label_profile: '' }
/** What is measured itself has no package. */
export const oneUnit = ({ package_unit }: ProductDraft, unit: 'KG' | 'M') => ({
  ...{ unit, package_unit: unit, package_quantity: 1, ...noRecipe },
  // What was used of a package of pieces says nothing about kilos.
  ...(RECIPE_UNITS[normalizeRecipeUnit(package_unit)].dimension !== RECIPE_UNITS[unit].dimension && {
    stock_in_use: 0,
  }),
})

/** What a product's kind settles about its other fields. Changes the record. Every road into the catalog goes through here. */
export function normalizeProductMeasurement<Row extends ProductDraft>(row: Row): Row {
  if (!row || typeof row !== 'object') return row
  const record: ProductDraft = row
  // Has to run first: quantityPrices reads the kind it settles, and packages reads the package
  // unit it sets for weighed and metered goods.
  measure(record)
  Object.assign(record, {
    merchandise_source: oneOf(record.merchandise_source, ['third_party', 'own']),
    cfop_mode: oneOf(record.cfop_mode, ['auto', 'manual']),
    service_city_code: digitsOf(record.service_city_code).slice(0, 7),
    service_cnae: digitsOf(record.service_cnae).slice(0, 7),
    service_iss_rate: positive(record.service_iss_rate),
    ibs_cbs_cst: digitsOf(textOf(record.ibs_cbs_cst) || '000').slice(0, 3),
    ibs_cbs_class: digitsOf(textOf(record.ibs_cbs_class) || '000001').slice(0, 6),
  })
  quantityPrices(record)
  // Must happen before packages, which tests fraction_sale_enabled for plain truth and would take
  // the text "0" for on.
  for (const flag of [
    'ibs_cbs_enabled',
    'service_iss_withheld',
    'promotion_enabled',
    'expiry_tracking',
    'lot_control',
    'storefront_published',
    'storefront_featured',
    'storefront_allow_backorder',
    'requires_appointment',
    'recipe_enabled',
    'fraction_sale_enabled',
  ])
    record[flag] = strict(record[flag])
  record.recipe_stock_mode = oneOf(record.recipe_stock_mode, ['auto', 'manual'])
  // On unless it is switched off: a missing value or null counts as 1, and only what reads as the
  // number 0 gives 0.
  record.recipe_allow_negative = Number(record.recipe_allow_negative ?? 1) === 0 ? 0 : 1
  returnableFields(record)
  packages(record)
  record.stock_in_use = positive(record.stock_in_use)
  record.recipe_cost = positive(record.recipe_cost)
  for (const list of [
    'storefront_gallery_json',
    'storefront_variations_json',
    'storefront_modifier_groups_json',
    'storefront_combo_items_json',
    'recipe_items_json',
  ])
    record[list] = listText(record[list])
  // Compared only after packages, which may have replaced the price with the loose one. An equal
  // price is no promotion either: 10 against 10 switches it off.
  if (numberOf(record.promotion_price) >= numberOf(record.price)) record.promotion_enabled = 0
  return row
}

function measure(record: ProductDraft): void {
  let kind = textOf(record.product_type).toLowerCase() || 'product'
  // The unit is stronger than the kind: a service given in "m" becomes a metre product.
  let unit = textOf(record.unit).toUpperCase() || 'UN'
  // Sold by the roll too, it is counted like other goods that come in packages.
  if (unit === 'M' && !isSet(record.fraction_sale_enabled)) kind = 'meter'
  if (kind === 'weight') {
    unit = 'KG'
    // Both arguments are built before anything is assigned, so oneUnit still sees the former
    // package unit and can tell whether stock_in_use was counted in another dimension.
    Object.assign(record, oneUnit(record, 'KG'), scaleFields(record))
  } else if (kind === 'meter') {
    unit = 'M'
    Object.assign(record, oneUnit(record, 'M'), noScale)
  } else {
    // Not the last word for goods that are also sold loose: packages later sets their unit to the
    // package unit, so feed in sacks of kilos gets KG back.
    if (unit === 'KG' || unit === 'G') unit = 'UN'
    // Feed that comes in sacks is still weighed: its labels lead to it by this code.
    const isWeighedLoose = isSet(record.fraction_sale_enabled) && normalizeRecipeUnit(record.package_unit) === 'KG'
    Object.assign(record, isWeighedLoose && kind !== 'service' ? scaleFields(record) : { scale_code: '' })
  }
  const service = kind === 'service'
  const fiscal = textOf(record.fiscal_item_type)
  // Only the service type is corrected in both directions; any other fiscal type given for goods
  // is kept.
  if (service || !fiscal || fiscal.toLowerCase() === 'service') record.fiscal_item_type = service ? 'service' : 'goods'
  if (service) {
    unit = 'SERV'
    Object.assign(record, { stock: 0, min_stock: 0, max_stock: 0, expiry_tracking: 0, lot_control: 0 })
  }
  record.product_type = kind
  record.unit = unit
}

/**
 * Only digits survive in the code, at most 14 of them: "20-00123x" becomes "2000123".
 */
const scaleFields = ({ scale_code, scale_label_value_type, scale_label_profile }: ProductDraft) => ({
  scale_code: digitsOf(scale_code).slice(0, 14),
  scale_label_value_type: oneOf(scale_label_value_type, ['auto', 'price', 'weight']),
  scale_label_profile: profileText(scale_label_profile),
})

/**
 * A profile may come as an object or as its JSON text, and both end up as the same text. Whatever
 * is no record is stored as empty.
 */
function profileText(profile: unknown): string {
  const record = typeof profile === 'string' ? parsed(profile) : profile
  return isRecord(record) ? JSON.stringify(record) : ''
}

function quantityPrices(record: ProductDraft): void {
  const value = positive(record.quantity_price_value)
  const onePriceOnly = ['weight', 'meter', 'service'].includes(String(record.product_type))
  const packageValue = cents(record.package_quantity_price_value)
  // Both enabled flags follow from the values, whatever the record said. The value itself is kept
  // even when the flag is off: a weighed product with 5 keeps the 5 but is not priced by quantity.
  Object.assign(record, {
    quantity_price_enabled: value > 0 && !onePriceOnly ? 1 : 0,
    quantity_price_min: wholeFrom(record.quantity_price_min, 6),
    quantity_price_mode: oneOf(record.quantity_price_mode, ['fixed', 'discount']),
    quantity_price_value: value,
    package_quantity_price_enabled: packageValue > 0 ? 1 : 0,
    package_quantity_price_min: wholeFrom(record.package_quantity_price_min, 2),
    package_quantity_price_mode: record.package_quantity_price_mode === 'discount' ? 'discount' : 'fixed',
    package_quantity_price_value: packageValue,
  })
}

/**
 * Nothing and 0 mean one container, and a negative number is raised to the smallest amount, so the
 * result is always above zero.
 */
const containers = (value: unknown) => Math.max(0.000001, numberOf(value) || 1)
const days = (value: unknown) => Math.min(3650, Math.trunc(positive(value)))

function returnableFields(record: ProductDraft): void {
  // Touches only fields the record has. Adding returnable_enabled to a partial record would make
  // normalizeReturnableProductForSave treat it as an answer and clear the link.
  const given = (field: string, rule: (value: unknown) => unknown) => {
    if (field in record) record[field] = rule(record[field])
  }
  given('return_product_id', value => idOf(value) || null)
  given('return_product_catalog_key', value => textOf(value).toLowerCase())
  given('return_quantity', containers)
  given('return_due_days', days)
  // Read after the id and the key were brought into form, so that an id that came to nothing does
  // not pass for a link. Either of the two is enough here.
  const linked = Boolean(record.return_product_id || record.return_product_catalog_key)
  given('returnable_enabled', value => (linked ? strict(value) : 0))
}

function packages(record: ProductDraft): void {
  record.package_quantity = Math.max(0.000001, numberOf(record.package_quantity) || 1)
  record.package_unit = normalizeRecipeUnit(record.package_unit)
  record.sale_package_unit = packageName(record.sale_package_unit)
  // Nobody edits the loose price of what is not sold loose, so there it follows the one that is.
  const [loose, price] = [positive(record.sale_unit_price), positive(record.price)]
  // Each price stands in for the other when it is zero: goods sold loose with no loose price and a
  // price of 8 get 8.
  record.sale_unit_price = record.fraction_sale_enabled ? loose || price : price || loose
  record.sale_package_price = positive(record.sale_package_price)
  record.sale_unit_barcode = textOf(record.sale_unit_barcode).slice(0, 80)
  record.sale_package_barcode = textOf(record.sale_package_barcode).slice(0, 80)
  record.fraction_options_json = JSON.stringify(normalizedFractionOptions(record.fraction_options_json, record))
  // Everything above holds for any product; from here on it concerns only what is sold both closed
  // and loose.
  if (!record.fraction_sale_enabled) return
  const unitPrice = numberOf(record.sale_unit_price)
  // The loose price becomes the price of the product, and such goods cannot be a combo. A package
  // price of its own is kept; without one, 12 units at 2.5 make 30.
  Object.assign(record, noRecipe, {
    unit: record.package_unit,
    price: unitPrice,
    sale_package_price: record.sale_package_price || cents(unitPrice * numberOf(record.package_quantity)),
  })
}

/** "Caixa c/ 12" cannot stand on a receipt: a package's name is short and plain. */
export const packageName = (value: unknown): string =>
  textOf(value)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 12) || 'CX'

/** The container in which a product is sold, which the customer brings back. */
export function normalizeReturnableProductForSave<Row extends ProductDraft>(row: Row, id = 0): Row {
  const record: ProductDraft = row
  // A save that does not mention containers leaves the stored link alone.
  if (!('returnable_enabled' in record)) return row
  const enabled = Number(record.returnable_enabled) === 0 ? 0 : 1
  Object.assign(record, {
    returnable_enabled: enabled,
    return_quantity: containers(record.return_quantity),
    return_due_days: days(record.return_due_days),
  })
  // Switching it off also drops both halves of the link, so none of the checks below apply.
  if (!enabled) return Object.assign(row, { return_product_id: null, return_product_catalog_key: '' })

  const linkedId = idOf(record.return_product_id)
  if (!linkedId) throw new Error('Selecione o produto de estoque que representa o vasilhame retornável.')
  // A new product has the id 0, which can never match here because an empty link was refused just
  // before.
  if (linkedId === id) throw new Error('O produto vendido e o vasilhame de retorno precisam ser cadastros diferentes.')
  const container: ProductRow | undefined = productById(linkedId)
  // The lookup also finds inactive and deleted products, so both are checked here; an id without a
  // product fails the same test.
  if (container?.active !== 1 || textOf(container.deleted_at))
    throw new Error('O produto de estoque escolhido para o vasilhame não está mais ativo.')
  if (isServiceType(container.product_type))
    throw new Error('O vínculo de vasilhame precisa apontar para um produto com estoque.')
  assertSizesAreClear([linkedId], 'O retorno de vasilhame')
  // The key is taken from the container just looked up, not from the record, so that id and key
  // name the same product.
  return Object.assign(row, {
    return_product_id: linkedId,
    return_product_catalog_key: sharedCatalogKeyForProduct(container),
  })
}
