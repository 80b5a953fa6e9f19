/*
 * Receives bought goods from the purchase list into stock, either one item or all that is pending
 * of several. Both entry points pass through receiveItem, which hands registerStockEntry a single
 * entry and receiveLine as the callback that checks the balance, books the lot and updates the
 * list row. The batch runs inside one database transaction, so an error in any item undoes the
 * others. Only once the stock work is finished does afterArrival clear cached pages, schedule the
 * sync and read the list anew.
 */
import { textOf } from '../../../common/fields'
import { productById } from '../../catalog/product-rows'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { scheduleOperationalSync } from '../../changes/schedule'
import { purchaseListItems } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { clearProductPages } from '../../sale/pos/page-cache'
import { registerStockEntry } from '../entry/register'
import type { StockEntryLine, StockEntryReceipt } from '../entry/types'
import { lotReceive } from '../lots/receive'
import type { PurchaseListItem } from './automatic'
import { gone, itemIds } from './edit'
import { assertWhole, costOf, exact, purchaseGoods, quantityOf } from './goods'
import { pendingOf, purchaseListData } from './list'
import type { PurchaseListData, PurchaseListLot, PurchaseListReceipt } from './types'

type Typed = number | string

export type PurchaseArrival = {
  listId: number
  quantity?: Typed
  variantId?: number | null
  unitCost?: Typed
  supplierId?: Typed | null
  lotCode?: string
  purchaseDate?: string
  expirationDate?: string
  note?: string
  /** The same arrival, sent again, is received once. */
  requestId?: string
}

/** Puts what was bought into the stock. What is still to come stays on the list. */
export function receivePurchase(arrival: PurchaseArrival): PurchaseListReceipt {
  const item = itemById(arrival.listId)
  if (!item) throw new Error('Item da lista não encontrado.')
  const receipt = receiveItem(item, arrival)
  // A repeated request passes no lots on, so no change event goes out for it, though the list is
  // still read afresh for the answer.
  return { ...receipt, batch: receipt.results[0]!, ...afterArrival(receipt.deduplicated ? [] : receipt.results) }
}

export type PurchaseArrivals = {
  listIds: readonly number[]
  /** Of each of them; without it each has its own. */
  unitCost?: Typed | null
  purchaseDate?: string
  expirationDate?: string
  lotPrefix?: string
  requestId?: string
}

type ReceivedPurchases = {
  ok: true
  count: number
  results: PurchaseListLot[]
  data: PurchaseListData | null
  refreshPending: boolean
}

/** Receives all that is pending of several items, or nothing at all. Who was received meanwhile is left out. */
export function receivePurchases({ listIds, ...arrival }: PurchaseArrivals): ReceivedPurchases {
  const ids = itemIds(listIds)
  if (!ids.length) throw new Error('Selecione itens.')
  const { unitCost, purchaseDate, expirationDate } = arrival
  // The transaction is immediate, so it takes the write lock before the items are read and no
  // other connection can change them between this check and the writes.
  const results = state.db
    .transaction(() => {
      const items = ids.map(itemById)
      if (items.includes(undefined)) throw new Error('Item não encontrado. Atualize a lista.')
      // An item that is closed or has nothing pending is skipped, while an unknown id has already
      // stopped the whole batch. Each item gets its own lot code and request id: item 12 without a
      // prefix becomes LOTE-12, and request abc becomes abc:12, so items of one batch are not
      // taken for repeats of each other. An empty cost turns into undefined to let the item's own
      // cost step in; a 0 is passed on.
      return (items as PurchaseListItem[])
        .filter(item => isListed(item) && pendingOf(item) > 0)
        .flatMap(
          item =>
            receiveItem(item, {
              unitCost: unitCost === null || unitCost === '' ? undefined : unitCost,
              purchaseDate,
              expirationDate,
              lotCode: `${textOf(arrival.lotPrefix) || 'LOTE'}-${item.id}`,
              requestId: arrival.requestId && `${arrival.requestId}:${item.id}`,
            }).results,
        )
    })
    .immediate()
  return { ok: true, count: results.length, results, ...afterArrival(results) }
}

const itemById = (id: number): PurchaseListItem | undefined =>
  statement<PurchaseListItem>(state.db, 'SELECT * FROM purchase_list_items WHERE id = ?').get(Number(id))

const isListed = ({ status }: PurchaseListItem) => status === 'open' || status === 'ordered'

function receiveItem(
  item: PurchaseListItem,
  arrival: Omit<PurchaseArrival, 'listId'>,
): StockEntryReceipt<PurchaseListLot> {
  // The item's own size wins over the one in the arrival, and 0 stands for none. Quantity and cost
  // fall back only when missing, so a 0 reaches quantityOf and costOf, whereas an empty or zero
  // supplier gives way to the item's.
  return registerStockEntry({
    requestId: arrival.requestId,
    context: `purchase-list:${item.id}`,
    entries: [
      {
        productId: item.product_id,
        variantId: item.variant_id || arrival.variantId || 0,
        quantity: quantityOf(arrival.quantity ?? pendingOf(item)),
        unitCost: costOf(arrival.unitCost ?? item.unit_cost),
        supplierId: arrival.supplierId || item.supplier_id,
        lotCode: arrival.lotCode,
        purchaseDate: arrival.purchaseDate,
        expirationDate: arrival.expirationDate,
        notes: arrival.note,
      },
    ],
    receive: line => receiveLine(item.id, line),
  })
}

function receiveLine(itemId: number, line: StockEntryLine): PurchaseListLot {
  const { productId, variantId, quantity, unitCost } = line
  const goods = purchaseGoods(productId, variantId)
  assertWhole(quantity, goods)
  // The row is read again here, so status and balance are judged on what is stored now and not on
  // what the caller loaded.
  const item = itemById(itemId)!
  if (!isListed(item)) throw new Error(gone)
  // With 10 requested and 7 received, 3 may still come and 3.1 is refused. The small tolerance
  // keeps floating-point residue from rejecting an exact remainder.
  if (quantity > exact(item.requested_quantity - item.received_quantity) + 0.000001)
    throw new Error('A quantidade supera o saldo pendente. Ajuste a quantidade planejada antes de receber mais.')

  const lot = lotReceive({ ...line, source: 'purchase_list' })
  // Receiving 2 on top of 7 of 10 gives 9 and leaves the item open, even if it was ordered before;
  // receiving 3 reaches 10 and closes it as received.
  const received_quantity = exact(item.received_quantity + quantity)
  updateRow(state.db, purchaseListItems, item.id, {
    received_quantity,
    status: received_quantity + 0.000001 >= item.requested_quantity ? 'received' : 'open',
    // Nobody named a cost: what is still to come costs what was planned.
    unit_cost: unitCost || item.unit_cost,
    ...(item.source === 'automatic' && { source: 'automatic_custom' }),
    updated_at: now(),
  })
  // Where the lot reports no stock figures, the earlier one comes from goods, loaded before
  // lotReceive, and the new one from a fresh read. Loading goods later would spoil the first.
  return {
    ...lot,
    previousStock: lot.previousStock ?? goods.product.stock,
    newStock: lot.newStock ?? productById(productId)!.stock,
    unit: goods.unit,
    variantId: variantId ?? null,
  }
}

/** The goods are in stock by now: whatever fails here is told, and nobody receives them again for it. */
function afterArrival(lots: readonly PurchaseListLot[]): Pick<PurchaseListReceipt, 'data' | 'refreshPending'> {
  clearProductPages()
  // Several sizes of one product give several lots, but the product is announced once.
  const productIds = [...new Set(lots.map(({ product_id }) => product_id))]
  const data = quietly('Entrada registrada; atualização visual pendente', () => {
    scheduleOperationalSync('da lista de compras')
    if (lots.length) emitSyncedDataUpdated({ source: 'purchase-list-stock', scopes: ['products', 'stock'], productIds })
    return purchaseListData()
  })
  // Without list data the receipt still succeeds, with null data and refreshPending set.
  return { data: data ?? null, refreshPending: !data }
}
