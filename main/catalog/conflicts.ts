import { barcodeKey, productNameKey } from '../../common/catalog/keys'
import { textOf } from '../../common/fields'
import type { Db } from '../database/connection'
import { statement } from '../database/statements'
import { messageOf } from '../frame/failure'
import { state } from '../frame/state'

export type BarcodeConflict = {
  id: number
  name: string
  conflict_type: 'product' | 'fraction_option' | 'variant'
  variant_id?: number
  variant_name?: string
}

/** Who already has a barcode. Two products under one code would make the till sell the wrong one. */
export function findProductBarcodeConflict(code: unknown, exceptId = 0): BarcodeConflict | null {
  const barcode = textOf(code)
  if (!barcode || !state.databaseOpen) return null
  const { db } = state
  const others = "p.id <> @exceptId AND COALESCE(p.deleted_at, '') = ''"
  for (const field of ['barcode', 'sale_unit_barcode', 'sale_package_barcode']) {
    // The code's identity has the index; the code itself must be the same letter by letter.
    const product = statement<{ id: number; name: string }>(
      db,
      `SELECT p.id, p.name FROM products p
       WHERE pdv_product_code_key(p.${field}, 'sku') = pdv_product_code_key(@barcode, 'sku') AND p.${field} <> ''
         AND p.${field} = @barcode AND ${others}`,
    ).get({ barcode, exceptId })
    if (product) return { ...product, conflict_type: 'product' }
  }
  const holder = statement<{ id: number; name: string }>(
    db,
    `SELECT p.id, p.name FROM catalog_portion_codes c JOIN products p ON p.id = c.product_id
     WHERE c.barcode_key = @key AND ${others}`,
  ).get({ key: barcodeKey(barcode), exceptId })
  if (holder) return { ...holder, conflict_type: 'fraction_option' }

  // The cross join keeps the order: the variant by its index first, not every product before it.
  const variant = statement<Omit<BarcodeConflict, 'conflict_type'>>(
    db,
    `SELECT p.id, p.name, v.id AS variant_id, v.name AS variant_name FROM product_variants v
     CROSS JOIN products p ON p.id = v.product_id
     WHERE v.barcode = ? AND trim(v.barcode) <> '' AND v.active = 1 AND COALESCE(p.deleted_at, '') = ''`,
  ).get(barcode)
  return variant ? { ...variant, conflict_type: 'variant' } : null
}

export const productBarcodeConflictMessage = ({ name, conflict_type, variant_name }: BarcodeConflict): string =>
  conflict_type === 'variant'
    ? `Este código de barras já pertence à variação “${variant_name}” do produto “${name}”.`
    : `Este código de barras já pertence ao produto “${name}”.`

export type NameConflict = { id: number; name: string; barcode: string | null; sku: string; active: number }

/** Of the open company, or of another one that is only looked into. */
export function findProductNameConflict(name: unknown, exceptId = 0, company?: Db): NameConflict | null {
  const key = productNameKey(name)
  if (!key || !(company || state.databaseOpen)) return null
  return (
    statement<NameConflict>(
      company ?? state.db,
      `SELECT id, name, barcode, sku, active FROM products
       WHERE pdv_product_name_key(name) = ? AND id <> ? AND COALESCE(deleted_at, '') = '' ORDER BY active DESC, id LIMIT 1`,
    ).get(key, exceptId) ?? null
  )
}

const uniqueness: [column: string, message: string][] = [
  ['barcode', 'Este código de barras já está cadastrado em outro produto. Apague o campo para salvar sem código.'],
  ['sku', 'Este código interno / SKU já está cadastrado em outro produto.'],
  ['cloud_sync_key', 'Este produto já possui outro vínculo no catálogo Cloud. Sincronize o Host e tente novamente.'],
]

/** The database's refusal of a second product with the same code, as the person at the form should read it. */
export function normalizeProductConstraintError(error: unknown): unknown {
  const text = messageOf(error).toLowerCase()
  const broken = uniqueness.find(([column]) => new RegExp(`unique.*products\\.${column}\\b`).test(text))
  return broken ? new Error(broken[1]) : error
}
