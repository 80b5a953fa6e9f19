/*
 * Finds the table that a waiter's print request means and refuses the request where there is no
 * such table or nothing open on it.
 */
import type { Fields } from '../../common/fields'
import { openBalance } from './balance'
import { namedTable } from './find'

export type ConferencePrint = { ok: true; printed: true; tableId: number; tableName: string; printerName: string }

/** The bill to look at before paying, on paper. */
export async function printTableConferenceRemoteR2510(payload: Fields): Promise<ConferencePrint> {
  // The blank name overrides the one in the payload, so the table is looked up by the other
  // fields.
  const table = namedTable({ ...payload, tableName: '' })
  if (!table) throw new Error('Mesa não encontrada no Host para imprimir a conferência.')
  if (!openBalance(table.id).items) throw new Error('Esta mesa ainda não possui produtos para imprimir.')
  // TODO(tables): the paper itself.
  throw new Error('Este computador ainda não imprime a conferência de mesas.')
}
