import { Check, UserRound } from 'lucide-react'
import type { KeyboardEvent, ReactNode } from 'react'
import { documentText } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Initials } from '../../shell/kit/figures/Initials'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { formatPhone } from '../../shell/words/formats'
import type { CustomerSearch, FoundCustomer } from './use-customer-search'

/** From the search field down into the list, and back: the hands stay on the keyboard. */
export function moveInResults(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (!step) return
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('input[type="text"], .customers > button')]
  const next = stops[stops.indexOf(document.activeElement as HTMLElement) + step]
  if (!next) return
  event.preventDefault()
  next.focus()
}

type CustomerResultsProps = {
  found: CustomerSearch
  current?: unknown
  disabled?: boolean
  /** What one can do when nobody was found. */
  nobody: ReactNode
  onPick(customer: FoundCustomer): void
}

export function CustomerResults({ found, current, disabled, nobody, onPick }: CustomerResultsProps) {
  const { rows, total, page, pages, loading, error, setPage } = found
  return (
    <>
      <div className="menu customers">
        {loading && <Loading title="Buscando em todos os clientes…" />}
        {error && <RequestFailed error={error} onRetry={found.reload} />}
        {!loading && !error && !rows.length && (
          <EmptyState icon={UserRound} title="Nenhum cliente encontrado" text={nobody} />
        )}
        {rows.map(customer => {
          const phone = textOf(customer.whatsapp) || textOf(customer.phone)
          const document = documentText(customer.document)
          const chosen = idOf(current) === customer.id
          return (
            <button
              key={customer.id}
              type="button"
              aria-current={chosen ? 'step' : undefined}
              disabled={disabled}
              onClick={() => onPick(customer)}
            >
              <Initials of={customer.name || 'CL'} />
              <span className="two">
                {customer.name || 'Cliente sem nome'}
                <small className="quiet">
                  {[phone ? formatPhone(phone) : 'Sem telefone', document].filter(Boolean).join(' • ')}
                </small>
              </span>
              {chosen && <Icon of={Check} />}
            </button>
          )
        })}
      </div>
      <nav className="more" aria-label="Páginas de clientes">
        <small className="quiet" role="status">
          {loading ? 'Consultando…' : `${total} cliente(s) • Página ${page} de ${pages}`}
        </small>
        {pages > 1 && (
          <>
            <Button disabled={loading || page <= 1} onClick={() => setPage(page - 1)}>
              Anterior
            </Button>
            <Button disabled={loading || page >= pages} onClick={() => setPage(page + 1)}>
              Próxima
            </Button>
          </>
        )}
      </nav>
    </>
  )
}
