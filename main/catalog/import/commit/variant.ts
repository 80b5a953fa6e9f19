import { numberOf, positive, textOf } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { normalizedImportHeader } from '../../../../common/text'
import { assertVariants, codeIdentity, ownersOf } from '../../codes/identity'
import { createVariantCloudSyncKey } from '../../keys/product-binding'
import { addSize, updateSize } from '../../price-and-stock/sizes'
import type { ProductRow, VariantRow } from '../../product-rows'
import { type ImportField, importFields } from '../fields'
import { parseImportNumber } from '../reading/numbers'
import { parseImportActive } from '../values'
import { withoutBlanks } from './product-index'
import type { SheetLine } from './sheet-row'

export const variantFields = importFields.filter(field => field.startsWith('variant_'))

/** Stores the size, colour or portion that a row describes, under its product. */
export function storeVariant(
  line: SheetLine,
  label: string,
  product: ProductRow,
  siblings: readonly VariantRow[],
  photo: (text: string) => string,
  stamp: string,
): 'created' | 'updated' | 'unchanged' {
  // Of several variants of one name it is the one that the row repeats.
  const named = siblings.filter(({ name }) => name.trim().toLowerCase() === label.toLowerCase())
  if (named.some(variant => repeats(line, product, variant))) return 'unchanged'

  const sku = line.text('variant_sku')
  const barcode = withoutBlanks(line.text('variant_barcode'))
  const before = withCode(product, siblings, { barcode, sku }) ?? named[0]
  const news = (field: ImportField) => line.news(field, { product, variant: before ?? null })
  /** Nothing is sold for 0,00: such a price says as little as an empty cell. */
  const cellOf = (field: 'cost' | 'price' | 'stock' | 'min_stock') => {
    const text = line.text(`variant_${field}`)
    return field === 'price' && !parseImportNumber(text) ? '' : text
  }
  /** The variant's own cell, the product's cell of this row, what the variant has, what the product has. */
  const own = (field: 'cost' | 'price' | 'stock' | 'min_stock', fromRow: boolean) => {
    const cell = cellOf(field)
    const text = cell ? news(`variant_${field}`) : fromRow ? line.text(field) : ''
    if (!text) return before?.[field] ?? (field === 'stock' ? 0 : product[field])
    return field === 'stock' ? parseImportNumber(text) : positive(parseImportNumber(text))
  }
  const flag = (field: 'quantity_price_override' | 'quantity_price_enabled') => {
    const text = line.text(`variant_${field}`)
    return text ? parseImportActive(text) : (before?.[field] ?? 0)
  }
  const least = line.text('variant_quantity_price_min')
  const mode = normalizedImportHeader(line.text('variant_quantity_price_mode'))
  const value = line.text('variant_quantity_price_value')
  const active = line.text('variant_active')
  const ownPicture = photo(news('variant_image_path')) || before?.image_path
  const picture = ownPicture || (line.text('variant_image_path') ? '' : product.image_path) || ''
  const row = {
    name: news('variant_name') || before?.name || label,
    sku: news('variant_sku') || textOf(before?.sku),
    barcode: withoutBlanks(news('variant_barcode')) || before?.barcode || null,
    image_path: picture,
    attributes_json: attributesOf(news, before, label),
    cost: own('cost', true),
    price: own('price', true),
    stock: own('stock', true),
    min_stock: own('min_stock', false),
    quantity_price_override: flag('quantity_price_override'),
    quantity_price_enabled: flag('quantity_price_enabled'),
    quantity_price_min: least
      ? Math.max(1, Math.trunc(parseImportNumber(least)) || 6)
      : (before?.quantity_price_min ?? 6),
    quantity_price_mode: ['fixed', 'discount'].includes(mode) ? mode : before?.quantity_price_mode || 'fixed',
    quantity_price_value: value ? positive(parseImportNumber(value)) : numberOf(before?.quantity_price_value),
    active: active ? parseImportActive(active) : (before?.active ?? 1),
  }
  const sameCodes = before && row.sku === textOf(before.sku) && row.barcode === before.barcode
  if (!sameCodes) assertVariants(product, product.id, [row])

  if (!before) {
    const key = createVariantCloudSyncKey(product.id, row)
    addSize({ ...row, product_id: product.id, cloud_sync_key: key, sort_order: siblings.length }, stamp)
    return 'created'
  }
  const changed = (Object.keys(row) as (keyof typeof row)[]).filter(
    column => String(row[column] ?? '') !== String(before[column] ?? ''),
  )
  if (!changed.length) return 'unchanged'
  const values: Partial<VariantRow> = Object.fromEntries(changed.map(column => [column, row[column]]))
  if (changed.includes('image_path'))
    Object.assign(values, { cloud_image_hash: '', cloud_image_signature: '', cloud_image_url: '' })
  if (!textOf(before.cloud_sync_key)) values.cloud_sync_key = createVariantCloudSyncKey(product.id, row)
  updateSize(before, values, stamp)
  return 'updated'
}

/** Whether the row holds just what is stored. Without cells of their own, variants go by the product's. */
const repeats = (line: SheetLine, product: ProductRow, variant: VariantRow): boolean =>
  !variantFields.some(field => line.news(field, { product, variant })) &&
  (['cost', 'price', 'stock'] as const).every(
    field =>
      line.text(`variant_${field}`) || !line.text(field) || parseImportNumber(line.text(field)) === variant[field],
  )

/** The product's own variant with one of the codes. A code of anybody else is refused, with the owner's name. */
function withCode(
  product: ProductRow,
  siblings: readonly VariantRow[],
  { barcode, sku }: { barcode: string; sku: string },
): VariantRow | undefined {
  const mine = (code: string, field: 'barcode' | 'sku') =>
    siblings.find(variant => code && codeIdentity(variant[field]) === codeIdentity(code))
  const others = (code: string) => ownersOf(codeIdentity(code)).filter(({ product_id }) => product_id !== product.id)
  const known = mine(barcode, 'barcode')
  if (!known)
    for (const { kind, name } of others(barcode))
      throw new Error(
        kind === 'product'
          ? `O código de barras ${barcode} pertence ao produto ${name}.`
          : `O código de barras ${barcode} já pertence à variação “${name}” de outro produto.`,
      )
  const bySku = mine(sku, 'sku')
  const holder = bySku ? undefined : others(sku).find(({ kind }) => kind === 'variant')
  if (holder) throw new Error(`O SKU ${sku} pertence à variação ${holder.name} de outro produto.`)
  return known ?? bySku
}

function attributesOf(news: (field: ImportField) => string, before: VariantRow | undefined, label: string): string {
  const [text, size, color] = [news('variant_attributes'), news('variant_size'), news('variant_color')]
  if (!text && !size && !color) return before?.attributes_json ?? '{}'
  if (text) {
    try {
      JSON.parse(text)
    } catch {
      throw new Error(`Os atributos da variação “${label}” precisam estar em JSON válido.`)
    }
  }
  const attributes = storedRecord(text || before?.attributes_json || '{}')
  return JSON.stringify({ ...attributes, ...(size && { size }), ...(color && { color }) })
}
