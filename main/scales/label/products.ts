import { textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import type { ScaleLabelProfile } from '../../../common/selling/scale-label'
import { forSale, type ProductRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { scaleNormalizedCode } from './codes'

/** What a label needs to know of a product. One that is still being edited has no id. */
export type LabelProduct = Pick<ProductRow, 'name' | 'price'> &
  Partial<Pick<ProductRow, 'id' | 'sku' | 'barcode' | 'scale_code' | 'scale_label_value_type' | 'scale_label_profile'>>

const columns = 'id, name, sku, barcode, price, scale_code, scale_label_value_type, scale_label_profile'
// Word by word as the index on it says.
const byScaleCode = "COALESCE(deleted_at, '') = '' AND scale_code <> ''"
const longestPlu = 14

/** Every product whose PLU stands somewhere in these digits: whatever a label's layout is, no other one can be meant. */
export function productsOnLabel(digits: string): LabelProduct[] {
  const codes = new Set<string>()
  for (let from = 0; from < digits.length; from++)
    for (let to = from + 1; to <= Math.min(digits.length, from + longestPlu); to++)
      codes.add(scaleNormalizedCode(digits.slice(from, to)))
  return statement<LabelProduct>(
    state.db,
    `SELECT ${columns} FROM products
     WHERE pdv_product_code_key(scale_code, 'scale_code') IN (SELECT value FROM json_each(?))
       AND ${byScaleCode} AND +active = 1 ORDER BY id`,
  ).all(JSON.stringify([...codes]))
}

export const productsWithBarcode = (digits: string): LabelProduct[] =>
  statement<LabelProduct>(
    state.db,
    `SELECT ${columns} FROM products WHERE pdv_barcode_key(COALESCE(barcode, '')) = ?
       AND active = 1 AND COALESCE(deleted_at, '') = '' ORDER BY id`,
  ).all(digits)

/** A product answers to a PLU only if it has one. */
export const scaleProductMatchesCode = ({ scale_code }: LabelProduct, code: string): boolean =>
  textOf(scale_code) !== '' && scaleNormalizedCode(scale_code) === scaleNormalizedCode(code)

/** The one product with this PLU. An older version let two have the same, and the till never guesses. */
export function scaleProductForCandidate(products: readonly LabelProduct[], code: string): LabelProduct | undefined {
  const found = products.filter(product => scaleProductMatchesCode(product, code))
  if (found.length > 1)
    throw new Error(
      `PLU ${code} cadastrado em mais de um produto: ${found
        .map(({ id, name, sku }) => `${name} (cód. ${textOf(sku) || id})`)
        .join(', ')}. Abra Produtos → Códigos repetidos para corrigir.`,
    )
  return found[0]
}

export const scaleLabelProfile = ({ scale_label_profile }: LabelProduct): ScaleLabelProfile | null => {
  const profile = storedRecord<ScaleLabelProfile>(scale_label_profile)
  return Object.keys(profile).length ? profile : null
}

/** A code that a product or one of its variants has itself is never read as a label. */
export const isRegisteredCode = (code: string): boolean =>
  statement<unknown>(
    state.db,
    `SELECT 1 FROM products WHERE barcode = @code COLLATE NOCASE AND active = 1 AND COALESCE(deleted_at,'')=''
     UNION ALL
     SELECT 1 FROM products WHERE sku = @code COLLATE NOCASE AND TRIM(COALESCE(sku,''))<>'' AND ${forSale}
     UNION ALL
     SELECT 1 FROM product_variants WHERE barcode = @code AND barcode IS NOT NULL AND trim(barcode)<>'' AND +active = 1
     UNION ALL
     SELECT 1 FROM product_variants WHERE sku = @code COLLATE NOCASE AND active = 1 AND TRIM(COALESCE(sku,''))<>''
     LIMIT 1`,
  ).get({ code }) !== undefined
