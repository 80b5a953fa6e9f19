import { randomUUID } from 'node:crypto'
import { moveStock } from '../../catalog/price-and-stock/stock'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { moveGoods, noteMovement } from '../../stock/movement'
import { goodsTravelAsMovements } from '../stock-transport'

export type ReturnedMove = {
  returnId: number
  productId: number
  variantId: number | null
  by: number
  reason: string
  userId: number | null | undefined
  stamp: string
}

/**
 * Moves the stock for a return and answers with the product's balances; nothing for a product that is gone. The other
 * computers hear of it from the return itself, so its movement names no size. Only pieces of an exchange, and goods of a
 * return that itself stays here, travel as movements of their own.
 */
export function moveReturned(move: ReturnedMove): { before: number; after: number } | undefined {
  const { returnId, productId, variantId, by, reason, userId, stamp } = move
  if (reason.includes('TROCA-')) {
    const moved = moveGoods(productId, by, { variantId, reason, userId, stamp })
    return moved && { before: moved.product.before, after: moved.product.stock }
  }
  const moved = moveStock(productId, by, { variantId, stamp })
  if (!moved) return undefined
  const travels = goodsTravelAsMovements(syncUuidOf(returnId))
  noteMovement({
    product_id: productId,
    variant_id: travels ? moved.variantId : null,
    // By this it is told from movements that the return tells itself.
    sync_key: travels ? `return-goods:${randomUUID()}` : '',
    quantity: by,
    previous_stock: moved.before,
    new_stock: moved.stock,
    reason,
    user_id: userId ?? null,
    created_at: stamp,
  })
  return { before: moved.before, after: moved.stock }
}

const syncUuidOf = (returnId: number): string =>
  statement<{ sync_uuid: string }>(state.db, 'SELECT sync_uuid FROM product_returns WHERE id = ?').get(returnId)
    ?.sync_uuid ?? ''

export const quantityText = (quantity: number): string => quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })

/** Whether a balance lacks what is to be taken from it. */
export const fallsShort = (stock: number, taken: number): boolean => stock - taken < -0.000001
