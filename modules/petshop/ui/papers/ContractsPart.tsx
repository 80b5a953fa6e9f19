/*
 * Lists the contracts, shows the chosen one in a column beside the list and opens the dialog for a
 * new one. Search and paging are done by the request, so the rows at hand are one page, not the
 * whole stock. The choice is held as an id and looked up in those rows, which decides between
 * `PaperColumn` and the column for nobody chosen. There is no way to edit a contract's text here,
 * just to write another.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { petStatusLabel } from '../../common/status-labels'
import type { ContractListRow } from '../../main/papers/contracts'
import { Listing } from '../frame/Listing'
import { NobodyChosen } from '../frame/Parts'
import { useFound } from '../frame/use-found'
import { useListingKeys } from '../frame/use-listing-keys'
import type { Petshop } from '../frame/use-petshop'
import { ContractDialog } from './ContractDialog'
import { type BillLine, PaperColumn } from './PaperColumn'

const columns: Column<ContractListRow>[] = [
  {
    key: 'contract',
    label: 'Contrato',
    like: 'Termo de prestação de serviços',
    // Empty parts are dropped before joining, so a contract without a pet shows its number and
    // tutor with one separator between them.
    cell: ({ title, contract_number, customer_name, pet_name }) => (
      <span className="two">
        <span>{title}</span>
        <small className="quiet">{[contract_number, customer_name, pet_name].filter(Boolean).join(' • ')}</small>
      </span>
    ),
  },
  {
    key: 'template',
    label: 'Modelo',
    cell: ({ template_version, created_at }) => (
      <span className="quiet">
        Modelo v{template_version} • criado {formatDate(created_at)}
      </span>
    ),
  },
  { key: 'status', label: 'Situação', cell: ({ status }) => petStatusLabel(status) },
]

/** What tutors agreed to. A contract never changes: its text and the version of its template are frozen. */
export function ContractsPart({ screen }: { screen: Petshop }) {
  // Search text and page go along with the request, 20 contracts to a page.
  const list = useFound(screen, { pageSize: 20 }, ({ search, page, pageSize }) =>
    rendererApi.invoke('petshop:contracts:list', { query: search, page, pageSize }),
  )
  // 0 stands for no choice, and closing the column sets it again.
  const [chosenId, choose] = useState(0)
  // Searched in the current page only. After turning the page, a chosen contract that is no longer
  // among the rows gives up its column, though its id is kept.
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  const [writing, write] = useState(false)
  // The ref in `corner` goes to whichever column is drawn, so the shortcut has one button to reach
  // at a time.
  const { search, corner } = useListingKeys(list, chosen, () => choose(0))
  // The key makes a new `PaperColumn` for another contract, so no state of the previous one, such
  // as a running step or a failure, is carried over.
  return (
    <>
      <Listing
        name="Contratos"
        className="petshop-papers"
        list={list}
        field={search}
        tools={
          <Button icon={Plus} onClick={() => write(true)}>
            Novo contrato
          </Button>
        }
        columns={columns}
        chosen={chosenId}
        onChoose={choose}
        empty={<EmptyState title="Nenhum contrato emitido" text="Contratos ficam congelados na versão assinada." />}
      />
      {chosen ? (
        <PaperColumn
          key={chosen.id}
          kind="contract"
          id={chosen.id}
          number={chosen.contract_number}
          status={chosen.status}
          title={chosen.title}
          lines={linesOf(chosen)}
          corner={corner}
          onClose={() => choose(0)}
        />
      ) : (
        <NobodyChosen screen={screen} corner={corner} onNew={() => write(true)}>
          Novo contrato
        </NobodyChosen>
      )}
      {writing && (
        <ContractDialog
          onClose={() => write(false)}
          onSaved={id => {
            // The dialog has to be closed here, as it does not close itself after saving.
            write(false)
            // A search still in force could leave the new contract out of the rows, and then it
            // could not be shown as chosen.
            list.ask({ search: '' })
            // The id may be set before the new rows arrive. Until they do, the lookup finds
            // nothing and the column for nobody chosen stays.
            choose(id)
          }}
        />
      )}
    </>
  )
}

/**
 * Dates that may be empty are tested before formatting, so an empty one is passed on as it is and
 * never reaches the formatter. For a contract without a signer, the joined name and document come
 * out as an empty text.
 */
const linesOf = (contract: ContractListRow): BillLine[] => [
  ['Tutor', contract.customer_name],
  ['Pet', contract.pet_name],
  ['Modelo', `v${contract.template_version}`],
  ['Início', contract.starts_on && formatDate(contract.starts_on)],
  ['Vencimento', contract.expires_on && formatDate(contract.expires_on)],
  ['Assinado por', [contract.signature_name, contract.signature_document].filter(Boolean).join(' • ')],
  ['Assinado em', contract.signed_at && formatDateTimeShort(contract.signed_at)],
]
