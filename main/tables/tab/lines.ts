import { type Fields, idOf, isSet, listOf, textOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { cents, decimals } from '../../../common/pricing/rounding'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import { type TableVariant, tableVariantIdentity521 } from '../../../common/selling/table-variant'
import { type ProductRow, productsByIds, type VariantRow, variantsByProduct } from '../../catalog/product-rows'
import { reconcileReturnableSaleItems } from '../../returns/containers/charge-lines'
import { quantityOf } from '../../sale/phone/lines'
import { resolveCheckoutVariantReference } from '../../sale/pricing/identity'
import type { TableItem } from '../types'

/** A line of a tab as the till wants it stored. */
export type TableSaveLine = TableVariant & {
  /** The stored row that it continues. */
  tableItemId: number | null
  lineKey: string
  productId: number | null
  productCloudSyncKey: string
  productBarcode: string
  productSku: string
  name: string
  unit: string
  fractionMode: string
  fractionPresetId: string
  quantity: number
  price: number
  notes: string
  addedAt: string
  addedAtProvided: boolean
  returnableCharge: 0 | 1
  returnableSourceLineKey: string
  returnableSourceProductId: number | null
  returnableSourceTableItemId: number | null
}

/** The line with what it was made from. */
export type ReadLine = { line: TableSaveLine; given: Fields; product: ProductRow | null; variant: VariantRow | null }

/** More of them nobody could read on a screen, or cook. */
const mostLines = 500

/** The first of several names that says anything: a cart, a stored row and a phone have their own. */
const said = (line: Fields, ...names: string[]): unknown =>
  names.map(name => line[name]).find(value => value !== 0 && textOf(value) !== '')

const productIdOf = (line: Fields) => idOf(said(line, 'productId', 'product_id', 'id'))

/** The lines in the order of the cart, each with the container that is charged for it. `stored` is the tab so far. */
export function readLines(items: unknown, stamp: string, stored: readonly TableItem[]): ReadLine[] {
  const asked = listOf(items)
  if (asked.length > mostLines) throw new Error(`Uma comanda guarda até ${mostLines} itens. Divida este pedido.`)
  const lines = reconcileReturnableSaleItems(asked.map(underOneName))
  const products = productsByIds(lines.map(productIdOf))
  const variants = variantsByProduct(products.keys())
  const served = new Set(stored.map(row => row.variant_id))
  return lines.map(given => {
    const id = productIdOf(given)
    const product = products.get(id) ?? null
    if (id && !product)
      throw new Error('O produto desta comanda não está mais cadastrado. Sincronize o catálogo antes de salvar.')
    const sizes = variants.get(id)?.filter(({ id, active }) => active === 1 || served.has(id)) ?? []
    const variant = product && !isReturnableSaleCharge(given) ? chosenVariant(given, product, sizes) : null
    return { given, product, variant, line: lineOf(given, product, variant, stamp) }
  })
}

/** Whoever looks for containers reads these two. */
function underOneName(line: Fields): Fields {
  const key = textOf(said(line, 'lineKey', 'line_key')) || undefined
  return { ...line, id: productIdOf(line), lineKey: key, line_key: key }
}

/** Of the sizes that are for sale or stand on this table. One that was switched off since it was served is kept. */
function chosenVariant(line: Fields, product: ProductRow, sizes: readonly VariantRow[]): VariantRow | null {
  const named = { name: product.name, ...tableVariantIdentity521(line) }
  const switchedOff = sizes.find(({ id, active }) => id === named.variant_id && active !== 1)
  if (switchedOff) return switchedOff
  const allowBase = isSet(product.fraction_sale_enabled)
  const active = sizes.filter(size => size.active === 1)
  const { row, simple, matchedBy } = resolveCheckoutVariantReference(product.id, named, { allowBase }, active)
  if (!row && !simple && matchedBy !== 'baseProduct')
    throw new Error(`Escolha a apresentação de ${product.name} antes de salvar a comanda.`)
  return row
}

const variantFields = (variant: VariantRow): TableVariant => ({
  variant_id: variant.id,
  variant_cloud_sync_key: textOf(variant.cloud_sync_key),
  variant_name: textOf(variant.name),
  variant_sku: textOf(variant.sku),
  variant_barcode: textOf(variant.barcode),
})

function lineOf(given: Fields, product: ProductRow | null, variant: VariantRow | null, stamp: string): TableSaveLine {
  const charge = isReturnableSaleCharge(given)
  // A line of the cart carries its whole product, which has a date of its own.
  const dated = given.created_at === product?.created_at ? '' : given.created_at
  const time = textOf(said(given, 'addedAt', 'table_added_at') ?? dated)
  return {
    ...(variant ? variantFields(variant) : tableVariantIdentity521(given)),
    tableItemId: idOf(said(given, 'tableItemId', 'table_item_id')) || null,
    lineKey: textOf(said(given, 'lineKey', 'line_key')),
    productId: product?.id ?? null,
    productCloudSyncKey:
      textOf(product?.cloud_sync_key) ||
      textOf(said(given, 'product_cloud_sync_key', 'cloud_sync_key', 'catalogKey', 'catalog_key')),
    productBarcode: textOf(product?.barcode) || textOf(said(given, 'product_barcode', 'barcode')),
    productSku: textOf(product?.sku) || textOf(said(given, 'product_sku', 'sku')),
    name: textOf(said(given, 'name', 'item_name')) || product?.name || 'Item',
    unit: textOf(given.unit) || 'UN',
    fractionMode: textOf(said(given, 'fraction_mode', 'fractionMode')),
    fractionPresetId: textOf(given.fraction_preset_id),
    quantity: soundAmount(decimals(quantityOf(given), charge ? 6 : 3)),
    price: soundAmount(cents(said(given, 'price', 'unit_price'))),
    notes: textOf(given.notes),
    addedAt: Number.isNaN(Date.parse(time.replace(' ', 'T'))) ? stamp : time,
    addedAtProvided: time !== '',
    returnableCharge: charge ? 1 : 0,
    returnableSourceLineKey: textOf(said(given, 'returnable_source_line_key', 'returnableSourceLineKey')),
    returnableSourceProductId: idOf(said(given, 'returnable_source_product_id', 'returnableSourceProductId')) || null,
    returnableSourceTableItemId:
      idOf(said(given, 'returnableSourceTableItemId', 'returnable_source_table_item_id')) || null,
  }
}

/** What the till says one costs; undefined where it leaves that to the catalog. */
export const claimedPrice = (given: Fields): unknown =>
  said(given, 'price', 'unit_price') ?? given.price ?? given.unit_price
