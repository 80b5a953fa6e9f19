/*
 * Copies products with their pictures and sizes into new, inactive rows. All copies of one call
 * are made in one transaction, while the copied pictures are tracked outside it, since a database
 * rollback does not reach them. Each copy starts from the source's columns, drops codes and
 * publication, gets a free name and SKU, and is inserted before its sizes, which need its id. Only
 * after the commit is the catalog told and the answer read.
 */
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../common/fields'
import { sellsByPackage } from '../../../common/pricing/package'
import { products } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { productCopyImageCloner } from '../../frame/images/copies'
import { state } from '../../frame/state'
import { afterCatalogChange } from '../after-change'
import { prepareAutomaticCode } from '../codes/automatic'
import { findProductNameConflict, normalizeProductConstraintError } from '../conflicts'
import { decorateProductRows } from '../decorate'
import { clearProductCloudBinding, createVariantCloudSyncKey } from '../keys/product-binding'
import { addSize } from '../price-and-stock/sizes'
import { type ProductRow, productById, productsByIds, type VariantRow, variantsOf } from '../product-rows'
import { normalizeProductRecipeForSave } from '../recipes'
import { normalizeProductMeasurement, type ProductDraft, productColumns } from './rules'

type Cloner = ReturnType<typeof productCopyImageCloner>

/** Makes inactive copies to be finished in the form. Whatever names one product alone is left free. */
export function duplicateProducts({ id, ids }: { id?: unknown; ids?: unknown }, skuOf = copySku) {
  // Repeated ids are kept, so asking for the same product twice makes two copies.
  const sources = (Array.isArray(ids) && ids.length ? ids : [id]).map(idOf).filter(Boolean)
  if (!sources.length) throw new Error('Selecione ao menos um produto.')
  const stamp = now()
  // Declared outside the transaction so that the catch below can reach the cloner of each product
  // begun, also of the one that failed.
  const cloners: Cloner[] = []
  let created: number[]
  try {
    created = state.db
      .transaction(() => {
        // Missing and deleted sources are passed over silently; the call fails only when none is
        // left.
        const made = sources.flatMap(source => {
          const product = productById(source)
          if (!product || textOf(product.deleted_at)) return []
          const pictures = productCopyImageCloner()
          cloners.push(pictures)
          return [copy(product, pictures, stamp, skuOf(product))]
        })
        if (!made.length) throw new Error('Nenhum produto válido foi encontrado para duplicar.')
        audit(state.currentOperator?.id, 'product.duplicate', { sourceIds: sources, createdIds: made })
        return made
      })
      .immediate()
  } catch (error) {
    for (const pictures of cloners) pictures.rollback()
    throw error
  }

  afterCatalogChange({
    ids: created,
    reason: 'da duplicação de produtos',
    source: 'products-duplicate',
    marker: { duplicated: true },
    images: true,
  })
  // The map is read in the order of `created`, so the answer lists the copies as their sources
  // were given.
  const rows = productsByIds(created)
  return {
    ok: true as const,
    count: created.length,
    ids: created,
    products: decorateProductRows(created.map(copyId => rows.get(copyId))),
  }
}

function copy(source: ProductRow, pictures: Cloner, stamp: string, sku: string): number {
  // What stands below the spread replaces the source's value, so a column that must not be shared
  // has to be named here or cleared by the steps that follow.
  const row: ProductDraft = {
    ...productColumns(source),
    name: copyName(source.name),
    sku,
    barcode: null,
    scale_code: '',
    scale_label_profile: '',
    sale_unit_barcode: '',
    sale_package_barcode: '',
    fraction_options_json: withoutCodes(source.fraction_options_json),
    active: 0,
    favorite: 0,
    storefront_published: 0,
    storefront_featured: 0,
    stock_in_use: 0,
    deleted_at: '',
    image_path: pictures.clone(source.image_path),
    storefront_gallery_json: pictures.gallery(source.storefront_gallery_json),
    created_at: stamp,
    updated_at: stamp,
  }
  // These steps work on the draft itself and their answers are not used, so they must come before
  // the insert.
  clearProductCloudBinding(row)
  normalizeProductMeasurement(row)
  normalizeProductRecipeForSave(row, 0)
  prepareAutomaticCode(row)
  let id: number
  try {
    id = insertRow(state.db, products, row as Partial<ProductRow>)
  } catch (error) {
    throw normalizeProductConstraintError(error)
  }
  // Inactive sizes are copied too. Where the source sells by the package its variants are left
  // behind.
  if (!sellsByPackage(source)) for (const variant of variantsOf(source.id)) copyVariant(variant, id, pictures, stamp)
  return id
}

const withoutCodes = (options: unknown) =>
  JSON.stringify(listOf(options).map((option: Fields) => ({ ...option, barcode: '', code: '' })))

function copyName(name: string): string {
  // An earlier ending is taken off first, so a copy of "Suco (cópia 2)" is tried as "Suco (cópia)"
  // and then counted up from 2, instead of piling up endings.
  const base =
    textOf(name)
      .replace(/\s*\(cópia(\s+\d+)?\)$/i, '')
      .trim() || 'Produto'
  let candidate = `${base} (cópia)`
  for (let turn = 2; findProductNameConflict(candidate); turn++) candidate = `${base} (cópia ${turn})`
  return candidate
}

function copySku(source: ProductRow): string {
  // "ABC-C482913207-2" goes back to "ABC". Cut to 34 characters, the base leaves room for the new
  // ending within the 60 allowed below.
  const base = textOf(source.sku)
    .replace(/-C\d+(-\d+)?$/i, '')
    .slice(0, 34)
  // A product without a SKU gets a copy without one.
  if (!base) return ''
  const taken = statement(
    state.db,
    "SELECT 1 FROM products WHERE sku = ? COLLATE NOCASE AND TRIM(COALESCE(sku, '')) <> ''",
  )
  for (let turn = 1; ; turn++) {
    // Six last digits of the clock and up to three of the id: with a clock ending in 482913,
    // product 1207 gives "-C482913207". If that is taken, the next turn adds "-2".
    const stamp = `${String(Date.now()).slice(-6)}${String(source.id).slice(-3)}${turn > 1 ? `-${turn}` : ''}`
    const candidate = `${base}-C${stamp}`.slice(0, 60)
    if (!taken.get(candidate)) return candidate
  }
}

function copyVariant(variant: VariantRow, productId: number, pictures: Cloner, stamp: string): void {
  // The id is split off so that the insert gives the size one of its own.
  const { id, ...columns } = variant
  // The stock comes along with the other columns. `created_at` must be set here because `addSize`
  // lets the size's own value win, which would be the source's date. A missing or zero minimum
  // quantity becomes 6, and a negative one 1.
  const copied = {
    ...columns,
    product_id: productId,
    cloud_sync_key: createVariantCloudSyncKey(productId, { name: variant.name }),
    sku: '',
    barcode: null,
    image_path: pictures.clone(variant.image_path),
    cloud_image_signature: '',
    cloud_image_hash: '',
    cloud_image_url: '',
    attributes_json: variant.attributes_json || '{}',
    quantity_price_min: Math.max(1, numberOf(variant.quantity_price_min) || 6),
    quantity_price_mode: variant.quantity_price_mode === 'discount' ? 'discount' : 'fixed',
    quantity_price_value: Math.max(0, numberOf(variant.quantity_price_value)),
    active: variant.active === 0 ? 0 : 1,
    created_at: stamp,
  }
  // Not a plain insert: `addSize` also checks the figures and sums the sizes up in the new
  // product.
  addSize(copied, stamp)
}
