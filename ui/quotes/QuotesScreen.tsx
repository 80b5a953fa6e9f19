import { FileText } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { isQuoteOver } from '../../common/selling/quote-status'
import type { ResultOf } from '../../main/program/channels'
import { useDebouncedValue } from '../pos/screen/use-debounced-value'
import { Button } from '../shell/kit/buttons/Button'
import { moneyText } from '../shell/kit/fields/money-text'
import { SearchInput } from '../shell/kit/fields/SearchInput'
import { Head } from '../shell/kit/figures/Head'
import { Tag } from '../shell/kit/figures/Tag'
import { EmptyState } from '../shell/kit/lists/EmptyState'
import { Pagination } from '../shell/kit/lists/Pagination'
import { type Column, Table } from '../shell/kit/lists/Table'
import { Notice, type NoticeType } from '../shell/kit/notices/Notice'
import { useRequest } from '../shell/request'
import { formatDate } from '../shell/tables/dates'
import { quoteStatusChoices } from '../shell/tables/sale/quotes'

type Quote = ResultOf<'quotes:list'>['rows'][number]

const tones: Record<Quote['status_tone'], NoticeType | undefined> = {
  muted: undefined,
  warning: 'warning',
  info: 'info',
  success: 'success',
  danger: 'error',
}

const isOver = ({ status, sale_id }: Quote) => Boolean(sale_id) || isQuoteOver(status)

/** The shop's proposals; one that was accepted goes to the till from here. */
export function QuotesScreen() {
  // TODO(quotes): writing a quote here, its history, its paper and its messages.
  const navigate = useNavigate()
  const [search, setSearch] = useState('')
  const [status, setStatus] = useState('all')
  const [page, setPage] = useState(1)
  const text = useDebouncedValue(search, 200)
  const found = useRequest('quotes:list', { search: text, status, page, pageSize: 20 })
  const charge = ({ id }: Quote) => navigate(`/pdv?quote=${id}&action=pay`)

  const columns: Column<Quote>[] = [
    {
      key: 'customer',
      label: 'Cliente',
      like: 'Cliente da proposta',
      cell: quote => (
        <span className="two">
          {quote.customer_name}
          <small className="quiet">
            {quote.quote_number} • {quote.title}
          </small>
        </span>
      ),
    },
    { key: 'created', label: 'Criado em', cell: quote => formatDate(quote.created_at) },
    { key: 'valid', label: 'Válido até', cell: quote => formatDate(quote.valid_until) },
    {
      key: 'status',
      label: 'Situação',
      cell: quote => <Tag type={tones[quote.status_tone]}>{quote.status_label}</Tag>,
    },
    { key: 'total', label: 'Total', number: true, cell: quote => <b>{moneyText(quote.total)}</b> },
    {
      key: 'charge',
      label: '',
      number: true,
      cell: quote =>
        !isOver(quote) && (
          <Button look="ghost" onClick={() => charge(quote)}>
            Cobrar
          </Button>
        ),
    },
  ]
  return (
    <main className="work">
      <Head
        level={1}
        title="Orçamentos"
        below="Um orçamento não movimenta estoque nem dinheiro. Ele vira venda quando é cobrado no caixa."
      />
      <div className="tools">
        <SearchInput
          label="Buscar orçamento"
          placeholder="Número, cliente ou título"
          autoFocus
          value={search}
          onChange={value => {
            setSearch(value)
            setPage(1)
          }}
        />
        <select
          className="input"
          aria-label="Situação"
          value={status}
          onChange={event => {
            setStatus(event.target.value)
            setPage(1)
          }}
        >
          <option value="all">Todas as situações</option>
          {quoteStatusChoices.map(({ code, label }) => (
            <option key={code} value={code}>
              {label}
            </option>
          ))}
        </select>
      </div>
      <Notice of={found} />
      <Table
        columns={columns}
        rows={found.data?.rows}
        rowKey={quote => quote.id}
        empty={
          <EmptyState
            icon={FileText}
            title="Nenhum orçamento"
            text="Monte a venda no caixa e salve-a na etapa Orçamento do pagamento."
          />
        }
      />
      {found.data && found.data.total > 0 && (
        <Pagination
          page={found.data.page}
          pages={found.data.pages}
          pageSize={found.data.pageSize}
          total={found.data.total}
          loading={found.busy}
          onPage={setPage}
        />
      )}
    </main>
  )
}
