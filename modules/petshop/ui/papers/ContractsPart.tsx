import { Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { usePush } from '../../../../ui/shell/layout/live/use-push'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import { petStatusLabel } from '../../common/status-labels'
import type { ContractListRow } from '../../main/papers/contracts'
import { PartsMenu, Resting } from '../frame/Parts'
import type { Petshop } from '../frame/use-petshop'
import { ContractDialog } from './ContractDialog'
import { Listing } from './Listing'
import { type BillLine, PaperColumn } from './PaperColumn'

const columns: Column<ContractListRow>[] = [
  {
    key: 'contract',
    label: 'Contrato',
    like: 'Termo de prestação de serviços',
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
  const list = usePagedList({ search: '', page: 1, pageSize: 20 }, ({ search, page, pageSize }) =>
    rendererApi.invoke('petshop:contracts:list', { query: search, page, pageSize }),
  )
  usePush('petshop:changed', list.load)
  const [chosenId, choose] = useState(0)
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  const [writing, write] = useState(false)
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    search,
    next: corner,
    turn: { page: list.query.page, pages: list.pages, go: page => list.ask({ page }) },
    onClear: () => choose(0),
  })
  useSearchFocus([list.rows, chosen], search)
  return (
    <>
      <Listing
        name="contratos"
        list={list}
        field={search}
        tools={
          <>
            <Button icon={Plus} onClick={() => write(true)}>
              Novo contrato
            </Button>
            <PartsMenu screen={screen} />
          </>
        }
        columns={columns}
        chosen={chosenId}
        onChoose={choose}
        empty={
          <EmptyState title="Nenhum contrato emitido" text="Contratos ficam congelados na versão assinada." />
        }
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
        <>
          <Resting screen={screen} />
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => write(true)}>
            Novo contrato
          </NextStep>
        </>
      )}
      {writing && (
        <ContractDialog
          onClose={() => write(false)}
          onSaved={id => {
            write(false)
            list.ask({ search: '' })
            choose(id)
          }}
        />
      )}
    </>
  )
}

const linesOf = (contract: ContractListRow): BillLine[] => [
  ['Tutor', contract.customer_name],
  ['Pet', contract.pet_name],
  ['Modelo', `v${contract.template_version}`],
  ['Início', contract.starts_on && formatDate(contract.starts_on)],
  ['Vencimento', contract.expires_on && formatDate(contract.expires_on)],
  ['Assinado por', [contract.signature_name, contract.signature_document].filter(Boolean).join(' • ')],
  ['Assinado em', contract.signed_at && formatDateTimeShort(contract.signed_at)],
]
