import { type Fields, idOf, textOf } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import { productsByIds, variantsOf } from '../../../../main/catalog/product-rows'
import { reconcileReturnableSaleItems } from '../../../../main/returns/containers/charge-lines'
import { containersFor } from '../../../../main/returns/containers/product'
import { priceLines } from '../../../../main/sale/pricing/price-lines'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { agreedItems, agreedLines } from '../money/agreed-lines'
import type { DeliveryOrderDetail } from '../records'
import type { CheckoutSnapshot } from './snapshot'

/**
 * The lines of an order as somebody changed them. What it held before keeps its price, and its container goes along; what
 * is new costs what the catalog asks today.
 */
export function editedLines(order: DeliveryOrderDetail, asked: readonly Fields[]): SaleLine[] {
  const agreed = agreedItems(order)
  const { returnableDepositMode } = storedRecord<CheckoutSnapshot>(order.checkout_json)
  const left = new Set(agreed.keys())
  return asked.flatMap(item => {
    const at = [...left].find(index => isSame(item, order, index, agreed))
    if (at === undefined) return newLines(item, returnableDepositMode !== 'unpaid')
    left.delete(at)
    return knownLines(agreed, at, item.quantity)
  })
}

/** By its own id, which the form has; else by what it sells, which two lines of an order may share. */
function isSame(item: Fields, order: DeliveryOrderDetail, index: number, agreed: readonly Fields[]): boolean {
  if (isReturnableSaleCharge(agreed[index]!)) return false
  if (idOf(item.id)) return order.items[index]?.id === idOf(item.id)
  const { id, variant_id } = agreed[index]!
  return idOf(id) === idOf(item.productId) && idOf(variant_id) === idOf(item.variantId)
}

function knownLines(agreed: readonly Fields[], at: number, quantity: unknown): SaleLine[] {
  const item = agreed[at]!
  const key = textOf(item.line_key)
  const charge = agreed.find(
    line => isReturnableSaleCharge(line) && key !== '' && textOf(line.returnable_source_line_key) === key,
  )
  const line = { ...item, quantity }
  if (!charge) return agreedLines([line])
  const perPiece = Number(charge.quantity) / Number(item.quantity)
  return agreedLines([line, { ...charge, quantity: containersFor(quantity, perPiece) }])
}

function newLines({ productId, variantId, quantity }: Fields, withContainers: boolean): SaleLine[] {
  const id = idOf(productId)
  const product = productsByIds([id]).get(id)
  if (product?.active !== 1 || product.deleted_at || product.product_type === 'service')
    throw new Error('Selecione uma mercadoria ativa do catálogo.')
  const size = variantsOf(id).find(variant => variant.active === 1 && variant.id === idOf(variantId))
  if (idOf(variantId) && !size) throw new Error('Apresentação do produto indisponível.')
  const hints = reconcileReturnableSaleItems([{ id, quantity, variant_id: size?.id ?? null }], {
    includeCharges: withContainers,
  })
  return priceLines({ onCredit: false, hints })
}
