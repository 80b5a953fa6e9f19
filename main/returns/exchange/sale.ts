import { idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { toCents } from '../../../common/money'
import type { productReturnItems } from '../../database/schema/customers'
import type { fashionExchanges } from '../../database/schema/returns'
import type { saleItems } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import type { ExchangedSale, ExchangeReceipt, ExchangeSaleRow } from './types'

type SaleItem = RowOf<typeof saleItems>

/** A line with what the other computers know it by. */
export type SoldPiece = SaleItem & { id: number; key: string; lineCents: number; remaining: number }

export type SaleOfPieces = { sale: ExchangedSale; items: SoldPiece[] }

/** Sales with goods, paid or on credit. Money that came in for a debt is no such sale. */
const withGoods = `status IN ('completed', 'credit_receivable')
  AND COALESCE(sale_type, '') NOT IN ('credit_receipt', 'debt_payment')`

/** Sales by their number or part of it; the one that was meant comes first. */
export function searchExchangeSales(search: unknown): ExchangeSaleRow[] {
  const term = textOf(search).slice(0, 80).replace(/^#/, '')
  if (!term) return []
  return statement<ExchangeSaleRow>(
    state.db,
    `SELECT id, number, customer_name, created_at, total FROM sales
     WHERE ${withGoods} AND (number = @term OR CAST(id AS TEXT) = @term OR number LIKE '%' || @term || '%')
     ORDER BY number = @term DESC, id DESC LIMIT 30`,
  ).all({ term })
}

export function soldSale(saleId: unknown): SaleRow {
  const sale = statement<SaleRow>(state.db, `SELECT * FROM sales WHERE id = ? AND ${withGoods}`).get(idOf(saleId))
  if (!sale)
    throw new Error('Venda concluída não encontrada neste computador. Confira o número do cupom e a sincronização.')
  return sale
}

/** A sale with what of it can still be exchanged, and what that is worth. */
export function saleOfPieces(saleId: unknown): SaleOfPieces {
  const row = soldSale(saleId)
  const items = statement<SaleItem>(state.db, 'SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id').all(row.id)
  const shares = sharesOf(items, toCents(row.total))
  const earlier = earlierReturns(row)
  return {
    sale: {
      id: row.id,
      number: row.number,
      date: row.created_at,
      customer: textOf(row.customer_name) || 'Consumidor',
      total: row.total,
    },
    items: items.map((item, at) => {
      const key = keyOf(row, item, at)
      const remaining = Math.max(0, item.quantity - usedOf(item, key, earlier))
      return { ...item, id: item.id!, key, lineCents: shares[at]!, remaining }
    }),
  }
}

/** A discount of the whole sale lies on all its lines; a surcharge is not paid back. */
function sharesOf(items: readonly SaleItem[], total: number): number[] {
  const whole = items.reduce((sum, item) => sum + toCents(item.total), 0)
  const net = Math.min(whole, total)
  let left = net
  return items.map((item, at) => {
    const share = at === items.length - 1 ? left : whole ? Math.round((toCents(item.total) * net) / whole) : 0
    left -= share
    return share
  })
}

/** One line of one sale on every computer of the company. */
const keyOf = (sale: SaleRow, { description, variant_name }: SaleItem, at: number): string =>
  `fashion:${sha256(JSON.stringify([sale.sync_uuid || sale.number, at, description, variant_name ?? ''])).slice(0, 40)}`

type Earlier = Pick<RowOf<typeof productReturnItems>, 'product_id' | 'variant_id' | 'quantity' | 'condition_code'>

const earlierReturns = ({ id, sync_uuid }: SaleRow): Earlier[] =>
  statement<Earlier>(
    state.db,
    `SELECT i.product_id, i.variant_id, i.quantity, i.condition_code
     FROM product_returns r JOIN product_return_items i ON i.return_id = r.id
     WHERE r.status = 'active' AND (r.sale_id = @id OR (@uuid <> '' AND r.sale_sync_uuid = @uuid)) ORDER BY i.id`,
  ).all({ id, uuid: textOf(sync_uuid) })

/**
 * How much of a line is gone: exchanges name it; an ordinary return of the same piece counts for the first lines that
 * have it, and what it gave to one of them is not there for the next.
 */
function usedOf(item: SaleItem, key: string, earlier: Earlier[]): number {
  let used = 0
  for (const back of earlier) {
    const { condition_code: code } = back
    if (code === key) used += back.quantity
    else if (
      !code?.startsWith('fashion:') &&
      back.product_id === item.product_id &&
      (back.variant_id || 0) === (item.variant_id || 0)
    ) {
      const taken = Math.min(back.quantity, Math.max(0, item.quantity - used))
      used += taken
      back.quantity -= taken
    }
  }
  return used
}

type Exchange = RowOf<typeof fashionExchanges>

const storedReceipt = ({ receipt_json }: Exchange) => storedRecord(receipt_json) as ExchangeReceipt

/** The exchanges of a sale that were made here, the newest first. */
export const exchangesOfSale = (saleId: number): ExchangeReceipt[] =>
  statement<Exchange>(state.db, 'SELECT * FROM fashion_exchanges WHERE sale_id = ? ORDER BY id DESC')
    .all(saleId)
    .map(storedReceipt)

export function exchangeReceipt(returnId: unknown): ExchangeReceipt {
  const row = statement<Exchange>(state.db, 'SELECT * FROM fashion_exchanges WHERE return_id = ?').get(idOf(returnId))
  if (!row) throw new Error('Comprovante da troca não encontrado neste computador.')
  return storedReceipt(row)
}

/** What a request has led to already. */
export function exchangeOfRequest(requestId: string): { hash: string; receipt: ExchangeReceipt } | undefined {
  const row = statement<Exchange>(state.db, 'SELECT * FROM fashion_exchanges WHERE request_id = ?').get(requestId)
  return row && { hash: row.payload_hash, receipt: storedReceipt(row) }
}
