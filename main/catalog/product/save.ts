import { withPricesOfToday } from '../../../common/catalog/prices'
import { isSet, numberOf, textOf } from '../../../common/fields'
import { parseExtraCosts } from '../../../common/pricing/extra-costs'
import { sellsByPackage } from '../../../common/pricing/package'
import { products } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { checkField, FieldRefused } from '../../frame/field-refusal'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { retirePendingStockMovements } from '../../stock/absolute-stock'
import { noteUnit } from '../../stock/opened'
import { afterCatalogChange } from '../after-change'
import { assertProductCategory, ensureProductCategory, isSubcategoryName } from '../categories'
import { prepareAutomaticCode } from '../codes/automatic'
import { assertUnique, describeConflict, isIdentityRefusal } from '../codes/identity'
import { fillFashionCodes } from '../codes/internal-codes'
import {
  findProductBarcodeConflict,
  findProductNameConflict,
  normalizeProductConstraintError,
  productBarcodeConflictMessage,
} from '../conflicts'
import { decorateProductRow } from '../decorate'
import { sharedCatalogKeyForProduct } from '../keys/keys'
import { clearProductCloudBinding } from '../keys/product-binding'
import { updateProduct, withTypedFigures } from '../price-and-stock/product'
import { differs } from '../price-and-stock/sizes'
import { type ProductRow, productById, variantsOf } from '../product-rows'
import { saveProductSurchargeConfig } from '../product-surcharge'
import { normalizeProductRecipeForSave } from '../recipes'
import {
  flagOf,
  normalizeProductMeasurement,
  normalizeReturnableProductForSave,
  type ProductDraft,
  productColumns,
} from './rules'
import {
  readVariants,
  sharePortions,
  storeVariants,
  type VariantDraft,
  variantFigureChanged,
  variantPrice,
  variantStockChanged,
} from './variants'

export type ProductSave = {
  id?: number
  /** Every field that the form changes. What it leaves out stays as it is stored, the variants too. */
  data: ProductDraft & { variants?: unknown; ensure_category?: boolean }
  /** The variants that the form was opened with. Those that somebody else added since then stay. */
  variantIds?: readonly number[]
}

/** Stores a whole product: its record, variants, recipe, portions, container and surcharge. All of it or nothing. */
export function saveProduct({ id = 0, data: form, variantIds }: ProductSave) {
  const data = withTypedFigures(form)
  const stored = id > 0 ? productById(id) : undefined
  // A form that was still open when its product was deleted would take codes that nobody could free again.
  if (id > 0 && (!stored || stored.deleted_at))
    throw new Error('Produto não encontrado para edição. Atualize a tela e tente novamente.')
  const storedVariants = stored ? variantsOf(stored.id) : []

  const row = draftOf(data, stored)
  const unknown = variantIds ? storedVariants.filter(variant => !variantIds.includes(variant.id)) : []
  const listed = Array.isArray(data.variants) ? [...data.variants, ...unknown] : storedVariants
  const variants = isSet(row.recipe_enabled) ? [] : readVariants(listed, storedVariants)
  assertSellable(row, variants)

  const stamp = now()
  const boxes = isSet(row.fraction_sale_enabled)
  const sized = !boxes && variants.some(variant => variant.active && variant.name)
  const sizesCounted = !boxes && variantStockChanged(variants, storedVariants)
  const absolute = !stored || sizesCounted || (!sized && differs(numberOf(row.stock), stored.stock))
  // What a form says of the product alone is meant for all its sizes, unless it says something else of them.
  const said = sized ? data : row
  const figures = {
    ...(sized && variantFigureChanged(variants, 'price') ? {} : { price: said.price }),
    ...(sized && variantFigureChanged(variants, 'cost') ? {} : { cost: said.cost }),
    ...(sized && sizesCounted ? {} : { stock: said.stock }),
    ...(data.sale_package_price !== undefined && { sale_package_price: row.sale_package_price }),
  } as Partial<ProductRow>
  const imageRemoved = stored ? followImage(row, stored) : false
  Object.assign(row, {
    cloud_stock_force: absolute ? 1 : stored!.cloud_stock_force,
    cloud_payload_hash: '',
    cloud_synced_at: '',
    updated_at: stamp,
    created_at: stored?.created_at || textOf(data.created_at) || stamp,
  })

  let productId = stored?.id ?? 0
  let retired = 0
  try {
    state.db
      .transaction(() => {
        // A code that is reserved for a product which is then refused is free again.
        fillFashionCodes(row, variants)
        if (!stored) prepareAutomaticCode(row, variants)
        assertNobodyElse(row, stored)
        if (stored) rememberClearedBarcode(stored, row.barcode)
        const isKept = standsAsBefore(row, stored) && isSubcategoryName(state.db, row.category)
        if (data.ensure_category === true && !isKept)
          row.category = ensureProductCategory(state.db, row.category, stamp, state.currentOperator?.id ?? null)
        if (stored && absolute) retired = retirePendingStockMovements([stored.id], stamp)
        productId = store(row, stored?.id)
        const { price, cost, stock } = row as ProductRow
        const product = { ...productById(productId)!, price, cost, stock }
        saveProductSurchargeConfig(product, data)
        const count = storeVariants(product, variants, stamp)
        if (stored) updateProduct(stored, figures, stamp)
        if (stored) noteUnit(stored, row, stamp)
        audit(state.currentOperator?.id, stored ? 'product.update' : 'product.create', {
          productId,
          name: row.name,
          sku: row.sku,
          barcode: row.barcode,
          recipeEnabled: isSet(row.recipe_enabled),
          variants: count,
          stockMode: absolute ? 'absolute' : 'preserve',
          retiredPendingStockMovements: retired,
        })
      })
      .immediate()
  } catch (error) {
    throw isIdentityRefusal(error) ? describeConflict(row, stored?.id) : error
  }

  afterCatalogChange({
    ids: [productId],
    reason: stored ? 'da edição do produto' : 'do novo produto',
    source: stored ? 'product-update' : 'product-create',
    scopes: ['products', 'categories', 'catalog', 'stock'],
    marker: { imageRemoved },
    images: true,
  })
  return {
    ok: true as const,
    id: productId,
    created: !stored,
    product: decorateProductRow(productById(productId)!),
    stockMode: absolute ? ('absolute' as const) : ('preserve' as const),
    retiredPendingStockMovements: retired,
  }
}

/** The record as it will be stored, by every rule that needs nothing but the record. */
function draftOf(data: ProductDraft, stored: ProductRow | undefined): ProductDraft {
  const known = stored && withPricesOfToday(stored)
  const row = productColumns({ price: 0, cost: 0, stock: 0, ...known, ...data })
  // The form may have been open while the sync went on: what binds the product to the cloud is never the form's.
  if (stored)
    for (const column of Object.keys(row))
      if (/^(cloud_|deleted_at)/.test(column)) row[column] = stored[column as keyof ProductRow]
  if (!stored) Object.assign(clearProductCloudBinding(row), { deleted_at: '' })
  row.name = textOf(row.name)
  if (!row.name) throw new Error('Informe o nome do produto para salvar.')
  row.extra_costs_json = JSON.stringify(parseExtraCosts(row.extra_costs_json))
  row.category = textOf(row.category)
  row.subcategory = textOf(row.subcategory)
  if (!standsAsBefore(row, stored))
    checkField('category', () => assertProductCategory(String(row.category), String(row.subcategory)))
  normalizeProductMeasurement(row)
  checkField('stock', () => {
    normalizeProductRecipeForSave(row, stored?.id ?? 0)
    normalizeReturnableProductForSave(row, stored?.id)
  })
  row.barcode = textOf(row.barcode) || null
  row.sku = textOf(row.sku)
  row.active = flagOf(data.active ?? stored?.active ?? 1)
  if (stored && !textOf(row.cloud_sync_key)) row.cloud_sync_key = sharedCatalogKeyForProduct(stored)
  return row
}

/** Sheets and the cloud bring places that nobody could choose here. A new price is not refused for them. */
const standsAsBefore = (row: ProductDraft, stored: ProductRow | undefined): boolean =>
  textOf(row.category) === textOf(stored?.category) && textOf(row.subcategory) === textOf(stored?.subcategory)

/** What would stop the till: a box without content, a portion of unknown size, something for nothing. */
function assertSellable(row: ProductDraft, variants: readonly VariantDraft[]): void {
  if (isSet(row.fraction_sale_enabled)) {
    if (!sellsByPackage(row))
      throw new Error(
        'Para ativar caixa + avulso, informe um conteúdo maior que zero e use um nome de embalagem diferente da unidade base.',
      )
    sharePortions(row, variants)
  }
  if (row.active === 0) return
  const sold = variants.filter(variant => variant.active)
  const free = sold.find(variant => !(variantPrice(row, variant) > 0))
  if (free) throw new Error(`Informe um preço de venda maior que zero para a variação “${free.name || 'sem nome'}”.`)
  if (!sold.length && !(numberOf(row.price) > 0))
    throw new Error(
      `Informe um preço de venda maior que zero para “${row.name}”. Produto ativo não pode chegar ao caixa por R$ 0,00.`,
    )
}

/** Tells the cloud what became of the photo. One that was never on this computer was not removed here either. */
function followImage(row: ProductDraft, stored: ProductRow): boolean {
  const [before, after] = [textOf(stored.image_path), textOf(row.image_path)]
  const removed = !after && (before !== '' || stored.cloud_image_remove_pending === 1)
  if (removed || after !== before)
    Object.assign(row, { cloud_image_hash: '', cloud_image_signature: '', cloud_image_url: '' })
  row.cloud_image_remove_pending = removed ? 1 : after !== before ? 0 : stored.cloud_image_remove_pending
  return removed
}

function assertNobodyElse(row: ProductDraft, stored: ProductRow | undefined): void {
  const id = stored?.id ?? 0
  checkField('codes', () => assertUnique(row, id))
  const free = (code: unknown) => {
    const conflict = findProductBarcodeConflict(code, id)
    if (conflict) throw new FieldRefused(productBarcodeConflictMessage(conflict), 'codes')
  }
  free(row.barcode)
  if (isSet(row.fraction_sale_enabled)) {
    const portions: { barcode: string; code: string }[] = JSON.parse(String(row.fraction_options_json))
    const codes = [
      row.sale_unit_barcode,
      row.sale_package_barcode,
      ...portions.flatMap(({ barcode, code }) => [barcode, code]),
    ]
      .map(textOf)
      .filter(Boolean)
    const all = [textOf(row.barcode), ...codes].filter(Boolean)
    if (new Set(all).size < all.length)
      throw new Error('Use códigos de barras diferentes para o produto, o avulso e a embalagem fechada.')
    codes.forEach(free)
  } else row.fraction_options_json = '[]'

  // Of two that have had one name for long, each can still be changed.
  const namesake = row.name !== stored?.name && findProductNameConflict(row.name, id)
  if (namesake)
    throw new FieldRefused(
      `O nome “${row.name}” já identifica o produto “${namesake.name}”. Abra esse cadastro para editar preço, custo ou estoque.`,
      'name',
    )
  const other = statement<{ name: string }>(
    state.db,
    "SELECT name FROM products WHERE sku = ? COLLATE NOCASE AND TRIM(COALESCE(sku, '')) <> '' AND sku = ? AND id <> ?",
  ).get(row.sku, row.sku, id)
  if (other) throw new FieldRefused(`O código interno / SKU já pertence ao produto “${other.name}”.`, 'codes')
}

/** Without this note the cloud would give the barcode back. It is read when the product is sent. */
export function rememberClearedBarcode(stored: ProductRow, barcode: unknown): void {
  const key = `catalog_barcode_clear:${sharedCatalogKeyForProduct(stored)}` as const
  if (barcode) {
    if (getSetting(key)) statement(state.db, 'DELETE FROM settings WHERE key = ?').run(key)
  } else if (textOf(stored.barcode)) setSetting(key, stored.barcode)
}

/** Stores the record. The figures of one that exists follow when its sizes are known. */
function store(row: ProductDraft, id?: number): number {
  try {
    if (!id) return insertRow(state.db, products, row as Partial<ProductRow>)
    const { price: _, cost: __, stock: ___, sale_package_price: ____, ...details } = row as Partial<ProductRow>
    updateRow(state.db, products, id, details)
    return id
  } catch (error) {
    throw normalizeProductConstraintError(error)
  }
}
