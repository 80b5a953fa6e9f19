/*
 * Lists, receives, corrects and deletes the lots of a product. Receiving goes through
 * registerStockEntry as an entry of one line, with lotReceive doing the work inside its
 * transaction, so a repeated request id adds nothing. Correcting changes the description of a lot
 * and never its quantities. Deleting is left for lots that are empty and that no sale refers to.
 */
import { parseDateOnly } from '../../../common/dates'
import { idOf, positive } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { productBatches } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { clearProductPages } from '../../sale/pos/page-cache'
import { lotDay, shortText } from '../entry/lines'
import { registerStockEntry } from '../entry/register'
import { knownSupplier, lotReceive, type ReceivedLot } from './receive'

type Batch = RowOf<typeof productBatches>
export type ListedLot = Batch & { supplier_name: string | null }

/** Every lot of a product, those that still sell first. */
export const productLots = ({ productId }: { productId: number }): ListedLot[] =>
  statement<ListedLot>(
    state.db,
    `SELECT b.*, s.name AS supplier_name FROM product_batches b LEFT JOIN suppliers s ON s.id = b.supplier_id
     WHERE b.product_id = ? ORDER BY b.status = 'active' DESC, COALESCE(b.expiration_date, ''), b.id DESC`,
  ).all(idOf(productId))

export type LotDetails = {
  lotCode?: string
  purchaseDate?: string
  expirationDate?: string
  supplierId?: number | null | ''
  unitCost?: number
  notes?: string
}

export type LotEntry = LotDetails & {
  productId: number
  variantId?: number
  quantity: number | string
  requestId?: string
}

/**
 * Without a request id each call gets a fresh one and counts as a new delivery. A caller that may
 * try again has to send the same id with the same data; other data under a known id is refused.
 */
export function receiveLot(entry: LotEntry): ReceivedLot & { requestId: string; deduplicated: boolean } {
  const { results, requestId, deduplicated } = registerStockEntry({
    entries: [entry],
    requestId: entry.requestId,
    receive: lotReceive,
  })
  // A repeat wrote nothing, so nothing needs refreshing. An entry that fails has thrown before
  // this point.
  if (!deduplicated) {
    clearProductPages()
    quietly('Lote registrado; atualização visual pendente', () =>
      emitSyncedDataUpdated({
        source: 'stock-entry',
        scopes: ['products', 'stock'],
        productIds: [results[0]!.product_id],
      }),
    )
  }
  // There is exactly one result, because one entry went in and an entry without lines is refused.
  // For a repeat it is the lot as it was first stored, without later corrections.
  return { ...results[0]!, requestId, deduplicated }
}

function lotById(id: unknown): Batch {
  const lot = statement<Batch>(state.db, 'SELECT * FROM product_batches WHERE id = ?').get(idOf(id))
  if (!lot) throw new Error('Lote não encontrado.')
  return lot
}

/** What was stored long ago is not checked again. */
const changedDay = (typed: unknown, stored: string | null): string =>
  parseDateOnly(typed) === stored ? stored : parseDateOnly(lotDay(typed))

/** Puts right what is written about a lot. How much of it there is follows from what was received and sold. */
export function updateLot({ id, ...details }: LotDetails & { id: number }): { ok: true } {
  const lot = lotById(id)
  // An empty lot code or purchase date keeps the stored one, while an empty expiry date clears it,
  // since goods may have none. The supplier is touched only if the key was sent: null or an empty
  // text then removes it, and an unknown id throws. A missing cost falls back to the stored one.
  updateRow(state.db, productBatches, lot.id, {
    lot_code: shortText(details.lotCode) || lot.lot_code,
    purchase_date: changedDay(details.purchaseDate, lot.purchase_date) || lot.purchase_date,
    expiration_date: changedDay(details.expirationDate, lot.expiration_date),
    ...('supplierId' in details && { supplier_id: knownSupplier(idOf(details.supplierId)) }),
    cost: soundAmount(positive(details.unitCost ?? lot.cost)),
    notes: shortText(details.notes),
    updated_at: now(),
  })
  return { ok: true }
}

export function deleteLot({ id }: { id: number }): { ok: true } {
  const { db } = state
  const lot = lotById(id)
  // Deleting does not touch the product's stock, so a lot that still holds goods would leave the
  // product with stock that no lot accounts for.
  if (lot.available_quantity > 0) throw new Error('Zere ou transfira o saldo disponível antes de excluir este lote.')
  // Asked separately, because a lot that was sold out has a balance of 0 and passes the check
  // above.
  if (statement(db, 'SELECT 1 FROM sale_item_batches WHERE batch_id = ? LIMIT 1').get(lot.id))
    throw new Error('Há vendas com produtos deste lote. Ele continua no histórico e não pode ser excluído.')
  statement(db, 'DELETE FROM product_batches WHERE id = ?').run(lot.id)
  return { ok: true }
}
