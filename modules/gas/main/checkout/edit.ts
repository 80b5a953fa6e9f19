import { type Fields, idOf, textOf } from '../../../../common/fields'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import { productsByIds, variantsOf } from '../../../../main/catalog/product-rows'
import { reconcileReturnableSaleItems } from '../../../../main/returns/containers/charge-lines'
import { containersFor } from '../../../../main/returns/containers/product'
import { priceLines } from '../../../../main/sale/pricing/price-lines'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { agreedItems, agreedLines } from '../money/agreed-lines'
import type { DeliveryOrderDetail } from '../records'

/**
 * The lines of an order as somebody changed them. What it held before keeps its price, and its container goes along; what
 * is new costs what the catalog asks today. `withContainer` says whether the customer pays for that, too: of what is new
 * only who was asked does.
 */
export function editedLines(order: DeliveryOrderDetail, asked: readonly Fields[]): SaleLine[] {
  const agreed = agreedItems(order)
  const left = new Set(agreed.keys())
  return asked.flatMap(item => {
    const at = [...left].find(index => isSame(item, order, index, agreed))
    if (at === undefined) return newLines(item)
    left.delete(at)
    const charge = containerOf(agreed, at)
    // Taken out of the order and put into it again, with the container that it came without.
    return item.withContainer === true && !charge ? newLines(item) : knownLines(agreed[at]!, charge, item)
  })
}

/** By its own id, which the form has; else by what it sells, which two lines of an order may share. */
function isSame(item: Fields, order: DeliveryOrderDetail, index: number, agreed: readonly Fields[]): boolean {
  if (isReturnableSaleCharge(agreed[index]!)) return false
  if (idOf(item.id)) return order.items[index]?.id === idOf(item.id)
  const { id, variant_id } = agreed[index]!
  return idOf(id) === idOf(item.productId) && idOf(variant_id) === idOf(item.variantId)
}

function containerOf(agreed: readonly Fields[], at: number): Fields | undefined {
  const key = textOf(agreed[at]!.line_key)
  return agreed.find(
    line => isReturnableSaleCharge(line) && key !== '' && textOf(line.returnable_source_line_key) === key,
  )
}

function knownLines(item: Fields, charge: Fields | undefined, { quantity, withContainer }: Fields): SaleLine[] {
  const line = { ...item, quantity }
  if (!charge || withContainer === false) return agreedLines([line])
  const perPiece = Number(charge.quantity) / Number(item.quantity)
  return agreedLines([line, { ...charge, quantity: containersFor(quantity, perPiece) }])
}

function newLines({ productId, variantId, quantity, withContainer }: Fields): SaleLine[] {
  const id = idOf(productId)
  const product = productsByIds([id]).get(id)
  if (product?.active !== 1 || product.deleted_at || product.product_type === 'service')
    throw new Error('Selecione uma mercadoria ativa do catálogo.')
  const size = variantsOf(id).find(variant => variant.active === 1 && variant.id === idOf(variantId))
  if (idOf(variantId) && !size) throw new Error('Apresentação do produto indisponível.')
  const hints = reconcileReturnableSaleItems([{ id, quantity, variant_id: size?.id ?? null }], {
    includeCharges: withContainer === true,
  })
  return priceLines({ onCredit: false, hints })
}
