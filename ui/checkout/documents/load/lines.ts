import { type Fields, idOf, listOf, numberOf, positive, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { productAsSold } from '../../../../common/pricing/fractions'
import { cents } from '../../../../common/pricing/rounding'
import { lineTotal } from '../../../../common/pricing/totals'
import { orderedPrice } from '../../../../common/selling/order-line'
import { itemQuantity, presentationOfQuoteItem, quotedPrice } from '../../../../common/selling/quote-line'
import type { CartLine } from '../../../../common/selling/sale'
import { atUnitPrice, variantFields } from '../../../pos/cart/price-line'
import { matchCatalogProduct, variantIdentity } from './identity'

/** A document sells what this till's catalog doesn't know. */
export class UnknownProducts extends Error {}

/** A price that was agreed elsewhere: neither the catalog nor the hour changes it. */
export const agreedAt = (price: number) => ({
  ...atUnitPrice(price),
  standard_unit_price: price,
  manual_price_override: true,
  priceOverride: true,
  pricing_snapshot533: null,
})

const unitOf = (item: Fields) => textOf(item.unit) || 'UN'

type FreeLine = Pick<CartLine, 'id' | 'name' | 'price' | 'quantity'> & Fields

/** A line that stands for no product of the catalog. */
export const freeLine = (line: FreeLine): CartLine => ({
  line_key: String(line.id),
  unit: 'UN',
  product_type: 'product',
  fiscal_item_type: 'goods',
  cost: 0,
  stock: 999999,
  synthetic: true,
  regular_price: line.price,
  ...line,
  ...agreedAt(line.price),
})

export function quoteItemToCartLine(
  item: Fields,
  position: number,
  quoteId: number,
  products: readonly Fields[],
): CartLine {
  const quantity = itemQuantity(item)
  const surcharged = Boolean(item.product_surcharge_applied)
  const price = quotedPrice(item)
  const itemId = textOf(item.id) || `item-${position}`
  const own = { quantity, notes: textOf(item.notes), quote_item_id: itemId, line_key: `quote:${quoteId}:${itemId}` }

  const productId = idOf(item.productId ?? item.product_id)
  const product = productId ? products.find(({ id }) => idOf(id) === productId) : undefined
  if (!product)
    return freeLine({
      ...own,
      id: `quote-custom-${quoteId}-${position}`,
      name: textOf(item.description) || textOf(item.name) || `Item ${position}`,
      sku: textOf(item.sku),
      barcode: textOf(item.barcode),
      unit: unitOf(item),
      price,
    })
  const percent = positive(item.product_surcharge_percent)
  return {
    ...catalogLine(product, presentationOfQuoteItem(product, item)),
    ...agreedAt(price),
    ...own,
    product_surcharge_applied: surcharged,
    product_surcharge_percent: percent,
    surcharge_base_unit_price: surcharged ? price / (1 + percent / 100) : price,
  }
}

/** A product as a line sells it: the variant, the box or the portion that was meant. */
function catalogLine(product: Fields, { variant, fields }: { variant?: Fields; fields: Fields }): CartLine {
  const sold = productAsSold(product, fields, variant)
  const line = { ...sold, ...fields } as unknown as CartLine
  if (!variant) return line
  const id = idOf(variant.id)
  return {
    ...line,
    ...variantFields(variant, sold, product),
    sku: textOf(variant.sku),
    barcode: textOf(variant.barcode),
    variant_id: id,
    selected_variant_id: id,
    variant_cloud_sync_key: textOf(variant.cloud_sync_key),
  }
}

export function technicalItemToCartLine(
  item: Fields,
  position: number,
  orderId: number,
  products: ReadonlyMap<number, Fields>,
): CartLine {
  const price = positive(item.unit_price)
  const itemId = idOf(item.id)
  const own = {
    quantity: itemQuantity(item),
    notes: textOf(item.notes),
    technical_order_item_id: itemId,
    line_key: `technical:${orderId}:${itemId || position}`,
  }
  const product = products.get(idOf(item.product_id))
  if (!product) {
    const part = textOf(item.item_type) === 'part'
    return freeLine({
      ...own,
      id: `technical-${orderId}-${itemId || position}`,
      name: textOf(item.description) || (part ? 'Peça / material' : 'Serviço técnico'),
      sku: part ? 'PECA-ASSISTENCIA' : 'SERVICO-ASSISTENCIA',
      product_type: part ? 'product' : 'service',
      fiscal_item_type: part ? 'goods' : 'service',
      cost: positive(item.unit_cost),
      unit: unitOf(item),
      price,
    })
  }
  const variantId = idOf(item.variant_id)
  // One that was switched off since is in the device all the same.
  const variant = listOf(product.variants).find(({ id }) => idOf(id) === variantId)
  if (variantId && !variant)
    throw new Error('A variação da OS não está disponível. Confira o cadastro antes de cobrar.')
  return { ...catalogLine(product, { variant, fields: {} }), ...agreedAt(price), ...own }
}

type SourceLines = {
  label: string
  products: readonly Fields[]
  /** An order that is paid as it was placed; a kitchen's ticket costs what the till asks. */
  agreed?: boolean
  tableId?: string
}

/** The lines of an order, a ticket or a table. Nothing is charged as long as one of its products is unknown here. */
export function sourceItemsToCartLines(items: readonly Fields[], source: SourceLines): CartLine[] {
  const missing: string[] = []
  const lines = items.flatMap((item, index) => {
    const product = matchCatalogProduct(item, source.products)
    const own = source.tableId
      ? tableFields(item, source.tableId)
      : { line_key: `source:${idOf(item.online_order_item_id) || idOf(item.id) || index + 1}` }
    const line = item.online_order_item_id ? orderedLine : sourceLine
    if (product) return { ...line(item, product, source), ...own } as CartLine
    if (source.tableId && idOf(item.id)) return { ...savedTableLine(item), ...own }
    missing.push(itemName(item) || `produto ${idOf(item.product_local_id ?? item.local_id) || '?'}`)
    return []
  })
  if (missing.length) {
    const named = missing.slice(0, 4).join(', ') + (missing.length > 4 ? '…' : '')
    throw new UnknownProducts(
      `${source.label}: sincronize ou recadastre no PDV os produtos: ${named}. Nenhum valor foi cobrado.`,
    )
  }
  if (!lines.length) throw new UnknownProducts(`${source.label}: nenhum item válido foi encontrado para cobrar.`)
  return lines
}

const itemName = (item: Fields) => textOf(item.name) || textOf(item.item_name) || textOf(item.description)

/** What one costs: by its own price, by the total of all, or by the catalog. */
function priceOf(item: Fields, quantity: number, otherwise = 0): number {
  const own = positive(item.unit_price ?? item.price ?? numberOf(item.unit_price_cents) / 100)
  const total = positive(item.total ?? numberOf(item.total_cents) / 100)
  return cents(own || total / quantity || otherwise)
}

/** What was ordered, in its size, at what it costs there. */
function orderedLine(item: Fields, product: Fields): Fields {
  const quantity = itemQuantity(item)
  const price = orderedPrice({ quantity, price: positive(item.price), total: positive(item.total) })
  return {
    ...{ variant_name: textOf(item.variant_name) },
    ...catalogLine(product, presentationOfQuoteItem(product, item)),
    ...agreedAt(price),
    ...{ quantity, notes: textOf(item.notes), online_order_item_id: idOf(item.online_order_item_id) },
  }
}

function sourceLine(item: Fields, product: Fields, { agreed }: SourceLines): Fields {
  const mode = textOf(item.fraction_mode).toLowerCase()
  const sold = mode ? productAsSold(product, item) : product
  const quantity = itemQuantity(item)
  const price = priceOf(item, quantity, numberOf(sold.price))
  const identity = variantIdentity(item)
  return {
    ...sold,
    ...identity,
    selected_variant: listOf(product.variants).find(({ id }) => idOf(id) === identity.variant_id) ?? null,
    ...(agreed ? agreedAt(price) : atUnitPrice(price)),
    unit: textOf(item.unit) || textOf(sold.unit) || 'UN',
    ...(mode && { fraction_mode: mode }),
    quantity,
    notes: textOf(item.notes) || textOf(item.observation),
    returnable_charge: numberOf(item.returnable_charge) ? 1 : 0,
    returnable_source_product_id: idOf(item.returnable_source_product_id) || undefined,
    returnable_source_table_item_id: idOf(item.returnable_source_table_item_id) || undefined,
  }
}

const tableFields = (item: Fields, tableId: string) => {
  const id = idOf(item.id)
  const own = id || `${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`
  return {
    table_item_id: id,
    table_owner_id: tableId,
    line_key: `table-row:${own}`,
    table_added_at: textOf(item.created_at) || new Date().toISOString(),
  }
}

/** Something on a table's bill whose product is gone: it is paid all the same. */
function savedTableLine(item: Fields): CartLine {
  const quantity = itemQuantity(item)
  return freeLine({
    id: idOf(item.product_local_id) || `table-saved-${idOf(item.id)}`,
    name: itemName(item) || 'Item salvo na comanda',
    sku: textOf(item.product_sku ?? item.sku),
    barcode: textOf(item.product_barcode ?? item.barcode),
    unit: unitOf(item),
    notes: textOf(item.notes),
    catalog_repair_pending: true,
    quantity,
    price: priceOf(item, quantity),
  })
}

export const linesTotal = (lines: readonly CartLine[]): number =>
  roundCurrency(lines.reduce((sum, line) => sum + lineTotal(line.price, line.quantity), 0))
