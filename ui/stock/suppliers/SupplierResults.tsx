import { Truck } from 'lucide-react'
import { documentText, isValidCpfCnpj } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import type { SupplierRow } from '../../../main/stock/suppliers/types'
import { Button } from '../../shell/kit/buttons/Button'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { useAction } from '../../shell/request'
import type { SupplierSearch } from './use-supplier-search'

/** Chosen on purpose, where an empty field leaves things as they are. */
export const noSupplier = 'none'

/** How a form names its supplier; an archived one is known by his number alone. */
export function shownName(id: string, supplier: SupplierRow | null): string {
  if (id === noSupplier) return 'Sem fornecedor'
  return textOf(supplier?.name) || textOf(supplier?.corporate_name) || `Fornecedor #${id}`
}

type SupplierResultsProps = {
  id: string
  found: SupplierSearch
  current: number
  /** What else can be said than a name. */
  choices: readonly { label: string; onPick(): void }[]
  onPick(supplier: SupplierRow): void
}

/** What hangs under the field while somebody searches. */
export function SupplierResults({ id, found, current, choices, onPick }: SupplierResultsProps) {
  const { rows, total, page, pages, busy, error, setPage } = found
  const none = error || 'Nenhum fornecedor encontrado. Confira o nome ou documento.'
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press between the buttons leaves the focus where it is.
    <div tabIndex={-1} className="popup lookup-list" onMouseDown={event => event.preventDefault()}>
      {choices.length > 0 && (
        <div>
          {choices.map(({ label, onPick }) => (
            <Button key={label} look="ghost" onClick={onPick}>
              {label}
            </Button>
          ))}
        </div>
      )}
      <div id={id} role="listbox" aria-label="Fornecedores" aria-busy={busy} className="menu">
        {rows.map(supplier => (
          <button
            key={supplier.id}
            type="button"
            role="option"
            // The arrow keys go through them, and Tab to the next field.
            tabIndex={-1}
            aria-selected={supplier.id === current}
            onClick={() => onPick(supplier)}
          >
            <span className="two">
              {shownName(String(supplier.id), supplier)}
              <small className="quiet">{below(supplier)}</small>
            </span>
          </button>
        ))}
      </div>
      {!rows.length && <p role={error ? 'alert' : 'status'}>{busy ? 'Pesquisando fornecedores…' : none}</p>}
      {!rows.length && !busy && !error && <NewSupplier name={found.search.trim()} onPick={onPick} />}
      {rows.length > 0 && (
        <nav aria-label="Páginas de fornecedores">
          <small className="quiet" role="status">
            {total} fornecedor(es) · Página {page} de {pages}
          </small>
          {pages > 1 && (
            <>
              <Button look="ghost" disabled={busy || page <= 1} onClick={() => setPage(page - 1)}>
                Anterior
              </Button>
              <Button look="ghost" disabled={busy || page >= pages} onClick={() => setPage(page + 1)}>
                Próxima
              </Button>
            </>
          )}
        </nav>
      )}
    </div>
  )
}

/** Whom the shop has not bought from yet: the name is enough, the rest is for their own record. */
function NewSupplier({ name, onPick }: { name: string; onPick(supplier: SupplierRow): void }) {
  const register = useAction('db:insert', stored => onPick(stored as SupplierRow))
  // A phone number or a document names nobody.
  if (!/\p{L}.*\p{L}/u.test(name) || isValidCpfCnpj(name)) return null
  return (
    <div className="menu">
      <MenuEntry
        icon={Truck}
        small={register.error}
        disabled={register.busy}
        onClick={() => register({ table: 'suppliers', data: { name, active: 1 } })}
      >
        Cadastrar “{name}”
      </MenuEntry>
    </div>
  )
}

function below({ name, corporate_name, document }: SupplierRow): string {
  const legal = textOf(corporate_name)
  return [documentText(document), legal !== textOf(name) && legal].filter(Boolean).join(' · ')
}
