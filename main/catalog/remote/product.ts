/*
 * Carries out the commands that create, change, switch on or off and delete a product from the
 * cloud. All but creation first find the product through namedProduct, which throws if there is
 * none. Texts and figures that the payload leaves out are left out of the result too, so a change
 * touches only what was named. Clashes of name or barcode are looked for before writing, and what
 * the database still refuses is reworded. Changes of columns end in changeCounted, which the stock
 * commands share.
 */
import { type Fields, textOf } from '../../../common/fields'
import { said, sent, sentText } from '../../../common/said'
import { digitsOf } from '../../../common/text'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import { products } from '../../database/schema/catalog'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { productRow } from '../../records/product'
import type { CommandResult } from '../../sync/commands/command'
import { setProductBulkStatus } from '../bulk/status'
import { describeConflict, isIdentityRefusal } from '../codes/identity'
import {
  findProductBarcodeConflict,
  findProductNameConflict,
  normalizeProductConstraintError,
  productBarcodeConflictMessage,
} from '../conflicts'
import { resolveRemoteProductReference } from '../keys/references'
import { updateProduct } from '../price-and-stock/product'
import { soldInSizes } from '../price-and-stock/sizes'
import { stockFollowsParts } from '../price-and-stock/stock'
import { archiveProducts } from '../product/archive'
import { flagOf, normalizeProductMeasurement } from '../product/rules'
import { rememberClearedBarcode } from '../product/save'
import type { ProductRow } from '../product-rows'
import { figure, figuresOf } from './figures'

/** The product that a command means, on sale or not. */
export function namedProduct(payload: Fields, refusal = 'Produto local não encontrado.'): ProductRow {
  const product = resolveRemoteProductReference(payload)
  if (!product) throw new Error(refusal)
  return product
}

/** The texts of a product that a command names, by their columns. */
function textsOf(payload: Fields) {
  // Capitals matter, since measuredIn is looked up by them: “kg” becomes “KG”. An emptied unit
  // becomes “UN”, while one that was not sent stays out.
  const unit = sentText(payload, 20, 'unit')
  return said({
    name: sentText(payload, 190, 'name'),
    barcode: sentText(payload, 80, 'barcode'),
    sku: sentText(payload, 80, 'sku'),
    category: sentText(payload, 120, 'category'),
    unit: unit === undefined ? undefined : unit.toUpperCase() || 'UN',
    ncm: sentText(payload, 8, 'ncm'),
    cest: sentText(payload, 7, 'cest'),
    cfop: sentText(payload, 4, 'cfop'),
    origin: sentText(payload, 1, 'origin'),
    csosn: sentText(payload, 3, 'csosn'),
    cst: sentText(payload, 3, 'cst'),
  })
}

/**
 * An id of 0 stands for a product not stored yet. A stored one passes its own id, so that it is
 * not taken for its own namesake.
 */
function assertFree(name: string | undefined, barcode: string | null | undefined, id = 0): void {
  const namesake = findProductNameConflict(name, id)
  if (namesake) throw new Error(`Já existe o produto “${namesake.name}” com este nome. Use um nome diferente.`)
  const owner = findProductBarcodeConflict(barcode, id)
  if (owner) throw new Error(productBarcodeConflictMessage(owner))
}

/** Says what the database refuses in the words of the catalog. */
function stored<Result>(row: Fields, id: number, write: () => Result): Result {
  // Nothing is swallowed: each failure of the write is thrown on, only in other words. The row and
  // id serve to describe a clash of identity.
  try {
    return write()
  } catch (error) {
    throw isIdentityRefusal(error) ? describeConflict(row, id) : normalizeProductConstraintError(error)
  }
}

/**
 * A unit that is not listed gives undefined, and the callers then fall back to the type they
 * already have.
 */
const measuredIn: Record<string, string> = { KG: 'weight', M: 'meter' }

export function createProduct(payload: Fields): CommandResult {
  const texts = textsOf(payload)
  if (!texts.name) throw new Error('Informe o nome do produto.')
  assertFree(texts.name, texts.barcode)
  const kind = sentText(payload, 40, 'productType') || 'product'
  const stamp = now()
  // The zeros come first, so a price, cost or stock that was sent replaces them and one left out
  // stays 0. Unit “kg” without a productType ends as type “weight”; with productType “service” it
  // stays “service”.
  const row = productRow({
    ...said({
      ...{ price: 0, cost: 0, stock: 0, ...texts, ...figuresOf(payload) },
      brand: sentText(payload, 120, 'brand'),
      tax_rate: figure(payload, 'taxRate'),
      fiscal_item_type: sentText(payload, 40, 'fiscalItemType'),
      merchandise_source: sentText(payload, 40, 'merchandiseSource'),
      cfop_mode: sentText(payload, 20, 'cfopMode'),
      cfop_same_state: sentText(payload, 4, 'cfopSameState'),
      cfop_other_state: sentText(payload, 4, 'cfopOtherState'),
    }),
    // Goods by the kilo or metre are measured, whatever else they are called.
    product_type: (kind === 'product' && measuredIn[texts.unit ?? '']) || kind,
    active: 1,
    created_at: stamp,
    updated_at: stamp,
  })
  return { productId: stored(row, 0, () => insertRow(state.db, products, row as Partial<ProductRow>)), created: true }
}

export function changeProduct(payload: Fields): CommandResult {
  const product = namedProduct(payload)
  const { barcode: code, ...texts } = textsOf(payload)
  if (texts.name === '') throw new Error('O nome do produto não pode ficar vazio.')
  // Not sent keeps the stored barcode, emptied makes it null, and anything else replaces it.
  const barcode = code === undefined ? product.barcode : code || null
  // Only a name or barcode that differs is handed over, so a clash that already exists does not
  // stop a change of, say, the price.
  assertFree(
    texts.name === product.name ? undefined : texts.name,
    barcode === product.barcode ? null : barcode,
    product.id,
  )
  const figures = figuresOf(payload)
  // The barcode was taken out of texts above, so it needs its own check: a command that only
  // empties the barcode is still a change.
  if (!Object.keys({ ...texts, ...figures }).length && code === undefined)
    throw new Error('Nenhum campo do produto foi informado.')

  // Later spreads win: the unit and type from measuredBy replace the unit as it was sent. Moving
  // to another category empties the subcategory.
  const changed: Partial<ProductRow> = {
    ...{ ...texts, barcode, ...figures },
    ...(texts.unit !== undefined && texts.unit !== product.unit && measuredBy(product, texts.unit)),
    // It belonged to the category that the product had.
    ...(texts.category !== undefined && texts.category !== product.category && { subcategory: '' }),
  }
  // The row passed for the error message already holds the new values, since a clash would come
  // from those.
  stored({ ...product, ...changed }, product.id, () => {
    rememberClearedBarcode(product, barcode)
    changeCounted(product, changed)
  })
  audit(null, 'product.remote_update', { productId: product.id, source: sentText(payload, 80, 'source') || 'cloud' })
  return { productId: product.id, updated: true }
}

/** Writes the columns, and a stock as one that was counted. */
export function changeCounted(product: ProductRow, changed: Partial<ProductRow>): void {
  // A stock left out counts as unchanged. For a combo that stands at 8, sending 8 passes and
  // sending 9 throws.
  const { stock = product.stock } = changed
  if (stock !== product.stock && stockFollowsParts(product))
    throw new Error('O estoque do combo vem dos componentes. Altere o saldo de cada componente.')
  updateProduct(product, { ...changed, cloud_payload_hash: '', cloud_synced_at: '' }, now())
}

/** A unit of weight or length makes goods that were sold by the piece measured ones, and no others. */
function measuredBy(product: ProductRow, unit: string): Partial<ProductRow> {
  // A plain product that goes from “UN” to “KG” becomes type “weight”. Combos, products sold in
  // fractions and those sold in sizes keep their type, and normalizeProductMeasurement then
  // settles the unit and package for the type.
  const byPiece =
    product.product_type === 'product' &&
    product.fraction_sale_enabled !== 1 &&
    product.recipe_enabled !== 1 &&
    !soldInSizes(product.id)
  const kind = (byPiece && measuredIn[unit]) || product.product_type
  const measured = normalizeProductMeasurement({ ...product, unit, product_type: kind })
  const { product_type, package_unit, package_quantity } = measured
  return { unit: measured.unit, product_type, package_unit, package_quantity }
}

export function toggleProduct(payload: Fields): CommandResult {
  const { id } = namedProduct(payload)
  const asked = sent(payload, 'active')
  // The text “false” is caught here, so it switches the product off whatever flagOf makes of it.
  const active = asked !== 'false' && flagOf(asked) === 1
  setProductBulkStatus({ ids: [id], active })
  audit(null, 'product.remote_toggle', { productId: id, active: active ? 1 : 0 })
  return { productId: id, active }
}

/** Who asks for it in the cloud must know the PIN of somebody who may do it here. */
export function deleteProduct(payload: Fields): CommandResult {
  const { id } = namedProduct(payload, 'Produto não informado.')
  const pin = digitsOf(payload.pin)
  // The approver is settled before anything is archived, and the audit entry carries their id
  // where the other commands here pass null.
  const approver = authorizeOwnerAdminPin(pin, 'excluir este produto pelo Cloud')
  archiveProducts({ ids: [id], pin, reason: 'Exclusão pedida pelo Cloud' })
  const done = { deleted: true, tombstoned: true, historyPreserved: true }
  const source = textOf(sent(payload, 'source')).slice(0, 80) || 'cloud'
  audit(approver.id, 'product.remote_delete', { productId: id, ...done, source })
  return { productId: id, ...done }
}
