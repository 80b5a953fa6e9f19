import { Plus } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { PopupPanel } from '../../../../ui/shell/kit/choices/PopupPanel'
import { Segmented } from '../../../../ui/shell/kit/choices/Segmented'
import { ChoiceField } from '../../../../ui/shell/kit/fields/ChoiceField'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { PartsMenu } from '../frame/Parts'
import type { Deliveries } from '../frame/use-deliveries'
import type { CustomersQuery, DeliveryCustomers } from './use-delivery-customers'

const segments = [
  { value: 'all', label: 'Todos' },
  { value: 'due', label: 'Alertas de recompra' },
  { value: '30', label: '30+ dias' },
  { value: '60', label: '60+ dias' },
  { value: '90', label: '90+ dias' },
  { value: 'never', label: 'Sem compras' },
  { value: 'custom', label: 'Personalizar' },
]

/** Whom the list shows. */
export function CustomersTools({
  screen,
  customers,
  field,
  onSearch,
  onNew,
}: {
  screen: Deliveries
  customers: DeliveryCustomers
  field: RefObject<HTMLInputElement | null>
  onSearch(): void
  /** Missing for whoever may not keep customers. */
  onNew: (() => void) | undefined
}) {
  const { query, ask, loading } = customers
  const [open, setOpen] = useState(false)
  const typed = (name: keyof CustomersQuery, label: string, placeholder?: string) => (
    <Field label={label}>
      <input
        className="input"
        autoComplete="off"
        inputMode={placeholder ? undefined : 'numeric'}
        placeholder={placeholder}
        value={query[name]}
        onChange={event => ask({ [name]: event.target.value })}
      />
    </Field>
  )
  const segment = segments.find(({ value }) => value === query.segment)!.label
  return (
    <header className="tools">
      <ListSearch
        field={field}
        label="Nome completo ou telefone"
        placeholder="Buscar cliente"
        value={query.search}
        onChange={search => {
          onSearch()
          ask({ search })
        }}
        answered={!loading}
        onGo={customers.load}
      />
      <PopupPanel
        label={[segment, query.neighborhood].filter(Boolean).join(' • ')}
        name="Filtros"
        className="delivery-filters"
        open={open}
        onOpen={setOpen}
      >
        <Segmented
          label="Filtrar última compra"
          choices={segments}
          value={query.segment}
          onChange={segment => ask({ segment })}
        />
        <div className="fields">
          {query.segment === 'custom' && (
            <>
              {typed('minDays', 'Mínimo de dias sem comprar')}
              {typed('maxDays', 'Máximo de dias (opcional)')}
            </>
          )}
          {typed('neighborhood', 'Bairro', 'Todos os bairros')}
          <ChoiceField
            label="Ordenar"
            value={query.sort}
            choices={[
              ['recency', 'Há mais tempo sem comprar'],
              ['name', 'Nome do cliente'],
            ]}
            onChange={sort => ask({ sort })}
          />
        </div>
      </PopupPanel>
      {onNew && (
        <Button icon={Plus} aria-label="Cadastrar cliente" onClick={onNew}>
          <span data-extra>Cadastrar cliente</span>
        </Button>
      )}
      <PartsMenu screen={screen} />
    </header>
  )
}
