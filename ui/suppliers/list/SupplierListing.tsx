/*
 * Draws the searchable table of suppliers with a row of totals below it. A changed search goes
 * through the list's ask, and the answer comes back in the same list object, from which PagedTable
 * takes the rows and Sums the summary. Which supplier is chosen belongs to the caller: the
 * component gets its id and reports choosing and opening through callbacks.
 */
import { Plus, Truck } from 'lucide-react'
import type { ReactNode, RefObject } from 'react'
import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import type { SupplierOverviewRow } from '../../../main/stock/suppliers/types'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { ListSearch } from '../../shell/kit/lists/ListSearch'
import type { Column } from '../../shell/kit/lists/Table'
import { formatDate } from '../../shell/words/dates'
import { formatPhone } from '../../shell/words/formats'
import { phoneOf } from '../contact'
import type { Suppliers } from './lists'
import { PagedTable } from './PagedTable'

/** What tells him from others of his name, and what he sells. */
export const identityOf = ({ corporate_name, document, category }: Partial<SupplierOverviewRow>): string =>
  [textOf(corporate_name) || documentText(document), textOf(category)].filter(Boolean).join(' • ')

/**
 * Built once outside the component, so that each render hands the table the same array.
 */
const columns: Column<SupplierOverviewRow>[] = [
  {
    key: 'name',
    label: 'Fornecedor',
    like: 'Uma distribuidora qualquer',
    // identityOf drops empty parts before joining, so a lone category stands without a bullet, and
    // an empty result becomes a dash.
    cell: supplier => (
      <span className="two">
        <span title={supplier.name}>{supplier.name}</span>
        <small className="quiet">{identityOf(supplier) || '—'}</small>
      </span>
    ),
  },
  {
    key: 'contact',
    label: 'Contato',
    like: '(11) 00000-0000',
    // The e-mail wins over the contact's name; the words for no contact appear when both are
    // empty, even if a phone stands above them.
    cell: supplier => (
      <span className="two">
        <span>{formatPhone(phoneOf(supplier))}</span>
        <small className="quiet">{supplier.email || supplier.contact_name || 'Sem contato'}</small>
      </span>
    ),
  },
  {
    key: 'last',
    label: 'Última compra',
    like: '00/00/0000',
    cell: ({ last_purchase }) => formatDate(last_purchase),
  },
  {
    key: 'bought',
    label: 'Total comprado',
    number: true,
    cell: ({ purchase_total }) => moneyText(purchase_total),
  },
  {
    key: 'owed',
    label: 'A pagar',
    number: true,
    // Only a debt above zero is bold: 150 shows as a bold amount, while 0 or less reads as a quiet
    // zero.
    cell: ({ open_payables }) =>
      open_payables > 0 ? <b>{moneyText(open_payables)}</b> : <span className="quiet">{moneyText(0)}</span>,
  },
]

/** From whom the shop buys, the latest first. */
export function SupplierListing({
  list,
  field,
  chosen,
  onChoose,
  onOpen,
  onNew,
}: {
  list: Suppliers
  field: RefObject<HTMLInputElement | null>
  chosen: number
  onChoose(supplier: SupplierOverviewRow): void
  onOpen(supplier: SupplierOverviewRow): void
  /**
   * Left out, there is no button for a new supplier.
   */
  onNew?(): void
}) {
  const { query, ask, load, loading, error } = list
  return (
    <section className="listing supplier-list" aria-label="Fornecedores">
      <header className="tools">
        <ListSearch
          field={field}
          label="Pesquisar fornecedores"
          placeholder="Nome, CNPJ, categoria ou contato..."
          clearLabel="Limpar pesquisa"
          value={query.search}
          onChange={search => ask({ search })}
          answered={!loading && !error}
          onGo={load}
        />
        {onNew && (
          <Button icon={Plus} aria-label="Novo fornecedor" title="Novo fornecedor" onClick={onNew}>
            <span data-extra>Novo fornecedor</span>
          </Button>
        )}
      </header>
      <PagedTable
        list={list}
        columns={columns}
        chosen={chosen}
        onChoose={onChoose}
        onOpen={onOpen}
        empty={
          <EmptyState
            icon={Truck}
            title="Nenhum fornecedor encontrado"
            text={query.search ? 'Tente outro nome, documento ou telefone.' : 'Cadastre o primeiro para começar.'}
          />
        }
        sums={<Sums of={list} />}
      />
    </section>
  )
}

/** Of all whom the search found. */
function Sums({ of: { found, loading } }: { of: Suppliers }) {
  // Undefined until an answer has come, so all four figures begin as dashes.
  const summary = found?.summary
  // Only null and undefined become a dash: ?? lets a count of 0 through, where || would hide it.
  const sum = (name: string, text: ReactNode) => (
    <div>
      <dt>{name}</dt>
      <dd>{text ?? '—'}</dd>
    </div>
  )
  // Undefined takes the attribute off the element when nothing loads; false would be written out
  // as text.
  return (
    <dl aria-busy={loading || undefined}>
      {sum('Fornecedores ativos', summary?.active_count)}
      {sum('Compras registradas', summary?.purchase_count)}
      {sum('Total comprado', summary && moneyText(summary.purchase_total))}
      {sum('A pagar', summary && moneyText(summary.open_payables))}
    </dl>
  )
}
