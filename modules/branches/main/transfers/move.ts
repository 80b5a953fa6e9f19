import { type Fields, idOf, textOf } from '../../../../common/fields'
import { branchEvents } from '../../../../main/database/schema/branches'
import { insertRow } from '../../../../main/database/write-row'
import { audit } from '../../../../main/frame/audit'
import { state } from '../../../../main/frame/state'
import { moveGoods } from '../../../../main/stock/movement'
import { currentActor } from '../actor'
import type { Company } from '../hub/books'
import { balanceOf, plain } from '../records/products'
import type { StockEvent } from './standing'

type Way = 'out' | 'in'
const ways = { out: 'saída', in: 'entrada' }

export type Move = {
  transfer: string
  way: Way
  quantity: number
  stamp: string
  /** Two products of the other company may be one here: the cloud takes a movement that it knows for the same. */
  turn?: number
}
export type MovedStock = { before: number; after: number; parentBefore: number; parentAfter: number }

/**
 * Moves one line's goods, once on every computer: the movement is known by its key. Goods that are missing or promised to
 * somebody don't leave, and a stock below zero has to be counted before anything is added to it.
 */
export function moveLine(
  company: Company,
  product: Fields,
  variant: Fields | undefined,
  { transfer, way, quantity, stamp, turn = 1 }: Move,
): MovedStock {
  const [productId, variantId] = [idOf(product.id), idOf(variant?.id)]
  const by = way === 'out' ? -quantity : quantity
  const whole = balanceOf(company, product)
  const line = variant ? balanceOf(company, product, variant) : whole
  const [after, parentAfter] = [plain(line.stock + by), plain(whole.stock + by)]
  const short = way === 'out' && (line.available < quantity || plain(whole.stock - whole.reserved) < quantity)
  if (after < 0 || parentAfter < 0 || short)
    throw new Error(
      `Estoque insuficiente ou reservado para ${textOf(product.name)}${variant ? ` / ${textOf(variant.name)}` : ''}.`,
    )
  moveGoods(productId, by, {
    reason: `Transferência entre lojas ${transfer} • ${ways[way]}`,
    syncKey: `branch:${transfer}:${way}:${productId}${variantId ? `:v${variantId}` : ''}${turn > 1 ? `:${turn}` : ''}`,
    stamp,
    variantId: variantId || null,
  })
  return { before: line.stock, after, parentBefore: whole.stock, parentAfter }
}

/** The truth of a transfer: written with the stock, in the same transaction. */
export function writeEvent<Line>(id: string, lines: Line[], stamp: string): void {
  const event: StockEvent<Line> = { at: stamp, by: currentActor(), lines }
  insertRow(state.db, branchEvents, { id, data_json: JSON.stringify(event), created_at: stamp })
}

export const noteTransfer = (action: 'dispatch' | 'receive', details: Fields): void =>
  audit(state.currentOperator?.id, `branches.${action}`, details)
