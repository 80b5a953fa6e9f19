/*
 * Sums up the marked items and offers the actions that apply to them together. The suppliers shown
 * are narrowed to those the marked items are bought from. Editing, removing and clearing are left
 * to the screen, while printing and sending come from the errands.
 */
import { MessageCircle, Pencil, Printer, Trash2, X } from 'lucide-react'
import type { PurchaseListGroup, PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Suppliers } from './Suppliers'
import type { Errands } from './use-errands'
import { amountOf, costOf } from './view'

/** All that are ticked, and what can be done with them together. */
export function MarkedItems({
  items,
  groups,
  locked,
  errands,
  onEdit,
  onRemove,
  onClear,
}: {
  items: readonly PurchaseListRow[]
  groups: readonly PurchaseListGroup[]
  locked: boolean
  errands: Errands
  onEdit(): void
  onRemove(): void
  onClear(): void
}) {
  const { busy, print, send } = errands
  // Compared with the groups' supplier_id, so a group appears once however many of its items are
  // marked.
  const sellers = new Set(items.map(({ buys_from }) => buys_from))
  // Maps key ids to actions, so each id in keys needs an entry here; one without an entry would do
  // nothing when pressed.
  const press: Record<string, () => void> = {
    edit: onEdit,
    print,
    send,
    remove: onRemove,
    clear: onClear,
  }
  // Clearing the selection is the one key that isn't disabled while busy. Editing and removing
  // vanish where the list is locked, but printing and sending remain.
  const keys: (KeyChoice | false)[] = [
    !locked && { id: 'edit', label: `Editar ${items.length}`, icon: Pencil, disabled: !!busy },
    { id: 'print', label: `Imprimir ${items.length}`, icon: Printer, disabled: !!busy },
    { id: 'clear', label: 'Limpar', title: 'Limpar seleção', icon: X, shortcut: 'Esc' },
    !locked && {
      id: 'remove',
      label: 'Excluir',
      title: 'Excluir selecionados',
      icon: Trash2,
      shortcut: 'Delete',
      disabled: !!busy,
    },
    { id: 'send', label: 'Enviar para meu admin', icon: MessageCircle, disabled: !!busy },
  ]
  // At most 50 names are drawn to keep the panel short. With 72 marked the last line reads 'e mais
  // 22', while the heading still counts and prices all 72.
  return (
    <section className="aside shopping-marked" aria-label="Itens marcados">
      <Head above={`Custo estimado ${moneyText(costOf(items))}`} title={`${items.length} selecionado(s)`} />
      <ul className="bill">
        {items.slice(0, 50).map(item => (
          <li key={item.list_id}>
            <span className="two">{item.name}</span>
            {amountOf(item.pending_quantity, item)}
          </li>
        ))}
        {items.length > 50 && <li className="quiet">e mais {items.length - 50}</li>}
      </ul>
      <Suppliers groups={groups.filter(({ supplier_id }) => sellers.has(supplier_id))} errands={errands} />
      <Keys label="Itens marcados" keys={keys.filter(key => key !== false)} onPress={id => press[id]?.()} />
    </section>
  )
}
