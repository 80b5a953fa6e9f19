/*
 * Lists the incoming invoices as a table with a search box and a period filter above it. The query
 * lives in the list object passed in, not here: the search, the dates and the page size each send
 * just their own part of it through ask, and the table reads from the same object. An active
 * period also appears as a removable filter, so it stays visible while the popup is closed.
 * Choosing and opening a row are left to the parent.
 */
import { ReceiptText } from 'lucide-react'
import { type RefObject, useState } from 'react'
import type { StoredInvoiceRow } from '../../../main/invoices/archive/types'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { ListSearch } from '../../shell/kit/lists/ListSearch'
import { PageSizeField } from '../../shell/kit/lists/PageSizeField'
import { SetFilters } from '../../shell/kit/lists/SetFilters'
import type { Column } from '../../shell/kit/lists/Table'
import { formatIsoDate } from '../../shell/words/dates'
import { documentOf, entryOf, isManual, issuedOn, numberText, senderOf, seriesText } from '../invoice/facts'
import type { Invoices } from './lists'
import { PagedTable } from './PagedTable'

/**
 * Kept outside the component, so the array stays the same one from render to render. Most cells
 * set a main value over a quieter second line, worked out by the helpers in facts.
 */
const columns: Column<StoredInvoiceRow>[] = [
  {
    key: 'number',
    label: 'Nota',
    like: 'NF 000000',
    cell: invoice => (
      <span className="two">
        <span>{numberText(invoice)}</span>
        <small className="quiet">
          {isManual(invoice) && <span className="waits">Manual • </span>}
          {seriesText(invoice)}
        </small>
      </span>
    ),
  },
  {
    key: 'supplier',
    label: 'Fornecedor',
    like: 'Uma distribuidora qualquer',
    // The title repeats the name so that a shortened one can be read in full on hover. A dash
    // fills the second line when there is no document.
    cell: invoice => (
      <span className="two">
        <span title={senderOf(invoice)}>{senderOf(invoice)}</span>
        <small className="quiet">{documentOf(invoice) || '—'}</small>
      </span>
    ),
  },
  { key: 'issued', label: 'Emissão', like: '00/00/0000', cell: issuedOn },
  {
    key: 'entered',
    label: 'Lançamento',
    like: '00/00/0000',
    // The day isn't always a date: an imported invoice without a code shows "Anterior" over "sem
    // código", while a manual one shows the day it was created.
    cell: invoice => {
      const { day, code } = entryOf(invoice)
      return (
        <span className="two">
          <span>{day}</span>
          <small className="quiet">{code}</small>
        </span>
      )
    },
  },
  {
    key: 'total',
    label: 'Total',
    number: true,
    // Only exactly 1 takes the singular, so an empty invoice reads "0 itens".
    cell: ({ total, item_count }) => (
      <span className="two">
        <b>{moneyText(total)}</b>
        <small className="quiet">{item_count === 1 ? '1 item' : `${item_count} itens`}</small>
      </span>
    ),
  },
]

/** What suppliers sent with their goods, the last issued first. */
export function InvoiceListing({
  list,
  field,
  chosen,
  onChoose,
  onOpen,
}: {
  list: Invoices
  field: RefObject<HTMLInputElement | null>
  chosen: number
  onChoose(invoice: StoredInvoiceRow): void
  onOpen(invoice: StoredInvoiceRow): void
}) {
  const { query, ask, load, loading, error } = list
  const { search, importedFrom, importedTo } = query
  // Either date alone makes a period. With neither this is an empty string, which React renders as
  // nothing, so the filter's fieldset disappears. Removing the filter clears both dates in one
  // ask. The search or a period also decides the empty text: change the filters, or enter a first
  // invoice.
  const period = importedFrom || importedTo
  return (
    <section className="listing invoice-list" aria-label="Notas de entrada">
      <header className="tools">
        <ListSearch
          field={field}
          label="Pesquisar notas de entrada"
          placeholder="Código da importação, número, chave, CNPJ ou fornecedor..."
          clearLabel="Limpar pesquisa"
          value={search}
          onChange={search => ask({ search })}
          answered={!loading && !error}
          onGo={load}
        />
        {period && (
          <fieldset className="tabs" aria-label="Filtros">
            <SetFilters
              of={[{ words: periodText(importedFrom, importedTo), without: { importedFrom: '', importedTo: '' } }]}
              onChange={ask}
            />
          </fieldset>
        )}
        <Filters list={list} />
      </header>
      <PagedTable
        list={list}
        columns={columns}
        chosen={chosen}
        onChoose={onChoose}
        onOpen={onOpen}
        empty={
          <EmptyState
            icon={ReceiptText}
            title="Nenhuma nota encontrada"
            text={search || period ? 'Altere a pesquisa ou as datas.' : 'Importe um XML ou faça um lançamento manual.'}
          />
        }
      />
    </section>
  )
}

/**
 * Leaves out the end that isn't set: a start alone gives "De …", an end alone "até …", both are
 * joined by a space.
 */
const periodText = (from: string, to: string): string =>
  [from && `De ${formatIsoDate(from)}`, to && `até ${formatIsoDate(to)}`].filter(Boolean).join(' ')

/**
 * Keeps nothing but whether the popup is open. The dates are read from the query, so removing the
 * filter outside empties these inputs too.
 */
function Filters({ list: { query, ask } }: { list: Invoices }) {
  const [open, setOpen] = useState(false)
  // Called as a plain function rather than used as a component: a component defined in here would
  // be a new type on each render, and its input would be remounted and lose focus. A date input
  // yields yyyy-mm-dd, or an empty string when cleared, which lifts that end of the period.
  const day = (label: string, name: 'importedFrom' | 'importedTo', least?: string) => (
    <Field label={label}>
      <input
        className="input"
        type="date"
        min={least}
        value={query[name]}
        onChange={event => ask({ [name]: event.target.value })}
      />
    </Field>
  )
  // The start date is the least the second input offers, but min doesn't stop an earlier date from
  // being typed, and that still reaches ask.
  return (
    <PopupPanel label="Filtros" name="Filtros de notas" className="invoice-filters" open={open} onOpen={setOpen}>
      {day('Lançada de', 'importedFrom')}
      {day('Até', 'importedTo', query.importedFrom)}
      <PageSizeField value={query.pageSize} onChange={pageSize => ask({ pageSize })} />
    </PopupPanel>
  )
}
