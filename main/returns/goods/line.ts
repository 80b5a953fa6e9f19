import { randomUUID } from 'node:crypto'
import { positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { GoodsDestination } from '../../../common/selling/returns'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import { type ProductRow, productById, type VariantRow } from '../../catalog/product-rows'
import { productReturnItems } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { goodsTarget } from '../../stock/goods-target'
import { containersOwed } from '../containers/events'
import { containersById, countContainersIn, isOwed } from '../containers/settle'
import type { CustomerReturnable } from '../records'
import type { AskedLine } from './request'
import { fallsShort, moveReturned, quantityText } from './stock'

export type ReturnLine = AskedLine & {
  /** Its containers are paid back as a line of the sale: they go where the goods go, broken ones to the losses. */
  ofDeposit?: boolean
}

/** The return that a line belongs to, as far as it is stored already. */
export type OpenReturn = { id: number; number: string; customerId: number | null; reasonCode: string; stamp: string }

export type TakenIn = { destination: GoodsDestination; quantity: number; lossAmount: number }

/** Stores one line of a return with all that follows for the stock and for what the customer owes of containers. */
export function takeIn(line: ReturnLine, of: OpenReturn): TakenIn {
  const { stamp } = of
  const owed = line.returnableId ? openContainers(line.returnableId, of.customerId) : null
  const product = owed ? containerOf(owed) : productById(line.productId)
  if (!isTakenIn(product, owed !== null)) throw new Error('Selecione um produto ativo que possua estoque.')

  const quantity = quantityOf(line, product, owed)
  const destination = owed && !line.ofDeposit ? 'restock' : line.destination
  const origin = owed ? 'customer' : line.origin
  const variant = variantOf(line, product)
  const by = stockChange(origin, destination) * quantity
  // What is set apart moves later.
  if (!owed && (by || destination === 'quarantine')) goodsTarget(product.id, variant?.id)
  if (by < 0) assertThere(product, variant, { quantity, destination })

  const reason = `Devolução ${of.number} • ${destination}`
  const userId = state.currentOperator?.id
  const moved =
    by &&
    moveReturned({ returnId: of.id, productId: product.id, variantId: variant?.id ?? null, by, reason, userId, stamp })
  const { before, after } = moved || { before: product.stock, after: product.stock }
  // A size without a cost of its own has the product's.
  const unitCost = positive(variant?.cost) || positive(product.cost)
  const lossAmount = destination === 'loss' ? roundCurrency(quantity * unitCost) : 0
  insertRow(state.db, productReturnItems, {
    return_id: of.id,
    item_sync_uuid: randomUUID(),
    returnable_id: owed?.id ?? null,
    product_id: product.id,
    product_catalog_key: sharedCatalogKeyForProduct(product),
    product_name: product.name,
    variant_id: variant?.id ?? null,
    variant_name: variant?.name ?? '',
    quantity,
    unit: product.unit || 'UN',
    reason_code: line.reasonCode || of.reasonCode,
    condition_code: line.conditionCode,
    destination,
    inventory_origin: origin,
    stock_delta: by,
    stock_before: before,
    stock_after: after,
    unit_cost: unitCost,
    loss_amount: lossAmount,
    quarantine_status: destination === 'quarantine' ? 'pending' : '',
    created_at: stamp,
    updated_at: stamp,
  })
  if (owed) countContainersIn(owed, quantity, of.id, stamp)
  return { destination, quantity, lossAmount }
}

/** Whether goods can come back: of what is on sale and has a stock. Containers that somebody owes do so in any case. */
export const isTakenIn = (product: ProductRow | undefined, isOwed: boolean): product is ProductRow =>
  !!product && !textOf(product.deleted_at) && (isOwed || product.active === 1) && product.product_type !== 'service'

/**
 * What a line does to the stock. From a customer only what goes on sale comes in; of the shop's own goods only what is
 * lost or set apart goes out.
 */
function stockChange(origin: AskedLine['origin'], destination: GoodsDestination): -1 | 0 | 1 {
  if (origin === 'customer') return destination === 'restock' ? 1 : 0
  return destination === 'restock' ? 0 : -1
}

function openContainers(id: number, customerId: number | null): CustomerReturnable {
  const owed = containersById(id)
  if (!owed || !isOwed(owed))
    throw new Error('Esta pendência já foi concluída ou cancelada. Atualize a lista e tente novamente.')
  if (customerId && owed.customer_id !== customerId) throw new Error('A pendência escolhida pertence a outro cliente.')
  return owed
}

const containerOf = (owed: CustomerReturnable): ProductRow | undefined => productById(owed.return_product_id)

function quantityOf({ quantity }: AskedLine, product: ProductRow, owed: CustomerReturnable | null): number {
  if (!(quantity > 0)) throw new Error(`Informe a quantidade devolvida de ${product.name}.`)
  if (!owed) return soundAmount(quantity)
  const open = containersOwed(owed)
  if (quantity > decimals(open + 0.000001, 6))
    throw new Error(
      `A quantidade de ${owed.return_product_name} supera a pendência. Restam ${quantityText(open)} ${owed.unit || 'UN'}.`,
    )
  return quantity
}

function variantOf({ variantId }: AskedLine, product: ProductRow): VariantRow | null {
  if (!variantId) return null
  const variant = sizeOnSale(product.id, variantId)
  if (!variant) throw new Error(`A variação escolhida de ${product.name} não está ativa.`)
  return variant
}

export const sizeOnSale = (productId: number, variantId: number): VariantRow | undefined =>
  statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE id = ? AND product_id = ? AND active = 1').get(
    variantId,
    productId,
  )

/** The shop's own goods cannot be lost or set apart where there are none. */
function assertThere(
  product: ProductRow,
  variant: VariantRow | null,
  { quantity, destination }: { quantity: number; destination: GoodsDestination },
): void {
  if (fallsShort(product.stock, quantity))
    throw new Error(
      `Estoque insuficiente para registrar a ${destination === 'loss' ? 'perda' : 'quarentena'} de ${product.name}. Disponível: ${quantityText(product.stock)}.`,
    )
  if (variant && fallsShort(variant.stock, quantity))
    throw new Error(`Estoque insuficiente na variação ${variant.name}.`)
}
