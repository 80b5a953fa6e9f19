/*
 * Lists the quotes with customer, validity, status and total, and explains an empty list. It holds
 * no state: the rows and the chosen id come from outside, and choosing or opening a row is
 * reported back through the callbacks. The search field finds the first row by this wrapper's
 * class names and the row's tabindex, so changing either breaks the jump from the field into the
 * list.
 */
import { FileText } from 'lucide-react'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { useShell } from '../../shell/layout/shell'
import { formatDate } from '../../shell/words/dates'
import { hasQuoteLapsed, quoteStatusText, quoteToneTypes } from '../../shell/words/sale/quotes'
import type { Quote } from '../editor/draft'

/**
 * Defined outside the component, so the table gets the same array on each render.
 */
const columns: Column<Quote>[] = [
  {
    key: 'customer',
    label: 'Cliente',
    like: 'Cliente da proposta',
    cell: quote => (
      <span className="two">
        {quote.customer_name}
        <small className="quiet">
          {quote.quote_number} • {quote.title || 'Orçamento'}
        </small>
      </span>
    ),
  },
  {
    key: 'valid',
    label: 'Validade',
    // A lapsed quote keeps its date and is only marked by the class.
    cell: quote => <span className={hasQuoteLapsed(quote) ? 'loss' : undefined}>{formatDate(quote.valid_until)}</span>,
  },
  {
    key: 'status',
    label: 'Status',
    // The cancelled sale is told on a second line, since the quote's own status stays visible
    // above it.
    cell: quote => (
      <span className="two">
        <Tag type={quoteToneTypes[quote.status_tone]}>{quoteStatusText(quote.status)}</Tag>
        {quote.sale_cancelled && <small className="loss">Venda cancelada</small>}
      </span>
    ),
  },
  { key: 'total', label: 'Total', number: true, cell: quote => <b>{moneyText(quote.total)}</b> },
]

export function QuoteTable({
  rows,
  busy,
  chosen,
  onChoose,
  onEdit,
  onAll,
}: {
  rows: readonly Quote[] | undefined
  busy: boolean
  /**
   * Compared with the row key, so it has to be a quote's id.
   */
  chosen: number | undefined
  onChoose(quote: Quote): void
  onEdit(quote: Quote): void
  /** Missing while all of them are asked for. */
  onAll: (() => void) | undefined
}) {
  const { deviceRole } = useShell('deviceRole')
  // A handler here means that a search or filter is on, so the text speaks of no match; without
  // one the shop has no quotes yet. On a device that is one of several, the hint about other
  // computers takes the place of both.
  const none = onAll ? 'Nenhum orçamento corresponde a esta busca.' : 'Crie o primeiro orçamento para iniciar o funil.'
  return (
    <div className="rows quotes" aria-busy={busy || undefined}>
      <Table
        columns={columns}
        rows={rows}
        rowKey={quote => quote.id}
        current={chosen}
        onRest={onChoose}
        onOpen={onEdit}
        empty={
          <EmptyState
            icon={FileText}
            title="Nenhuma proposta"
            text={
              deviceRole.isOneOfSeveral
                ? 'Cada computador guarda os orçamentos que fez. Se a proposta foi feita em outro caixa, ela está lá.'
                : none
            }
          >
            {onAll && <Button onClick={onAll}>Ver todos os orçamentos</Button>}
          </EmptyState>
        }
      />
    </div>
  )
}
