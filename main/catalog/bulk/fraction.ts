/*
 * Switches a batch of products to being sold by the closed package and by its loose content, or
 * switches that off. The chosen ids are read back as rows and split into those that can take the
 * change and those passed over. contentOf reads the package's figures once, so the whole batch
 * gets the same quantity, unit and name. The rows are then rewritten one by one, together with the
 * audit entry, in a single transaction. afterCatalogChange runs once that has returned, so a
 * failed write doesn't reach it.
 */
import { figuresOfContent, isPacked } from '../../../common/catalog/packed'
import { unitPriceOf } from '../../../common/catalog/prices'
import { textOf } from '../../../common/fields'
import { cents } from '../../../common/pricing/rounding'
import { normalizeRecipeUnit } from '../../../common/pricing/units'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { afterCatalogChange } from '../after-change'
import { combosUsing } from '../combos'
import { countLoose } from '../price-and-stock/count-loose'
import { keepOpenedPackage } from '../price-and-stock/opened-packages'
import { setPrices } from '../price-and-stock/prices'
import { normalizeDeleteIds } from '../product/archive'
import { flagOf, packageName, typedNumber } from '../product/rules'
import type { ProductRow } from '../product-rows'

export type BulkFraction = {
  ids?: unknown
  enabled?: unknown
  packageQuantity?: unknown
  packageUnit?: unknown
  salePackageUnit?: unknown
}

/**
 * variants is counted by the query below from active variants, and one is enough to have the
 * product passed over.
 */
type Selected = ProductRow & { variants: number }

const ownWay = new Set(['weight', 'meter', 'service'])
/**
 * A product with a recipe has to stay out because change() empties the recipe columns. The combo
 * lookup stands last, so it runs for a product already packed this way that has passed the cheaper
 * tests.
 */
const canBeLoose = (product: Selected, { unit, name }: Content) =>
  !ownWay.has(textOf(product.product_type).toLowerCase()) &&
  product.recipe_enabled !== 1 &&
  !product.variants &&
  // A combo that takes one of its boxes would take a bottle.
  !(isPacked(product, unit, name) && combosUsing([product.id]).length)

/** Sells products both by the closed package and loose, or stops it. What cannot be sold so is passed over and told. */
export function setProductBulkFraction({ ids = [], enabled = true, ...given }: BulkFraction) {
  const chosen = normalizeDeleteIds(ids)
  if (!chosen.length) throw new Error('Selecione ao menos um produto.')
  const { db } = state
  // The ids travel as one JSON array, so a single placeholder serves a list of any length. Deleted
  // or unknown ids drop out here and don't show up among the skipped.
  const selected = statement<Selected>(
    db,
    `SELECT *, (SELECT count(*) FROM product_variants WHERE product_id = products.id AND active = 1) AS variants
     FROM products WHERE id IN (SELECT value FROM json_each(?)) AND COALESCE(deleted_at, '') = '' ORDER BY id`,
  ).all(JSON.stringify(chosen))
  if (!selected.length) throw new Error('Nenhum produto válido foi encontrado para alterar.')

  const on = flagOf(enabled) === 1
  const content = on ? contentOf(given) : null
  // Switching off filters nothing: all rows found are changed, and the package fields of the
  // request are not even read.
  const changing = content ? selected.filter(product => canBeLoose(product, content)) : selected
  // includes compares object identity, which works because filter hands on the same row objects.
  const skipped = selected.filter(product => !changing.includes(product))
  if (!changing.length)
    throw new Error(
      'Os produtos selecionados usam grade, combo, peso, metro ou serviço. Produtos com grade devem ser configurados individualmente para informar o conteúdo de cada variação.',
    )

  const stamp = now()
  const skippedIds = skipped.map(({ id }) => id)
  const changed = changing.map(({ id }) => id)
  // An error in one product rolls back the products before it and the audit entry too.
  db.transaction(() => {
    for (const product of changing) change(product, content, stamp)
    audit(state.currentOperator?.id, on ? 'products.bulk_fraction_enable' : 'products.bulk_fraction_disable', {
      ids: changed,
      skippedIds,
      enabled: on,
      packageQuantity: content?.quantity ?? null,
      packageUnit: content?.unit ?? null,
      salePackageUnit: content?.name ?? null,
    })
  }).immediate()
  afterCatalogChange({
    ids: changed,
    reason: on ? 'do fracionamento em massa de produtos' : 'da remoção do fracionamento em massa',
    source: 'products-bulk-fraction',
    revision: on ? 'products-bulk-fraction-enable' : 'products-bulk-fraction-disable',
    marker: { fractionSaleEnabled: on ? 1 : 0 },
    images: false,
  })
  // The names stop at ten while the count and the ids stay whole: with 12 passed over, skipped is
  // 12 and skippedNames has 10.
  return {
    ok: true as const,
    count: changed.length,
    ids: changed,
    enabled: on,
    skipped: skipped.length,
    skippedIds,
    skippedNames: skipped.slice(0, 10).map(({ id, name }) => name || `Produto ${id}`),
  }
}

type Content = { quantity: number; unit: string; name: string }

function contentOf({ packageQuantity = 10, packageUnit, salePackageUnit }: BulkFraction): Content {
  const quantity = typedNumber(packageQuantity)
  // NaN and infinity are refused along with zero, negatives and traces up to 0.0000005.
  if (!Number.isFinite(quantity) || quantity <= 0.0000005)
    throw new Error('Informe um conteúdo maior que zero dentro de cada embalagem.')
  const unit = normalizeRecipeUnit(packageUnit)
  const name = packageName(salePackageUnit)
  // Compared after both were normalized, so two spellings that come to the same unit are refused
  // as well.
  if (name === unit)
    throw new Error(
      'A embalagem fechada precisa ter um nome diferente da unidade do conteúdo. Exemplo: CX com conteúdo em UN.',
    )
  return { quantity, unit, name }
}

/**
 * product is the row as read before any write, and the helpers called after the UPDATE still get
 * those earlier figures.
 */
function change(product: Selected, content: Content | null, stamp: string): void {
  const resend = "cloud_payload_hash = '', cloud_synced_at = '', updated_at = @stamp WHERE id = @id"
  if (!content) {
    statement(state.db, `UPDATE products SET fraction_sale_enabled = 0, ${resend}`).run({ stamp, id: product.id })
    return
  }
  const { quantity, unit, name } = content
  // Decides what the current price means. For a packed product it is the price of the box and is
  // kept as the package price; otherwise it leads to the price of one unit, and the box is worked
  // out: 3.50 a unit with 12 inside gives 42.00.
  const packed = isPacked(product, unit, name)
  if (packed) countLoose(product, quantity, unit, stamp)
  const unitPrice = packed ? figuresOfContent(product, quantity).sale_unit_price : unitPriceOf(product)
  statement(
    state.db,
    `UPDATE products SET fraction_sale_enabled = 1, package_quantity = @quantity, package_unit = @unit,
       sale_package_unit = @name, unit = @unit, sale_unit_price = @unitPrice, sale_package_price = @packagePrice,
       recipe_enabled = 0, recipe_items_json = '[]', recipe_cost = 0, quantity_price_enabled = 0, ${resend}`,
  ).run({
    ...content,
    unitPrice,
    packagePrice: packed ? product.price : cents(unitPrice * quantity),
    stamp,
    id: product.id,
  })
  setPrices([product.id], { price: unitPrice })
  keepOpenedPackage(product, stamp)
}
