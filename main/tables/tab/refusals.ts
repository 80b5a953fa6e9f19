import { type Fields, idOf } from '../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { lineTotal } from '../../../common/pricing/totals'
import { statement } from '../../database/statements'
import { Failure } from '../../frame/failure'
import { state } from '../../frame/state'
import { sharesOf } from '../account'
import { paidAhead, unlinkedPartials } from '../open-bill'
import type { RestaurantTable, TableItem } from '../types'
import type { TableSaveLine } from './lines'
import { collectTableItemReferenceIds, isUnheard } from './references'

/* What keeps a draft from being stored. */

const alreadyClosed = () =>
  new Failure(
    'TABLE_SNAPSHOT_ALREADY_CLOSED',
    'Esta mesa foi concluída ou cancelada em outro aparelho. O rascunho antigo foi bloqueado para não reabrir nem duplicar a conta. Atualize as mesas.',
  )

/** The guests that this draft knows have paid or left meanwhile. */
export function assertStillOpen({ status }: RestaurantTable, known: ReadonlySet<number> | null, merges: boolean): void {
  if (merges && known?.size && status === 'available') throw alreadyClosed()
}

/** The same for a till that never heard that its first order was stored: it knows of no row, and those were charged since. */
export function assertNotCharged(tableId: number, lines: readonly TableSaveLine[]): void {
  const unknown = lines.filter(({ tableItemId, addedAtProvided }) => !tableItemId && addedAtProvided)
  const closed = statement<Pick<TableItem, 'created_at' | 'product_id'>>(
    state.db,
    `SELECT created_at, product_id FROM restaurant_table_items
     WHERE table_id = ? AND status IN ('completed', 'cancelled') AND created_at IN (SELECT value FROM json_each(?))`,
  ).all(tableId, JSON.stringify(unknown.map(({ addedAt }) => addedAt)))
  if (unknown.some(line => closed.some(row => isUnheard(line, row)))) throw alreadyClosed()
}

/** No line may belong to another table, or to a bill that was closed. */
export function assertOwnLines(tableId: number, items: readonly Fields[], known: ReadonlySet<number> | null): void {
  for (const item of items) {
    const owner = idOf(item.tableOwnerId) || idOf(item.table_owner_id)
    if (owner && owner !== tableId)
      throw new Failure(
        'TABLE_ITEM_OWNERSHIP_MISMATCH',
        `Proteção de comanda: um item da Mesa ${owner} tentou ser salvo na Mesa ${tableId}. Nada foi alterado; atualize a mesa e tente novamente.`,
      )
  }
  const named = [...new Set([...collectTableItemReferenceIds(items), ...(known ?? [])])]
  const stored = new Map(
    statement<Pick<TableItem, 'id' | 'table_id' | 'status'>>(
      state.db,
      'SELECT id, table_id, status FROM restaurant_table_items WHERE id IN (SELECT value FROM json_each(?))',
    )
      .all(JSON.stringify(named))
      .map(row => [row.id, row]),
  )
  for (const id of named) {
    const row = stored.get(id)
    if (row && row.table_id !== tableId)
      throw new Failure(
        'TABLE_ITEM_OWNERSHIP_MISMATCH',
        `Proteção de comanda: o item ${id} pertence à Mesa ${row.table_id}, não à Mesa ${tableId}. Nenhuma mesa foi modificada.`,
      )
    if (row && row.status !== 'open')
      throw new Failure(
        'TABLE_ITEM_STALE_REFERENCE',
        `Proteção de comanda: o item ${id} já foi concluído ou cancelado. O rascunho antigo não será restaurado; atualize a Mesa ${tableId}.`,
      )
  }
}

/** Of what the lines cost, two cents may be missing. */
const covers = (lines: readonly TableSaveLine[], paid: number) =>
  lines.reduce((sum, { price, quantity }) => sum + toCents(lineTotal(price, quantity)), 0) + 2 >= toCents(paid)

/**
 * What guests paid ahead stays on the bill: the whole of it, and each dish by its share, the oldest being paid first.
 * `kept` are the rows that stay without being named.
 */
export function assertPaidStays(
  tableId: number,
  lines: readonly TableSaveLine[],
  stored: readonly TableItem[],
  kept: readonly TableItem[],
): void {
  const paid = paidAhead(unlinkedPartials(tableId))
  if (!(paid > 0)) return
  const staying = kept.reduce((sum, { total }) => sum + total, 0)
  if (!covers(lines, roundCurrency(paid - staying)))
    throw new Error(
      `Esta comanda já possui ${currency(paid)} pagos. Não é possível remover ou reduzir itens abaixo do valor já recebido.`,
    )
  for (const [at, { share }] of sharesOf(stored, paid).entries()) {
    const row = stored[at]!
    if (share <= 0.009 || kept.includes(row)) continue
    const continuing = lines.filter(({ tableItemId }) => tableItemId === row.id)
    if (!covers(continuing, share))
      throw new Error(
        `Um produto desta comanda já possui ${currency(share)} pagos. O item pago não pode ser removido, reduzido ou trocado.`,
      )
  }
}
