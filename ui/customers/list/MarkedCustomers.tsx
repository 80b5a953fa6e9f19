/*
 * Shows the ticked customers beside the list, with their sum, the fields for a bulk edit and the
 * keys that act on them. It holds no selection and no edit itself: both come in as props, and each
 * change or key press goes out through a callback. Nothing is saved here; `edit` merely collects
 * what is wanted until the owner of the state uses it.
 */
import { Check, Trash2, X } from 'lucide-react'
import type { CustomerListRow } from '../../../main/customers/list/types'
import { Keys } from '../../shell/kit/buttons/Keys'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { useShell } from '../../shell/layout/shell'
import type { BulkEdit } from './bulk-edit'
import { nameOf } from './figures'

/** All that are ticked, with their sum, and what can be changed of them together. */
export function MarkedCustomers({
  known,
  count,
  debt,
  total,
  busy,
  preparing,
  edit,
  onEdit,
  onAll,
  onClear,
  onDelete,
}: {
  /** Those of them that the list has shown. */
  known: readonly CustomerListRow[]
  /**
   * All that are ticked; can be more than `known`, as ticked customers may be on pages not yet
   * shown.
   */
  count: number
  /** What they owe together; undefined when the list hasn't shown them all. */
  debt: number | undefined
  /** Of the filter. */
  total: number
  /**
   * Locks selecting all and deleting; clearing stays possible.
   */
  busy: boolean
  /**
   * Changes only the label of the key for all; it is `busy` that locks it.
   */
  preparing: boolean
  edit: BulkEdit
  onEdit(edit: BulkEdit): void
  onAll(): void
  onClear(): void
  onDelete(): void
}) {
  const { managedTerminal } = useShell('managedTerminal')
  // Lays one changed field over the whole edit, since `onEdit` expects a complete one; the other
  // two fields keep their values.
  const set = (change: Partial<BulkEdit>) => onEdit({ ...edit, ...change })
  // The names must match the ids given to Keys below; an id without an entry here does nothing.
  const press: Record<string, () => void> = { all: onAll, clear: onClear, delete: onDelete }
  const everybody = `Selecionar todos os ${total} do filtro (todas as páginas)`
  // At most 50 names are drawn, and the last line counts the rest against `count`: with 60 known
  // and 80 ticked it says 30 more, with 10 known and 12 ticked it says 2 more. With none known the
  // whole list is left out and only the title tells the number. A debt of 0 still gets its line,
  // because only undefined hides it.
  return (
    <section className="aside marked" aria-label="Clientes marcados">
      <Head above={debt !== undefined && `${moneyText(debt)} em aberto`} title={`${count} selecionado(s)`} />
      {known.length > 0 && (
        <ul className="bill">
          {known.slice(0, 50).map(customer => (
            <li key={customer.id}>
              <span className="two">{nameOf(customer)}</span>
              {moneyText(customer.debt_open)}
            </li>
          ))}
          {count > Math.min(known.length, 50) && <li className="quiet">e mais {count - Math.min(known.length, 50)}</li>}
        </ul>
      )}
      {managedTerminal ? (
        <p className="quiet">Clientes são alterados no computador Host.</p>
      ) : (
        <>
          <Field label="Status">
            <select
              className="input"
              value={edit.status}
              onChange={event => set({ status: event.target.value as BulkEdit['status'] })}
            >
              <option value="">Manter status</option>
              <option value="1">Ativar</option>
              <option value="0">Desativar</option>
            </select>
          </Field>
          <Field label="Tag">
            <input
              className="input"
              autoComplete="off"
              maxLength={250}
              placeholder="Aplicar tag (opcional)"
              value={edit.tag}
              onChange={event => set({ tag: event.target.value })}
            />
          </Field>
          <Field label="Limite de crédito em massa">
            <MoneyInput
              ariaLabel="Limite de crédito em massa"
              placeholder="Manter"
              value={edit.limit}
              onValueChange={limit => set({ limit })}
            />
          </Field>
        </>
      )}
      <Keys
        label={everybody}
        keys={[
          {
            id: 'all',
            label: preparing ? 'Preparando seleção…' : `Todos os ${total}`,
            icon: Check,
            shortcut: 'Ctrl+A',
            disabled: busy || !total,
          },
          { id: 'clear', label: 'Limpar', icon: X, shortcut: 'Esc' },
          { id: 'delete', label: 'Excluir', icon: Trash2, shortcut: 'Delete', disabled: busy },
        ]}
        onPress={id => press[id]?.()}
      />
    </section>
  )
}
