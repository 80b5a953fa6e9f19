import { textOf } from '../../common/pricing/fields'
import { authorizeAdminPin } from '../access/authorize'
import { normalizeDeleteIds } from '../catalog/product/archive'
import { statement } from '../database/statements'
import { financePurgeImpact } from '../finance/purge'
import { state } from '../frame/state'
import { assertHostMasterWrite } from '../sync/device-role'

export function customerDeleteImpact(ids: readonly number[]) {
  const rows = statement<{ id: number; name: string }>(
    state.db,
    'SELECT id, name FROM customers WHERE id IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(ids))
  return {
    table: 'customers' as const,
    ids: rows.map(({ id }) => id),
    rows,
    linked: financePurgeImpact({ customerIds: ids }),
    warning:
      'Exclusão definitiva do cadastro e das cobranças. Vendas realizadas, documentos fiscais e histórico de valores pagos permanecem intactos.',
  }
}

export type CustomerDeletion = { ids?: unknown; pin?: unknown; reason?: unknown }

/** Removes customers and what they owe for good. */
export function archiveCustomers({ ids, pin, reason }: CustomerDeletion): { ok: true; count: number } {
  assertHostMasterWrite('A exclusão definitiva de clientes')
  authorizeAdminPin(pin, 'customers')
  authorizeAdminPin(pin, 'finance_cancel')
  if (!normalizeDeleteIds(ids).length) throw new Error('Selecione ao menos um cliente.')
  if (textOf(reason).length < 3) throw new Error('Informe o motivo da exclusão.')
  // TODO(finance): the purge itself, with the history of what was paid.
  throw new Error('A exclusão definitiva de clientes ainda não está disponível nesta versão. Nada foi alterado.')
}
