import { Search } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { ReturnSaleRow } from '../../../main/returns/money/types'
import { Button } from '../../shell/kit/buttons/Button'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { Notice } from '../../shell/kit/notices/Notice'
import { useShell } from '../../shell/layout/shell'
import { useRequest } from '../../shell/request'
import { useDebouncedValue } from '../../shell/use-debounced-value'
import { formatIsoDate, todayLocal } from '../../shell/words/dates'
import { type Days, daysText, periods } from './periods'

const typingPauseMs = 250

const columns: Column<ReturnSaleRow>[] = [
  {
    key: 'sale',
    label: 'Venda',
    like: 'V202601010000000001',
    cell: sale => (
      <span className="two">
        {textOf(sale.customer_name) || 'Consumidor final'}
        <small className="quiet">{sale.number}</small>
      </span>
    ),
  },
  {
    key: 'when',
    label: 'Data',
    like: '00/00/0000 às 00:00',
    cell: sale => `${formatIsoDate(sale.business_date)} às ${textOf(sale.business_time).slice(0, 5)}`,
  },
  { key: 'total', label: 'Total', number: true, like: '000,00', cell: sale => <b>{moneyText(sale.total)}</b> },
]

/** Finds the sale that goods come back from: by its day, its receipt or its customer. */
export function SalePicker(props: {
  pin: string
  /** Once more, with what was typed meanwhile. */
  onAgain(): void
  busy: boolean
  onChoose(saleId: number): void
}) {
  const [days, setDays] = useState<Days>({ from: '', to: '' })
  const [search, setSearch] = useState('')
  const [page, setPage] = useState(1)
  /** Enter leads on to the first sale, once it is found. */
  const [going, go] = useState(false)
  const ask = (change: Partial<Days>) => {
    setDays(now => ({ ...now, ...change }))
    setPage(1)
  }
  const pressed = periods.findIndex(period => {
    const { from, to } = period.days(todayLocal())
    return from === days.from && to === days.to
  })
  const backwards = !!days.from && !!days.to && days.from > days.to
  return (
    <section aria-label="Escolher venda por data" className="sale-picker">
      <div className="fields">
        <Field label="Cupom ou cliente">
          <SearchInput
            label="Cupom ou cliente"
            placeholder="Digite para buscar nas vendas"
            value={search}
            onChange={text => {
              setSearch(text)
              setPage(1)
              go(false)
            }}
            onKeyDown={event => ['Enter', 'ArrowDown'].includes(event.key) && go(true)}
          />
        </Field>
        <Field label="De">
          <input
            type="date"
            className="input"
            aria-label="Data inicial da venda"
            value={days.from}
            onChange={event => ask({ from: event.target.value })}
          />
        </Field>
        <Field label="Até">
          <input
            type="date"
            className="input"
            aria-label="Data final da venda"
            value={days.to}
            onChange={event => ask({ to: event.target.value })}
          />
        </Field>
      </div>
      <Segmented
        label="Período da venda"
        value={pressed}
        choices={periods.map(({ label }, value) => ({ value, label, disabled: props.busy }))}
        onChange={at => ask(periods[at]!.days(todayLocal()))}
      />
      <p className="two">
        <b>{daysText(days)}</b>
        <small className="quiet">Escolha uma venda para ver os itens</small>
      </p>
      {backwards ? (
        <Notice type="error">A data inicial deve ser anterior à data final.</Notice>
      ) : (
        <Found {...props} {...{ days, search, page, going }} onPage={setPage} onThere={() => go(false)} />
      )}
    </section>
  )
}

function Found(props: {
  days: Days
  search: string
  page: number
  going: boolean
  pin: string
  onAgain(): void
  onThere(): void
  busy: boolean
  onPage(page: number): void
  onChoose(saleId: number): void
}) {
  const { days, page, pin, busy, onAgain, onPage, onChoose } = props
  const typed = props.search.trim()
  const settled = useDebouncedValue(typed, typingPauseMs)
  const search = typed && settled
  const found = useRequest('returns:sales-search', { search, ...days, page, pin })
  const rows = useRef<HTMLDivElement>(null)
  const { deviceRole } = useShell('deviceRole')
  const answered = !found.busy && search === typed
  // biome-ignore lint/correctness/useExhaustiveDependencies: only Enter leads there, however late the answer comes.
  useEffect(() => {
    if (!props.going || !answered) return
    props.onThere()
    rows.current?.querySelector<HTMLElement>('tr[tabindex]')?.focus()
  }, [props.going, answered])
  const again = () => {
    onAgain()
    found.reload()
  }
  if (found.error) return <RequestFailed error={found.error} onRetry={again} />
  const sold = found.data?.elsewhere
  const elsewhere = sold
    ? `A venda ${sold.number} foi feita no caixa ${sold.register}: devolva nele.`
    : deviceRole.isOneOfSeveral && search
      ? 'Se a venda foi feita em outro caixa, devolva nele: o cupom diz qual.'
      : ''
  return (
    <>
      <div ref={rows} className="rows" aria-busy={found.busy || busy || undefined}>
        <Table
          columns={columns}
          rows={found.data?.rows}
          rowKey={({ id }) => id}
          onOpen={({ id }) => !busy && onChoose(id)}
          empty={
            <EmptyState
              icon={Search}
              title="Nenhuma venda neste filtro"
              text={elsewhere || 'Escolha outras datas ou use Recentes para ver as últimas vendas.'}
            />
          }
        />
      </div>
      <nav className="more" aria-label="Páginas de vendas">
        <Button disabled={busy || found.busy || page === 1} onClick={() => onPage(page - 1)}>
          Anterior
        </Button>
        Página {page}
        <Button disabled={busy || found.busy || !found.data?.hasMore} onClick={() => onPage(page + 1)}>
          Próximas vendas
        </Button>
      </nav>
    </>
  )
}
