import { type Fields, idOf, positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { fractionalSaleInfo, productAsSold } from '../../../common/pricing/fractions'
import { lineTotal } from '../../../common/pricing/totals'
import { dishName } from '../../../common/selling/kitchen'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import { resolveRemoteProductReference } from '../../catalog/keys/references'
import { type ProductRow, productById, type VariantRow } from '../../catalog/product-rows'
import { restaurantTableItems } from '../../database/schema/service'
import { insertRow } from '../../database/write-row'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { reconcileReturnableSaleItems } from '../../returns/containers/charge-lines'
import { quantityOf, soldVariant } from '../../sale/phone/lines'
import { priceAsSold } from '../../sale/pricing/catalog-pricing'
import { saveTableVariant521 } from '../item-variant'
import { kitchenColumns, kitchenSlots } from '../tab/kitchen-book'

/** The goods that a waiter's phone names, by this computer's own records, each with the container that is charged for it. */
export function orderedLines(items: readonly Fields[]): Fields[] {
  const lines = reconcileReturnableSaleItems(items.map(ownLine))
  if (!lines.length) throw new Error('Adicione pelo menos um produto ao pedido.')
  return lines
}

function ownLine(item: Fields): Fields {
  if (isReturnableSaleCharge(item)) return item
  const product = resolveRemoteProductReference(item)
  if (product?.active !== 1) throw new Error(`Produto ${product?.id ?? ''} não encontrado ou desativado.`)
  const variant = soldVariant(item, product)
  if (variant === undefined) throw new Error(`Escolha a apresentação correta de ${product.name}.`)
  const { id } = product
  return { ...item, id, productId: id, product_id: id, variant_id: variant?.id ?? null, selected_variant: variant }
}

type Order = {
  id: string
  waiter: string
  tableId: number
  stamp: string
  /** Its ticket is printed here. Otherwise the kitchen hears of it from the phone. */
  printsHere: boolean
}
export type TicketLine = {
  name: string
  quantity: number
  unit: string
  fractionMode: string
  total: number
  notes: string
}

/** Puts the lines on the table. Containers that are charged for belong to their goods and stand on no ticket. */
export function storeLines(lines: readonly Fields[], order: Order): { ticket: TicketLine[]; total: number } {
  const stored = new Map<string, number>()
  const ticket: TicketLine[] = []
  const printers = kitchenSlots()
  let sum = 0
  for (const line of lines) {
    const product = productById(idOf(line.id))!
    const charge = isReturnableSaleCharge(line)
    const variant = (charge ? null : (line.selected_variant ?? null)) as VariantRow | null
    const quantity = soundAmount(quantityOf(line))
    const fraction = fractionalSaleInfo(product, line, variant)
    const unit = fraction.enabled ? fraction.saleUnit : ''
    const fractionMode = fraction.enabled ? fraction.mode : ''
    const price = charge ? positive(line.price) : priceOf(line, product, variant, quantity)
    const total = soundAmount(roundCurrency(lineTotal(price, quantity)))
    const notes = textOf(line.notes) || textOf(line.observation)
    const itemId = insertRow(state.db, restaurantTableItems, {
      table_id: order.tableId,
      product_id: product.id,
      item_name: product.name,
      product_cloud_sync_key: textOf(product.cloud_sync_key),
      product_barcode: textOf(product.barcode),
      product_sku: textOf(product.sku),
      quantity,
      unit: unit || textOf(line.unit) || textOf(product.unit) || 'UN',
      fraction_mode: fractionMode,
      unit_price: price,
      total,
      notes,
      created_at: order.stamp,
      updated_at: order.stamp,
      sent_to_kitchen_at: order.stamp,
      remote_order_id: order.id,
      waiter_name: order.waiter,
      fraction_preset_id: textOf(line.fraction_preset_id),
      ...kitchenColumns(quantity, null, order.printsHere && !charge ? printers : []),
      returnable_charge: charge ? 1 : 0,
      returnable_source_product_id: idOf(line.returnable_source_product_id) || null,
      returnable_source_table_item_id: stored.get(textOf(line.returnable_source_line_key)) ?? null,
    })
    saveTableVariant521(itemId, { selected_variant: variant })
    stored.set(textOf(line.line_key ?? line.lineKey), itemId)
    sum += total
    if (!charge)
      ticket.push({
        name: dishName(product.name, { ...line, variant_name: variant?.name }, product),
        ...{ quantity, unit: unit || textOf(product.unit) || 'UN' },
        ...{ fractionMode, total, notes },
      })
  }
  return { ticket, total: roundCurrency(sum) }
}

/** What the phone showed; where it says nothing, what the catalog asks. */
function priceOf(line: Fields, product: ProductRow, variant: VariantRow | null, quantity: number): number {
  const shown = line.unitPrice ?? line.price
  if (shown !== undefined && shown !== null) return positive(shown)
  const sold = productAsSold<Fields>(product, line, variant)
  return priceAsSold(product, sold, variant, quantity, businessDate()).expected
}
