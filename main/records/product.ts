/*
 * Builds the row to store for a new or changed product and refuses it when its name or one of its
 * codes belongs to another product. Values are normalized first and compared with other products
 * afterwards, so the checks see what would really be stored.
 */
import { textOf } from '../../common/fields'
import { prepareAutomaticCode } from '../catalog/codes/automatic'
import { assertUnique } from '../catalog/codes/identity'
import {
  findProductBarcodeConflict,
  findProductNameConflict,
  productBarcodeConflictMessage,
} from '../catalog/conflicts'
import {
  normalizeProductMeasurement,
  normalizeReturnableProductForSave,
  type ProductDraft,
  productColumns,
} from '../catalog/product/rules'
import type { ProductRow } from '../catalog/product-rows'
import { normalizeProductRecipeForSave } from '../catalog/recipes'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { boolInt } from '../frame/values'
import type { Row } from './row'

/** A product by the catalog's rules. What a change does not name stays as it is stored, but for its own codes. */
export function productRow(given: Row, stored?: ProductRow): Row {
  const id = stored?.id ?? 0
  const name = textOf(given.name)
  if (!name) throw new Error('Informe o nome do produto para salvar.')
  // Later spreads win: stored values fill the gaps, the change overrides them, and the trimmed
  // name overrides both.
  const row: ProductDraft = productColumns({ ...stored, ...given, name })
  if ('storefront_published' in given) row.storefront_published = boolInt(given.storefront_published)
  normalizeProductMeasurement(row)
  normalizeProductRecipeForSave(row, id)
  normalizeReturnableProductForSave(row, id)
  // Both codes are read from the change alone, so leaving one out empties it.
  row.barcode = textOf(given.barcode) || null
  row.sku = textOf(given.sku)

  // An unchanged name is not looked up again.
  const namesake = name === stored?.name ? null : findProductNameConflict(name, id)
  if (namesake)
    throw new Error(
      id
        ? `O nome informado já pertence ao produto “${namesake.name}”.`
        : `Já existe o produto “${namesake.name}” com este mesmo nome. Abra o cadastro existente para editar.`,
    )
  // Only a new product, whose id is 0, gets this step, and it comes before the uniqueness checks
  // so that they cover its result.
  if (!id) prepareAutomaticCode(row)
  assertUnique(row, id)
  const owner = findProductBarcodeConflict(row.barcode, id)
  if (owner) throw new Error(productBarcodeConflictMessage(owner))
  // Many products may have an empty SKU, so only a filled one is compared.
  if (row.sku && statement(state.db, 'SELECT 1 FROM products WHERE sku = ? AND id <> ?').get(row.sku, id))
    throw new Error('Este SKU já está cadastrado em outro produto.')
  return row as Row
}
