import type { LedgerChangeRequest } from '../../../common/finance/changes'
import type { LedgerEntry } from '../../../common/finance/ledger'
import type { PermissionKey } from '../../../common/people/roles'
import { isOpenEntry } from './entry'

export type LedgerAction = 'pay' | LedgerChangeRequest['action']

export const rightFor: Record<LedgerAction, PermissionKey> = {
  pay: 'finance_settle',
  edit: 'finance_edit',
  cancel: 'finance_cancel',
  reactivate: 'finance_cancel',
  delete: 'finance_cancel',
}

export const isCancelled = ({ status }: Pick<LedgerEntry, 'status'>): boolean => status === 'cancelled'

/** Why an action cannot be taken on these entries; empty when it can. */
export function refusalOf(action: LedgerAction, entries: readonly LedgerEntry[]): string {
  if (action === 'pay' && !entries.every(isOpenEntry)) return 'Selecione somente contas com saldo em aberto.'
  if (action === 'cancel' && entries.some(isCancelled)) return 'Retire as contas já canceladas da seleção.'
  if ((action === 'reactivate' || action === 'delete') && !entries.every(isCancelled))
    return 'Selecione somente contas canceladas.'
  return ''
}

/** The one step that fits these entries best, of those that this person may take. */
export function nextActionFor(
  entries: readonly LedgerEntry[],
  may: (action: LedgerAction) => boolean,
): LedgerAction | undefined {
  const fitting = (['pay', 'reactivate'] as const).find(action => may(action) && !refusalOf(action, entries))
  if (fitting) return fitting
  // A mixed selection is most likely to be paid, once what doesn't belong to it was taken out.
  if (may('pay') && entries.some(isOpenEntry)) return 'pay'
  return may('edit') ? 'edit' : undefined
}
