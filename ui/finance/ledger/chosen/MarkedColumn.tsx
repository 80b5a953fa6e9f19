/*
 * Lists the ticked entries with their common balance and the keys for changing them together.
 * Rights decide whether a key appears, refusalOf whether it can be pressed. Paying and
 * reactivating are left to the corner.
 */
import { Ban, Check, Pencil, Trash2, X } from 'lucide-react'
import type { LedgerEntry } from '../../../../common/finance/ledger'
import { currency } from '../../../../common/money'
import { type KeyChoice, Keys } from '../../../shell/kit/buttons/Keys'
import { Head } from '../../../shell/kit/figures/Head'
import { type LedgerAction, refusalOf } from '../actions'
import { balanceOfAll } from '../entry'
import { useLedgerRights } from '../use-ledger-rights'
import { MarkedLines } from './MarkedLines'

/** All that are ticked with their sum, and what can be done with them together besides the step in the corner. */
export function MarkedColumn({
  entries,
  total,
  busy,
  act,
  onAll,
  onClear,
}: {
  entries: readonly LedgerEntry[]
  /** Of the filter. */
  total: number
  busy: boolean
  /**
   * Takes the action alone; the panel adds the ticked entries.
   */
  act(action: LedgerAction): void
  onAll(): void
  onClear(): void
}) {
  const may = useLedgerRights()
  // Deleting is offered only when all entries are cancelled. One open bill among them makes it
  // 'cancel', which is then disabled because of the cancelled ones.
  const removal = refusalOf('delete', entries) ? 'cancel' : 'delete'
  // more is spread last, so its title replaces the refusal. Editing is never refused, and deleting
  // is offered only without a refusal; cancelling can be refused, so its title asks refusalOf once
  // more.
  const key = (action: LedgerAction, label: string, more: Partial<KeyChoice>): KeyChoice | false => {
    const refusal = refusalOf(action, entries)
    return may(action) && { id: action, label, title: refusal, disabled: !!refusal, ...more }
  }
  // 'all' and 'clear' are no ledger actions: onPress must sort them out before the id is passed on
  // as one.
  const keys = [
    {
      id: 'all',
      label: busy ? 'Preparando seleção…' : 'Todas',
      icon: Check,
      shortcut: 'Ctrl+A',
      title: `Selecionar todas do filtro (${total}) • todas as páginas`,
      disabled: busy || !total,
    },
    { id: 'clear', label: 'Limpar', icon: X, shortcut: 'Esc' },
    key('edit', 'Editar', { icon: Pencil, title: 'Editar selecionadas' }),
    removal === 'delete'
      ? key('delete', 'Excluir', { icon: Trash2, shortcut: 'Delete', title: 'Excluir canceladas' })
      : key('cancel', 'Cancelar', { icon: Ban, title: refusalOf('cancel', entries) || 'Cancelar selecionadas' }),
  ]
  return (
    <section className="aside marked" aria-label="Contas selecionadas">
      <Head above={`saldo ${currency(balanceOfAll(entries))}`} title={`${entries.length} selecionada(s)`} />
      <MarkedLines of={entries} most={50} />
      <Keys
        label="Ações nas selecionadas"
        keys={keys.filter(key => key !== false)}
        onPress={id => (id === 'all' ? onAll() : id === 'clear' ? onClear() : act(id as LedgerAction))}
      />
    </section>
  )
}
