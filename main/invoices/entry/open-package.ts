import { numberOf, textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { soundAmount } from '../../../common/money'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { productPackageInfo } from '../../../common/pricing/package'
import { normalizeRecipeUnit, RECIPE_UNITS, type RecipeUnit } from '../../../common/pricing/units'
import { countedInPackages, openedPrices } from '../../../common/purchasing/counted-goods'
import { codeIdentity } from '../../catalog/codes/identity'
import { combosUsing } from '../../catalog/combos'
import { countLoose } from '../../catalog/price-and-stock/count-loose'
import { keepOpenedPackage } from '../../catalog/price-and-stock/opened-packages'
import { setPrices } from '../../catalog/price-and-stock/prices'
import { differs } from '../../catalog/price-and-stock/sizes'
import { packageName } from '../../catalog/product/rules'
import { type ProductRow, productById, variantsOf } from '../../catalog/product-rows'
import { products } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { configureInvoiceCombo } from './combo'
import type { EarlierLine } from './earlier-lines'
import { type Entry, linkProduct } from './entry'
import type { Line } from './line'

/**
 * Opens the packages of a line: its goods are sold loose from now on, and closed from the same stock or as a combo.
 * `before` is the product as the line has found it; the line's own goods come in afterwards.
 */
export function openPackage(before: ProductRow, line: Line, entry: Entry): void {
  const { id } = before
  const { conversionFactor: factor, unitValue: unitCost, salePackageUnit, asked } = line
  const units = { sourceUnit: line.item.unit, salePackageUnit, unit: line.unit }
  const isCounted = countedInPackages(before, units)
  const unit = normalizeRecipeUnit(line.unit)
  assertCanBeOpened(productById(id)!, line, unit, isCounted)
  if (packageName(salePackageUnit) === unit)
    throw new Error(`Em “${before.name}”, a embalagem fechada precisa ter nome diferente da medida fracionada.`)

  const { unitPrice, packagePrice } = openedPrices(
    before,
    { ...units, factor, unitCost, preservePackagePrice: asked.preservePackagePrice === true },
    { unitPrice: line.salePrice, packagePrice: numberOf(asked.salePackagePrice) },
  )
  if (isCounted) {
    countLoose(before, factor, line.unit, entry.stamp)
    // Goods that were given free of charge tell no new cost.
    if (unitCost) setPrices([id], { cost: unitCost })
  }
  if (line.packageSaleMode === 'combo') {
    setPrices([id], { price: unitPrice })
    const combo = configureInvoiceCombo(
      productById(id)!,
      {
        name: textOf(asked.comboName),
        chosenId: asked.comboProductId,
        quantity: factor,
        unit,
        price: numberOf(asked.salePackagePrice),
        keepsPrice: asked.preservePackagePrice === true,
        // A shop that has sold the boxes until now goes on asking that for them.
        usualPrice: isCounted ? before.price : 0,
      },
      entry.stamp,
    )
    if (combo.created) entry.counts.createdProducts++
    linkProduct(entry, combo.id, combo.created)
    return
  }
  updateRow(state.db, products, id, {
    fraction_sale_enabled: 1,
    // Weighed goods that come in sacks are no goods of the scale: there a sack would hold one kilo.
    product_type: 'product',
    package_quantity: factor,
    package_unit: unit,
    unit,
    sale_package_unit: packageName(salePackageUnit),
    sale_package_price: soundAmount(packagePrice),
    ...(isOtherPackage(before, line) && { sale_package_barcode: '' }),
    quantity_price_enabled: 0,
    cloud_payload_hash: '',
    cloud_synced_at: '',
    updated_at: entry.stamp,
  })
  setPrices([id], { price: unitPrice })
  keepOpenedPackage(before, entry.stamp)
}

/**
 * Whether a line that enters once more has opened its packages the first time, and nobody asks for anything else now. How
 * the product is sold since then stays.
 */
export function isOpenAlready({ unit }: ProductRow, line: Line, earlier: EarlierLine | undefined): boolean {
  const opened = recordOf(storedRecord(earlier?.fiscal_data_json).packageConversion)
  return (
    unit === line.unit &&
    line.packageSaleMode === 'fraction' &&
    opened.saleMode === 'fraction' &&
    opened.conversionFactor === line.conversionFactor &&
    opened.salePackageUnit === line.salePackageUnit &&
    !line.salePrice &&
    line.asked.preservePackagePrice === true
  )
}

/** Whether closed packages hold something else from now on. Their former code would sell twelve for the price of six. */
const isOtherPackage = (before: ProductRow, { conversionFactor, match }: Line): boolean =>
  differs(before.package_quantity, conversionFactor) &&
  codeIdentity(before.sale_package_barcode) !== codeIdentity(match.barcode)

function assertCanBeOpened(product: ProductRow, line: Line, unit: RecipeUnit, isCounted: boolean): void {
  const type = textOf(product.product_type).toLowerCase()
  const isMeasured = (type === 'weight' || type === 'meter') && textOf(product.unit)
  // What combos take of it would mean something else afterwards.
  const changesCombos = isCounted || productPackageInfo(product).dimension !== RECIPE_UNITS[unit].dimension
  if (
    product.recipe_enabled === 1 ||
    isServiceType(type) ||
    (isMeasured && textOf(product.unit).toUpperCase() !== line.unit) ||
    variantsOf(product.id).some(({ active }) => active === 1) ||
    (changesCombos && combosUsing([product.id]).length)
  )
    throw new Error(
      `“${product.name}” usa receita, grade, balança, metro ou serviço. Para não misturar saldos, importe este item normalmente ou escolha um produto simples para o fracionamento.`,
    )
}

/** The closed package is found by its own code, unless it has another one already. */
export const nameClosedPackage = (productId: number, barcode: string): void =>
  void statement(
    state.db,
    `UPDATE products SET sale_package_barcode = @barcode
     WHERE id = @productId AND fraction_sale_enabled = 1 AND COALESCE(sale_package_barcode, '') = ''`,
  ).run({ productId, barcode })
