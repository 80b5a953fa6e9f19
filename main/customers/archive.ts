/*
 * Previews and carries out the final deletion of customers and their debts. The preview counts
 * what would go; the deletion checks PIN, ids and reason before it opens a transaction, and
 * informs other parts once that is committed.
 */
import { textOf } from '../../common/fields'
import { authorizeAdminPin } from '../access/authorize'
import { byOwner, onHost } from '../access/guards'
import { normalizeDeleteIds } from '../catalog/product/archive'
import { emitSyncedDataUpdated } from '../changes/data-updated'
import { scheduleOperationalSync } from '../changes/schedule'
import { statement } from '../database/statements'
import { assertNoPetCredits } from '../finance/purge/pets'
import { financePurgeImpact, purgeCustomers } from '../finance/purge/purge'
import { audit } from '../frame/audit'
import { state } from '../frame/state'

export function customerDeleteImpact(ids: readonly number[]) {
  // Nobody types a PIN for what is refused afterwards.
  assertNoPetCredits(JSON.stringify(ids))
  // Ids without a customer drop out of the returned rows and ids, while the linked counts use the
  // ids as given.
  const rows = statement<{ id: number; name: string }>(
    state.db,
    'SELECT id, name FROM customers WHERE id IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(ids))
  return {
    table: 'customers' as const,
    ids: rows.map(({ id }) => id),
    rows,
    linked: { ...financePurgeImpact({ customerIds: ids }), pets: petsOf(ids) },
    warning:
      'Exclusão definitiva do cadastro e das cobranças. Vendas realizadas, documentos fiscais e histórico de valores pagos permanecem intactos.',
  }
}

const petsOf = (ids: readonly number[]): number =>
  statement<number>(
    state.db,
    'SELECT COUNT(*) FROM customer_pets WHERE customer_id IN (SELECT value FROM json_each(?))',
  )
    .pluck()
    .get(JSON.stringify(ids))!

export type CustomerDeletion = { ids?: unknown; pin?: unknown; reason?: unknown }

/** Removes customers and what they owe for good. Every list of records asks it by itself, so its guards stand here. */
export const archiveCustomers = byOwner(
  'alterar a exclusão definitiva de clientes',
  onHost('A exclusão definitiva de clientes', purge),
)

function purge({ ids, pin, reason }: CustomerDeletion) {
  // The PIN must hold both permissions, for customers and for cancelling finance. The second check
  // names the approver for the audit.
  authorizeAdminPin(pin, 'customers')
  const approver = authorizeAdminPin(pin, 'finance_cancel')
  const chosen = normalizeDeleteIds(ids)
  if (!chosen.length) throw new Error('Selecione ao menos um cliente.')
  const why = textOf(reason)
  if (why.length < 3) throw new Error('Informe o motivo da exclusão.')

  // Deletion and audit entry stand or fall together. Immediate takes the write lock at the start,
  // before purgeCustomers reads anything.
  const purged = state.db
    .transaction(() => {
      const done = purgeCustomers(chosen)
      audit(state.currentOperator?.id, 'customers.purged', {
        ids: chosen,
        reason: why.slice(0, 1000),
        impact: done.impact,
        paidSalesPreserved: true,
        authorizedBy: approver.id,
      })
      return done
    })
    .immediate()
  // Runs after the commit, so a rolled back deletion is never announced.
  scheduleOperationalSync('da exclusão definitiva de clientes e cobranças')
  emitSyncedDataUpdated({
    source: 'customers-delete',
    scopes: ['customers', 'finance'],
    customerIds: chosen,
    deleted: true,
  })
  return purged
}
