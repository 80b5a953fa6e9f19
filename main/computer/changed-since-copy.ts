/*
 * Builds warnings from stored sales on each call and saves nothing itself. A sale counts when its
 * sync time is exactly the time noted for its register's comparison, lies within the last 30 days
 * and the sale is not cancelled.
 */
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { ImportantNotice } from '../notifications/important'
import { comparedRegisters } from './registers-in-copy'

const monthMs = 30 * 86_400_000

/** Sales that their register changed after the copy was made that is here: the customer's receipt is newer. */
export function changedSinceCopyNotices(): ImportantNotice[] {
  // Both times are compared as text, which follows the order of time only while they share the ISO
  // form.
  const since = new Date(Date.now() - monthMs).toISOString()
  const keptBack = statement<{ id: number; number: string; at: string }>(
    state.db,
    `SELECT id, number, synced_at AS at FROM sales
     WHERE origin_device_fingerprint = @fingerprint AND synced_at = @comparedAt AND synced_at >= @since
       AND status <> 'cancelled' ORDER BY id DESC LIMIT 20`,
  )
  // The limit of 20 holds for each register, so two registers can give 40 notices.
  return comparedRegisters()
    .flatMap(({ fingerprint, comparedAt }) => keptBack.all({ fingerprint, comparedAt, since }))
    .map(({ id, number, at }) => ({
      id: `changed-since-copy-${id}`,
      category: 'failure',
      type: 'warning',
      title: `Confira a venda ${number}`,
      message:
        'O caixa antigo mudou esta venda depois da cópia que foi restaurada aqui. Antes de corrigir, devolver ou receber por ela, veja o comprovante do cliente.',
      route: `/vendas?sale=${id}`,
      createdAt: at,
      read: false,
    }))
}
