/*
 * Turns an edited product into the record that is stored, and reports on the way what must not be
 * sold as it stands. preparedProduct copies the product into a draft, and the helpers then change
 * that one draft in place, each relying on what earlier steps wrote. A refusal does not stop the
 * work: the draft is completed in any case, so the same path serves comparing two states, where
 * refusals are ignored, and checking one, where they are collected.
 */
import { type Fields, isSet, listOf, numberOf, positive, textOf } from '../../../../common/fields'
import { normalizedFractionOptions, variantFractionStockInfo } from '../../../../common/pricing/fractions'
import { baseUnitOf, packageFactor, salePackageUnit } from '../../../../common/pricing/package'
import { stockInUnits } from '../price/boxes'
import { previewRule, type RulePlace, ruleOf } from '../price/quantity-rule'
import { type EditedProduct, type EditorMode, productIdOf } from '../product'
import { recipeLines } from '../stock/recipe'
import { activeVariants } from '../variants/variants'
import type { Refuse } from './refusal'

type Draft = Record<string, unknown>

/**
 * These are converted only where the draft has them, so a field that was never loaded does not
 * turn into a 0 that would be stored.
 */
const numbers = [
  ...['pos_surcharge_percent', 'supplier_id', 'cost', 'price', 'stock', 'min_stock', 'max_stock', 'margin_percent'],
  ...['quantity_price_min', 'quantity_price_value', 'package_quantity_price_min', 'package_quantity_price_value'],
  ...['tax_rate', 'ibs_uf_rate', 'ibs_mun_rate', 'cbs_rate', 'promotion_price', 'storefront_sort_order'],
  ...['shipping_weight_kg', 'shipping_width_cm', 'shipping_height_cm', 'shipping_length_cm'],
  ...['service_duration_minutes', 'appointment_deposit_percent', 'recipe_cost', 'package_quantity'],
  ...['sale_unit_price', 'sale_package_price', 'stock_in_use', 'service_iss_rate'],
  ...['return_product_id', 'return_quantity', 'return_due_days'],
]
/**
 * Unlike the numbers, these are written even when absent, as 0. Both sides of a comparison get the
 * same 0, so no change arises from it.
 */
const flags = [
  ...['promotion_enabled', 'quantity_price_enabled', 'package_quantity_price_enabled', 'expiry_tracking'],
  ...['lot_control', 'recipe_enabled', 'recipe_allow_negative', 'fraction_sale_enabled', 'service_iss_withheld'],
  ...['returnable_enabled', 'storefront_published', 'pos_surcharge_enabled'],
]
/**
 * Neither a quantity price nor the sale by box and loose unit goes with these types.
 */
const onePriceOnly = ['weight', 'meter', 'service']

/**
 * A 0 gives way to the usual value; anything else loses its fraction and is raised to 1 at least.
 * With a usual value of 6, 0 gives 6, 7.9 gives 7 and 0.5 gives 1.
 */
const atLeastOne = (value: unknown, usual: number) => Math.max(1, Math.trunc(numberOf(value) || usual))

/**
 * The edited product as the catalog is to store it. Rules of one field lead to those of another, so their order counts.
 * What would put a wrong product on the till is told to `refuse`; the given record stays as it was.
 */
export function preparedProduct(product: EditedProduct, mode: EditorMode, refuse: Refuse = () => {}): Draft {
  // The underscore fields are the editor's own and are not stored. The copy is shallow, so steps
  // replace fields of the draft and do not change lists inside it.
  const draft: Draft = Object.fromEntries(Object.entries(product).filter(([field]) => !field.startsWith('_')))
  for (const field of numbers) if (field in draft) draft[field] = numberOf(draft[field])
  for (const flag of flags) draft[flag] = isSet(draft[flag]) ? 1 : 0

  draft.name = textOf(draft.name)
  if (!draft.name) refuse({ message: 'Informe o nome do produto para salvar.', tab: 'main', field: 'name' })
  draft.location = textOf(draft.location).slice(0, 120)
  // The other name is read only where the first is null or undefined; a 0 in the first stands.
  draft.default_shelf_life_days = Math.trunc(positive(draft.default_shelf_life_days ?? draft.shelf_life_days))
  const fashion = mode.fashion && !mode.autoparts
  // Clothes have such a rule in each size only.
  quantityPrice(draft, fashion ? () => {} : refuse)
  const service = draft.product_type === 'service'
  // Later steps build on these values: prices looks at active being exactly 1, and recipe or
  // sparePart may still replace the unit. A missing active becomes 1, a missing favorite 0, and a
  // supplier of 0 becomes null.
  Object.assign(draft, {
    product_type: textOf(draft.product_type) || 'product',
    unit: textOf(draft.unit).toUpperCase() || (service ? 'SERV' : 'UN'),
    barcode: textOf(draft.barcode) || null,
    sku: textOf(draft.sku),
    supplier_id: draft.supplier_id || null,
    active: draft.active === 0 ? 0 : 1,
    favorite: draft.favorite === 1 ? 1 : 0,
  })

  // Switched off before the next steps, so that neither the box nor the recipe checks run for
  // clothes.
  if (fashion)
    Object.assign(draft, {
      recipe_enabled: 0,
      recipe_items_json: '[]',
      fraction_sale_enabled: 0,
      quantity_price_enabled: 0,
    })
  // Must come before prices, as it writes the loose price into price. It also clears
  // recipe_enabled, so a product with both switches on is stored as boxes and the recipe step is
  // skipped.
  if (draft.fraction_sale_enabled) boxAndLoose(draft, product, refuse)
  prices(draft, refuse)
  if (draft.recipe_enabled) recipe(draft, refuse)
  if (mode.autoparts) sparePart(draft)
  else if (draft.returnable_enabled) {
    // A product cannot be its own container, so its own id is refused like an empty choice.
    const container = numberOf(draft.return_product_id)
    if (!container || container === productIdOf(product))
      refuse({
        message: 'Selecione o cadastro separado do vasilhame que volta ao estoque.',
        tab: 'stock',
        field: 'return_product_id',
      })
  }
  // Comes last among the rules so that nothing written above survives in these fields.
  if (fashion) Object.assign(draft, garment)
  draft.cfop_mode = 'auto'
  return draft
}

function quantityPrice(draft: Draft, refuse: Refuse): void {
  const value = positive(draft.quantity_price_value)
  // The value alone decides whether the rule is on; the flag that came with the product is
  // overwritten.
  const applies = value > 0 && !onePriceOnly.includes(textOf(draft.product_type))
  Object.assign(draft, {
    quantity_price_min: atLeastOne(draft.quantity_price_min, 6),
    quantity_price_mode: draft.quantity_price_mode === 'discount' ? 'discount' : 'fixed',
    quantity_price_value: value,
    quantity_price_enabled: applies ? 1 : 0,
    package_quantity_price_enabled: positive(draft.package_quantity_price_value) > 0 ? 1 : 0,
  })
  if (!applies) return
  // In a box product the rule is measured against the loose price. This runs before boxAndLoose
  // has filled that price in, hence the fallback to price.
  const loose = draft.fraction_sale_enabled ? numberOf(draft.sale_unit_price) : 0
  if (!isLower(draft, 'quantity_price_', loose || numberOf(draft.price)))
    refuse({
      message:
        'Confira o preço por quantidade: informe um valor como 0,99. O preço final deve ser pelo menos R$ 0,01 e menor que o preço normal.',
      tab: 'stock',
      field: 'quantity_price_value',
    })
}

/**
 * The place is the prefix of the rule's fields, so one check serves both the unit and the box.
 */
const isLower = (draft: Draft, place: RulePlace, normal: number) => previewRule(ruleOf(draft, place), normal).valid

function boxAndLoose(draft: Draft, product: EditedProduct, refuse: Refuse): void {
  if (onePriceOnly.includes(String(draft.product_type)))
    refuse({
      message:
        'O fracionamento por embalagem é usado em produto comum. Para balança, metro ou serviço, mantenha o modo próprio do produto.',
      tab: 'stock',
    })
  // Read once before the fields are rewritten, since the box price below is worked out with this
  // factor.
  const [factor, unit] = [packageFactor(draft), baseUnitOf(draft)]
  if (factor <= 0.0000005 || salePackageUnit(draft) === unit)
    refuse({
      message:
        'Para ativar caixa + avulso, informe uma quantidade maior que zero dentro da caixa/pacote e use um nome de embalagem diferente da unidade base.',
      tab: 'stock',
      field: 'package_quantity',
    })
  // The loose price wins over price, and both are then stored alike: with 5 and 6 the product is
  // sold at 5.
  const unitPrice = positive(draft.sale_unit_price) || positive(draft.price)
  // Stock is taken from the product, because the counts of boxes and loose units were left out of
  // the draft: 3 boxes of 12 and 5 units give 41. A box without a price gets that of its content,
  // 12 × 8 = 96, while a typed 90 stays.
  Object.assign(draft, {
    stock: stockInUnits(product),
    unit,
    sale_unit_price: unitPrice,
    sale_package_price: positive(draft.sale_package_price) || unitPrice * factor,
    price: unitPrice,
    recipe_enabled: 0,
    recipe_items_json: '[]',
    recipe_cost: 0,
    package_quantity_price_min: atLeastOne(draft.package_quantity_price_min, 2),
    package_quantity_price_mode: draft.package_quantity_price_mode === 'discount' ? 'discount' : 'fixed',
  })
  const hasRule = positive(draft.package_quantity_price_value) > 0
  // Compared with the box price just written, so a rule also works on a box whose price was only
  // derived.
  if (hasRule && !isLower(draft, 'package_quantity_price_', numberOf(draft.sale_package_price)))
    refuse({
      message:
        'Confira o atacarejo da caixa: o preço final deve ser maior que zero e menor que o preço normal da caixa.',
      tab: 'stock',
      field: 'package_quantity_price_value',
    })
  const portions = listOf(draft.fraction_options_json)
  // An empty list passes: portions are optional.
  if (!portions.every(portion => isSoldPortion(portion, draft)))
    refuse({
      message:
        'Revise as apresentações fracionadas: cada uma precisa de quantidade, unidade compatível e preço de venda maior que zero.',
      tab: 'stock',
    })
  // All sizes draw on one stock, so each active one must say how much it takes; the first that
  // does not is named.
  const unknown = activeVariants(draft).find(variant => !variantFractionStockInfo(draft, variant).enabled)
  if (unknown)
    refuse({
      message: `Informe quanto a variação “${textOf(unknown.name) || 'sem nome'}” consome do estoque único, por exemplo 200 ml ou 300 ml.`,
      tab: 'stock',
    })
}

/** The catalog keeps only the portions that it can measure. */
const isSoldPortion = (portion: Fields, product: Fields): boolean =>
  positive(portion.price) > 0 &&
  normalizedFractionOptions([{ ...portion, code: '', barcode: '' }], product).length === 1

function prices(draft: Draft, refuse: Refuse): void {
  if (draft.active !== 1) return
  const sold = activeVariants(draft)
  // A variant without a price of its own falls back on the product's, so it is free only when both
  // are missing.
  const free = sold.find(variant => !(positive(variant.price) || positive(draft.price)))
  if (free)
    refuse({
      message: `Informe um preço de venda maior que zero para a variação “${textOf(free.name) || 'sem nome'}”.`,
      tab: 'stock',
    })
  // Where active variants exist, the loop above has judged them and the product may itself be
  // without a price.
  if (!sold.length && !positive(draft.price))
    refuse({
      message: `Informe um preço de venda maior que zero para “${draft.name}”. Produto ativo não pode chegar ao caixa por R$ 0,00.`,
      tab: 'stock',
      field: 'price',
    })
}

function recipe(draft: Draft, refuse: Refuse): void {
  // Lines with a quantity of 0 count as none.
  if (!recipeLines(draft).some(({ quantity }) => quantity > 0))
    refuse({
      message: 'Adicione ao menos um ingrediente com quantidade maior que zero para ativar a ficha técnica.',
      tab: 'stock',
    })
  // A combo is sold by the piece at one price, so the unit and the other ways of pricing are
  // overridden.
  Object.assign(draft, { fraction_sale_enabled: 0, quantity_price_enabled: 0, unit: 'UN' })
}

const noRecipe = { recipe_enabled: 0, recipe_items_json: '[]', recipe_cost: 0 }

/**
 * Takes the recipe and the returnable container off a part and puts neutral values in their
 * fields. Any type but service becomes a plain product, which keeps the unit already set in the
 * draft.
 */
function sparePart(draft: Draft): void {
  const service = draft.product_type === 'service'
  Object.assign(draft, noRecipe, {
    product_type: service ? 'service' : 'product',
    unit: service ? 'SERV' : draft.unit,
    returnable_enabled: 0,
    return_product_id: null,
    return_product_catalog_key: '',
    return_quantity: 1,
    return_due_days: 0,
  })
}

/** Clothes are never put together or poured out; in which unit they are sold is the shop's choice. */
const garment = {
  ...noRecipe,
  recipe_stock_mode: 'auto',
  recipe_allow_negative: 0,
  fraction_sale_enabled: 0,
  fraction_options_json: '[]',
  package_quantity: 1,
  sale_package_unit: 'UN',
  sale_unit_price: 0,
  sale_package_price: 0,
  sale_unit_barcode: '',
  sale_package_barcode: '',
}
