/*
 * Lists warranty claims in a searchable table, with the chosen claim beside it and an editor for
 * new and existing ones. useRecords fetches pages through request, and the one object it returns
 * goes to both RecordsScreen and RecordTable, so the search, the count and the rows speak of the
 * same page. RecordsScreen hands the open function to the table and to the panel beside it, and
 * gives the editor its onSaved and onClose.
 */
import { ShieldCheck } from 'lucide-react'
import type { Page } from '../../../../main/frame/paging'
import { rendererApi } from '../../../../ui/shell/client'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { formatDate } from '../../../../ui/shell/words/dates'
import { warrantyStatusText } from '../../common/workshop'
import type { ListedWarranty } from '../../main/workshop/warranties/list'
import { RecordsScreen } from '../list/RecordsScreen'
import { RecordTable } from '../list/RecordTable'
import { type PageQuery, useRecords } from '../list/use-records'
import { ChosenWarranty, vehicleOf } from './ChosenWarranty'
import { WarrantyEditor } from './WarrantyEditor'

/**
 * Kept outside the component, so the array is the same on every render. The first two columns
 * stack two facts in one cell, the main one above and a quieter one below.
 */
const columns: Column<ListedWarranty>[] = [
  {
    key: 'product',
    label: 'Protocolo / produto',
    like: 'O nome de uma peça',
    // A part without a number reads, for example, "Filtro de óleo • sem código", so the line never
    // ends in a bare dot.
    cell: warranty => (
      <span className="two">
        <span>{warranty.protocol}</span>
        <small className="quiet">
          {warranty.product_name} • {warranty.part_number || 'sem código'}
        </small>
      </span>
    ),
  },
  {
    key: 'customer',
    label: 'Cliente / veículo',
    like: 'O nome de um cliente',
    // A claim without a customer name is shown as a walk-in consumer, with the same word that the
    // chosen claim uses. vehicleOf is shared with that panel too, so both describe the vehicle
    // alike.
    cell: warranty => (
      <span className="two">
        <span>{warranty.customer_name || 'Consumidor'}</span>
        <small className="quiet">{vehicleOf(warranty)}</small>
      </span>
    ),
  },
  { key: 'supplier', label: 'Fornecedor', cell: ({ supplier_name }) => supplier_name || '—' },
  { key: 'status', label: 'Status', cell: ({ status }) => <Tag>{warrantyStatusText(status)}</Tag> },
  { key: 'opened', label: 'Abertura', cell: ({ opened_at }) => formatDate(opened_at) },
]

/**
 * A stable function outside the component, so useRecords gets the same one on each render. The
 * cast only tells the compiler to expect a page; nothing is checked at run time.
 */
const request = (query: PageQuery) =>
  rendererApi.invoke('autoparts:warranties:list', query) as Promise<Page<ListedWarranty>>

/** Parts that came back, from the counter to the supplier and to their solution. */
export function AutoPartsWarrantiesPanel() {
  // Until a page is there, found is empty and the count is left out rather than shown as zero.
  const warranties = useRecords(request)
  const { found } = warranties
  return (
    <RecordsScreen
      records={warranties}
      page={found}
      search={{ label: 'Buscar garantia', placeholder: 'Protocolo, produto, cliente ou placa' }}
      count={found && `${found.total} processo(s)`}
      add="Abrir garantia"
      saved="Processo de garantia atualizado."
      resting={
        <section className="aside" aria-label="Garantias">
          <Head title="Rastreio por protocolo até o fornecedor" />
        </section>
      }
      beside={(warranty, corner, open) => <ChosenWarranty warranty={warranty} corner={corner} onOpen={open} />}
      editor={(warranty, onSaved, onClose) => (
        <WarrantyEditor warranty={warranty} onSaved={onSaved} onClose={onClose} />
      )}
    >
      {open => (
        <RecordTable
          className="parts-warranties"
          records={warranties}
          page={found}
          columns={columns}
          onOpen={open}
          empty={
            <EmptyState
              icon={ShieldCheck}
              title="Nenhum processo encontrado"
              text="Abra uma garantia quando uma peça voltar."
            />
          }
        />
      )}
    </RecordsScreen>
  )
}
