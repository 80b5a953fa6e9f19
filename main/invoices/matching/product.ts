import { invoiceBarcode } from '../../../common/catalog/gtin'
import { productNameKey } from '../../../common/catalog/keys'
import { textOf } from '../../../common/fields'
import { packageDecisionNeeded } from '../../../common/purchasing/counted-goods'
import type { ProductMatchType } from '../../../common/purchasing/review'
import { codeIdentity } from '../../catalog/codes/identity'
import { findProductNameConflict } from '../../catalog/conflicts'
import { type ProductRow, productById, type VariantRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { resolveIncomingGtin } from './gtin'
import { lineName, type NamedLine, nothingStored } from './line-name'

export type IncomingProductMatch = {
  product: ProductRow | null
  variant: VariantRow | null
  matchType: ProductMatchType
  /** The line's valid barcode, or nothing. */
  barcode: string
  supplierCode: string
  /** The barcode has an owner, and the goods can go nowhere else. */
  identityMatched: boolean
  presentationOnly: boolean
}

type MatchedLine = NamedLine & { ean?: string | null; productCode?: string | null }

/** The product that a line means: by its barcode, by the supplier's own code, or by its name where it has no code. */
export function findIncomingInvoiceProduct(line: MatchedLine, supplier: { id: number } | null): IncomingProductMatch {
  const barcode = invoiceBarcode(line.ean)
  const supplierCode = textOf(line.productCode)
  const found = { barcode, supplierCode, variant: null, identityMatched: false, presentationOnly: false }
  const owner = barcode ? resolveIncomingGtin(barcode, line) : null
  if (owner) return { ...found, ...owner }

  const matched = (matchType: ProductMatchType, product: ProductRow): IncomingProductMatch => {
    return { ...found, matchType, product }
  }
  if (supplierCode && supplier?.id) {
    const [linked, another] = bySupplierCode(supplierCode, supplier.id)
    if (another && isForAllGoods(supplierCode, supplier.id)) {
      const [named] = bySupplierCode(supplierCode, supplier.id, productNameKey(line.description))
      return named ? matched('supplier_code', named) : { ...found, product: null, matchType: '' }
    }
    if (linked) return matched('supplier_code', linked)
    const ownCode = bySupplierSku(supplierCode, supplier.id)
    if (ownCode) return matched('sku_same_supplier', ownCode)
  }
  const namesake = supplierCode ? null : findProductNameConflict(line.description)
  const product = namesake && productById(namesake.id)
  return product
    ? matched('normalized_name_without_supplier_code', product)
    : { ...found, product: null, matchType: '' }
}

const live = "COALESCE(p.deleted_at, '') = ''"

/** The first two products with a supplier's code, of all or of one name. */
const bySupplierCode = (code: string, supplierId: number, nameKey?: string) =>
  statement<ProductRow>(
    state.db,
    `SELECT p.* FROM supplier_products s CROSS JOIN products p ON p.id = s.product_id
     WHERE s.supplier_id = ? AND trim(s.supplier_code) = ? COLLATE NOCASE AND s.active = 1 AND ${live}
       ${nameKey === undefined ? '' : 'AND pdv_product_name_key(p.name) = ?'}
     ORDER BY p.active DESC, p.id LIMIT 2`,
  ).all(supplierId, code, ...(nameKey === undefined ? [] : [nameKey]))

/** Some suppliers write "DIVERSOS" on every line: one invoice has brought several products under it. Only names tell them apart. */
const isForAllGoods = (code: string, supplierId: number): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM purchases JOIN purchase_items i ON i.purchase_id = purchases.id
     WHERE purchases.supplier_id = ? AND trim(i.supplier_product_code) = ? COLLATE NOCASE
     GROUP BY purchases.id HAVING count(DISTINCT i.product_id) > 1 LIMIT 1`,
  ).get(supplierId, code) !== undefined

/** The code's identity has the index, the code itself must be the same. */
const bySupplierSku = (code: string, supplierId: number) =>
  statement<ProductRow>(
    state.db,
    `SELECT p.* FROM products p WHERE pdv_product_code_key(p.sku, 'sku') = ? AND p.sku <> '' AND ${live}
       AND trim(p.sku) = ? COLLATE NOCASE AND p.supplier_id = ? ORDER BY p.active DESC, p.id LIMIT 1`,
  ).get(codeIdentity(code), code, supplierId)

type EnteringLine = MatchedLine & { unit?: string; newFashionVariant?: boolean; packageDecision?: string }

/** Refuses a destination that would give the barcode's owner's goods to somebody else. `unit` is the invoice's own. */
export function assertIncomingDestination(
  match: IncomingProductMatch,
  product: ProductRow | null,
  variant: VariantRow | null,
  line: EnteringLine,
): void {
  if (!match.identityMatched || !match.product) return
  const named = `${lineName(line)}: GTIN ${match.barcode}`
  const elsewhere = product?.id !== match.product.id || (match.variant !== null && variant?.id !== match.variant.id)
  if (elsewhere || line.newFashionVariant) {
    const owner = match.variant ? `${match.product.name}” / ${match.variant.name}` : `${match.product.name}”`
    throw new Error(
      `${named} já pertence a “${owner}. Selecione esse cadastro; não é possível usar o mesmo código em outro produto ou variação. ${nothingStored}`,
    )
  }
  const decided = line.packageDecision === 'keep' || line.packageDecision === 'convert'
  if (match.presentationOnly && !decided && packageDecisionNeeded({ unit: line.unit, ean: match.barcode }, product))
    throw new Error(
      `${named} identifica uma apresentação de “${product!.name}”. Confira a unidade e escolha manter a embalagem ou converter em unidades antes de importar. ${nothingStored}`,
    )
}
