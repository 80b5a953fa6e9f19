/*
 * Brings a loosely named return request into one fixed shape, or throws where it has no items or
 * its identifier has an unfit length. readReturn settles the return's type before it reads the
 * lines, since a line that names no origin takes the request's, and failing that one that follows
 * from the type. Nothing here looks into the database, so an id may still belong to no product,
 * sale or customer.
 */
import { randomUUID } from 'node:crypto'
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import {
  type GoodsDestination,
  type InventoryOrigin,
  type ReturnReason,
  type ReturnRight,
  type ReturnType,
  returnReasons,
} from '../../../common/selling/returns'
import type { ReturnRequest } from './types'

export type AskedLine = {
  productId: number
  variantId: number | null
  /** 0 where nobody could read one. */
  quantity: number
  destination: GoodsDestination
  origin: InventoryOrigin
  returnableId: number | null
  /** Empty where the return's own holds. */
  reasonCode: string
  conditionCode: string
}

export type AskedReturn = {
  /** What the lines together ask of the person who records them. */
  right: ReturnRight
  localUuid: string
  syncUuid: string
  type: ReturnType
  customerId: number
  saleId: number
  reasonCode: ReturnReason
  notes: string
  withMoney: boolean
  lines: AskedLine[]
}

/** Reads a return as the page, or another part of the program with the columns' names, asks for it. */
export function readReturn(request: ReturnRequest): AskedReturn {
  // Widened so that the snake_case names, which ReturnRequest does not declare, can be read as
  // well.
  const asked: Fields = request
  const items = listOf(asked.items)
  if (!items.length) throw new Error('Adicione ao menos um produto à devolução.')
  const type = oneOf(['customer', 'returnable', 'internal'], asked.returnType ?? asked.return_type, 'customer')
  // With || an empty text gives way to the next name, which ?? would let stand.
  const notes = asked.notes || asked.reasonNotes || asked.reason_notes
  return {
    right: items.some(item => decidesOnLoss(item, asked)) ? 'returns_manage' : 'returns',
    localUuid: localUuidOf(asked),
    syncUuid: textOf(asked.syncUuid || asked.sync_uuid || randomUUID())
      .toLowerCase()
      .slice(0, 120),
    type,
    customerId: idOf(asked.customerId ?? asked.customer_id),
    saleId: idOf(asked.saleId ?? asked.sale_id),
    reasonCode: oneOf(returnReasons, asked.reasonCode ?? asked.reason_code, 'other'),
    notes: textOf(notes).slice(0, 1000),
    withMoney: asked.financialReturn === true,
    lines: items.map(item => readLine(item, asked.inventoryOrigin || (type === 'internal' ? 'internal' : 'customer'))),
  }
}

/**
 * Compares exactly and never throws: 'Loss' as a destination is not 'loss' and becomes 'restock'.
 */
const oneOf = <Known extends string>(known: readonly Known[], value: unknown, otherwise: Known): Known =>
  known.find(one => one === value) ?? otherwise

const originOf = (item: Fields) => item.inventoryOrigin || item.inventory_origin

/** Whatever does not simply go back on sale takes somebody who may decide on losses. */
const decidesOnLoss = (item: Fields, { inventoryOrigin }: Fields): boolean =>
  !['restock', 'financial_only'].includes(textOf(item.destination) || 'restock') ||
  (originOf(item) || inventoryOrigin) === 'internal'

/** What identifies the request, however often it arrives. */
export function localUuidOf(asked: Fields): string {
  // Without an identifier each call makes up a new one, so a caller that needs it twice must keep
  // the first answer.
  const uuid = textOf(asked.localUuid || asked.local_uuid || randomUUID()).toLowerCase()
  // Refused, not cut: two identifiers that differ only after the 120th character would become one
  // return.
  if (uuid.length < 8 || uuid.length > 120) throw new Error('Identificador local da devolução inválido.')
  return uuid
}

/**
 * An id of 0 becomes null. The line's own origin wins over the one handed in, and a third of a
 * unit is kept as 0.333333.
 */
const readLine = (item: Fields, origin: unknown): AskedLine => ({
  productId: idOf(item.productId ?? item.product_id),
  variantId: idOf(item.variantId ?? item.variant_id) || null,
  quantity: decimals(numberOf(item.quantity), 6),
  destination: oneOf(['restock', 'loss', 'quarantine'], item.destination, 'restock'),
  origin: (originOf(item) || origin) === 'internal' ? 'internal' : 'customer',
  returnableId: idOf(item.returnableId ?? item.returnable_id) || null,
  reasonCode: textOf(item.reasonCode ?? item.reason_code).slice(0, 120),
  conditionCode: textOf(item.conditionCode ?? item.condition_code).slice(0, 120),
})
