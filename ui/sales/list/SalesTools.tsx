import { X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Field } from '../../shell/kit/fields/Field'
import { todayLocal } from '../../shell/tables/dates'
import { chosenFilters, type FilterField, filterFields, periods, rangeText } from './choices'
import {
  bothDates,
  chosenDates,
  countFilters,
  fromDate,
  type SalesFilters,
  showAll,
  toDay,
  untilDate,
  withoutFilters,
} from './filters'
import { scopeInForce, scopeLabel } from './scope'
import type { SalesList } from './use-sales-list'

/** Which sales are listed: by words, by time, by payment, and by what is asked now and then. */
export function SalesTools({
  list,
  search,
  isAdministrator,
  isHostAdministrator,
  children,
}: {
  list: SalesList
  search: ReactNode
  isAdministrator: boolean
  isHostAdministrator: boolean
  children: ReactNode
}) {
  const [open, setOpen] = useState(false)
  const { filters, page, ask } = list
  const fields = filterFields(page, isAdministrator)
  const scope = scopeInForce(page, filters.scope)
  const chosen = chosenFilters(filters, fields)
  return (
    <>
      <header className="tools">
        {search}
        <select
          className="input"
          aria-label="Filtrar por forma de pagamento"
          value={filters.paymentMethod}
          onChange={event => ask({ paymentMethod: event.target.value })}
        >
          <option value="">Todas as formas</option>
          {page?.facets.paymentMethods.map(({ value, label }) => (
            <option key={value} value={value}>
              {label || value}
            </option>
          ))}
        </select>
        {chosen.length > 0 && (
          <fieldset className="tabs" aria-label="Filtros escolhidos">
            {chosen.map(({ words, without }) => (
              <button key={words} type="button" aria-pressed title="Tirar este filtro" onClick={() => ask(without)}>
                {words}
                <Icon of={X} />
              </button>
            ))}
          </fieldset>
        )}
        <PopupPanel label="Filtros" name="Filtros de vendas" className="sales-filters" open={open} onOpen={setOpen}>
          <Filters list={list} fields={fields} />
        </PopupPanel>
        {children}
      </header>
      <div className="tools">
        <Segmented
          label="Período"
          choices={periods}
          value={filters.period}
          onChange={period => {
            ask({ period, ...(period === 'today' && bothDates(todayLocal())) })
            if (period === 'custom') setOpen(true)
          }}
        />
        <Button look="ghost" onClick={() => ask(showAll())}>
          Limpar filtros
        </Button>
      </div>
      <p className="quiet caption">
        Mais recentes primeiro · {rangeText(filters, page)} ·{' '}
        {scope !== 'history'
          ? scopeLabel(scope, page)
          : isHostAdministrator
            ? 'Host: todos os caixas disponíveis'
            : 'Neste computador'}
      </p>
      {filters.paymentMethod && (
        <p className="quiet caption">
          Lista e totais mostram as vendas que incluem esta forma de pagamento, inclusive pagamentos divididos. O total
          representa o valor inteiro de cada venda.
          {(page?.cloudManaged || page?.cloudRefreshing) &&
            ' Pagamentos divididos antigos precisam ter o detalhamento sincronizado pelos caixas de origem para aparecer neste filtro do Cloud.'}
        </p>
      )}
    </>
  )
}

function Filters({ list: { filters, ask }, fields }: { list: SalesList; fields: readonly FilterField[] }) {
  const dates = chosenDates(filters)
  const date = (
    label: string,
    name: string,
    value: string,
    change: (day: string) => Partial<SalesFilters>,
    full = false,
  ) => (
    <Field label={label} full={full}>
      <input
        className="input"
        type="date"
        aria-label={name}
        value={value}
        onChange={({ target }) => target.value && ask(change(target.value))}
      />
    </Field>
  )
  return (
    <>
      <div className="fields">
        {date('Dia específico', 'Pesquisar um dia', dates.day, toDay, true)}
        {date('De', 'Data inicial das vendas', dates.from, day => fromDate(filters, day))}
        {date('Até', 'Data final das vendas', dates.to, day => untilDate(filters, day))}
        {fields.map(({ field, label, choices }) => (
          <Field key={field} label={label}>
            <select className="input" value={filters[field]} onChange={({ target }) => ask({ [field]: target.value })}>
              {choices.map(([value, text]) => (
                <option key={value} value={value}>
                  {text}
                </option>
              ))}
            </select>
          </Field>
        ))}
        <Field label="Registros por página">
          <select
            className="input"
            value={filters.pageSize}
            onChange={({ target }) => ask({ pageSize: Number(target.value) })}
          >
            {[10, 20, 50, 100].map(size => (
              <option key={size}>{size}</option>
            ))}
          </select>
        </Field>
      </div>
      {countFilters(filters) > 0 && (
        <Button look="ghost" onClick={() => ask(withoutFilters())}>
          Limpar filtros
        </Button>
      )}
    </>
  )
}
