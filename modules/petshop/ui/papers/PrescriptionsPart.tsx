import { Plus } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { useRequest } from '../../../../ui/shell/request'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { petStatusLabel } from '../../common/status-labels'
import type { PrescriptionListRow } from '../../main/papers/prescriptions'
import { Listing } from '../frame/Listing'
import { NobodyChosen } from '../frame/Parts'
import { useListingKeys } from '../frame/use-listing-keys'
import type { Petshop } from '../frame/use-petshop'
import { useWholeList } from '../frame/use-whole-list'
import { PaperColumn } from './PaperColumn'
import { PrescriptionDialog } from './PrescriptionDialog'

const columns: Column<PrescriptionListRow>[] = [
  {
    key: 'prescription',
    label: 'Receita',
    like: 'Receita veterinária',
    cell: ({ title, prescription_number, pet_name, customer_name }) => (
      <span className="two">
        <span>{title}</span>
        <small className="quiet">
          {prescription_number} • {pet_name} • Tutor {customer_name}
        </small>
      </span>
    ),
  },
  {
    key: 'veterinarian',
    label: 'Médico-veterinário',
    cell: ({ veterinarian_name, veterinarian_crmv, version }) => (
      <span className="two">
        <span>{veterinarian_name}</span>
        <small className="quiet">
          CRMV {veterinarian_crmv} • v{version}
        </small>
      </span>
    ),
  },
  { key: 'status', label: 'Situação', cell: ({ status }) => petStatusLabel(status) },
]

/** What a veterinarian prescribed. Whoever changes a treatment issues a new prescription. */
export function PrescriptionsPart({ screen }: { screen: Petshop }) {
  const list = useWholeList(screen, useRequest('petshop:prescriptions:list', {}), row => [
    row.title,
    row.prescription_number,
    row.pet_name,
    row.customer_name,
    row.veterinarian_name,
  ])
  const [chosenId, choose] = useState(0)
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  const [writing, write] = useState(false)
  const { search, corner } = useListingKeys(list, chosen, () => choose(0))
  return (
    <>
      <Listing
        name="Veterinário"
        className="petshop-papers"
        list={list}
        field={search}
        tools={
          <Button icon={Plus} onClick={() => write(true)}>
            Nova receita
          </Button>
        }
        columns={columns}
        chosen={chosenId}
        onChoose={choose}
        empty={
          <EmptyState
            title="Nenhuma receita emitida"
            text="A emissão exige permissão específica, CRMV e gera documento versionado com hash."
          />
        }
      />
      {chosen ? (
        <PaperColumn
          key={chosen.id}
          kind="prescription"
          id={chosen.id}
          number={chosen.prescription_number}
          status={chosen.status}
          title={chosen.title}
          lines={[
            ['Pet', chosen.pet_name],
            ['Tutor', chosen.customer_name],
            ['Médico-veterinário', chosen.veterinarian_name],
            ['CRMV', chosen.veterinarian_crmv],
            ['Emitida', chosen.issued_at && formatDateTimeShort(chosen.issued_at)],
            ...chosen.medications.map(
              ({ name, dose, frequency, duration }) =>
                [name, [dose, frequency, duration].filter(Boolean).join(', ') || '—'] as const,
            ),
          ]}
          corner={corner}
          onClose={() => choose(0)}
        >
          {chosen.instructions && <p className="petshop-words">{chosen.instructions}</p>}
        </PaperColumn>
      ) : (
        <NobodyChosen screen={screen} corner={corner} onNew={() => write(true)}>
          Nova receita
        </NobodyChosen>
      )}
      {writing && (
        <PrescriptionDialog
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
