import { idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { toCents } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { fashionExchanges } from '../../database/schema/returns'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { lineKey, returnedOf, type SoldItem, soldItems } from '../returned'
import type { ExchangedSale, ExchangeReceipt, ExchangeSaleRow } from './types'

/** A line with what the other computers know it by. */
export type SoldPiece = SoldItem & { key: string; lineCents: number; remaining: number }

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
  const items = soldItems(row.id)
  const shares = sharesOf(items, toCents(row.total))
  const returned = returnedOf(row)
  return {
    sale: {
      id: row.id,
      number: row.number,
      date: row.created_at,
      customer: textOf(row.customer_name) || 'Consumidor',
      total: row.total,
    },
    items: items.map((item, at) => ({
      ...item,
      key: lineKey(row, item, at),
      lineCents: shares[at]!,
      remaining: Math.max(0, decimals(item.quantity - returned.get(item.id)!, 9)),
    })),
  }
}

/** A discount of the whole sale lies on all its lines; a surcharge is not paid back. */
function sharesOf(items: readonly SoldItem[], total: number): number[] {
  const whole = items.reduce((sum, item) => sum + toCents(item.total), 0)
  const net = Math.min(whole, total)
  let left = net
  return items.map((item, at) => {
    const share = at === items.length - 1 ? left : whole ? Math.round((toCents(item.total) * net) / whole) : 0
    left -= share
    return share
  })
}

type Exchange = RowOf<typeof fashionExchanges>

/** Without what only the Host is told. */
function storedReceipt({ receipt_json }: Exchange): ExchangeReceipt {
  const { debt: _, ...receipt } = storedRecord(receipt_json)
  return receipt as ExchangeReceipt
}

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
