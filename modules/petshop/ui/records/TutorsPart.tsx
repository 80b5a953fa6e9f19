import { Plus } from 'lucide-react'
import { phoneText } from '../../../../common/text'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import type { TutorListRow } from '../../main/records/tutors/list'
import { Listing } from '../frame/Listing'
import { NobodyChosen } from '../frame/Parts'
import { useFound } from '../frame/use-found'
import { useListingKeys } from '../frame/use-listing-keys'
import { type Petshop, useChosen } from '../frame/use-petshop'
import { TutorColumn } from './TutorColumn'

const columns: Column<TutorListRow>[] = [
  {
    key: 'tutor',
    label: 'Tutor',
    like: 'Uma pessoa com o seu nome',
    cell: ({ name, whatsapp, phone, email }) => (
      <span className="two">
        <span>{name}</span>
        <small className="quiet">
          {[phoneText(whatsapp || phone) || 'Sem telefone', email].filter(Boolean).join(' • ')}
        </small>
      </span>
    ),
  },
  {
    key: 'pets',
    label: 'Pets',
    like: '2 pet(s): Rex, Luna',
    cell: ({ pet_count, pet_names }) => (
      <span className="two">
        <span>
          {pet_count} pet(s): {pet_names || '—'}
        </span>
      </span>
    ),
  },
]

/** Whoever brings an animal. Somebody new is found here once there is one; until then the column leads on to it. */
export function TutorsPart({ screen }: { screen: Petshop }) {
  const list = useFound(screen, { pageSize: 20 }, ({ search, ...page }) =>
    rendererApi.invoke('petshop:tutors:list', { ...page, query: search }),
  )
  const [chosen = 0, choose] = useChosen(screen, 'tutors')
  const { search, corner } = useListingKeys(list, chosen, () => choose(0))

  const add = () => screen.open({ kind: 'tutor' })
  return (
    <>
      <Listing
        name="Tutores"
        list={list}
        field={search}
        tools={
          <Button icon={Plus} onClick={add}>
            Novo tutor
          </Button>
        }
        columns={columns}
        chosen={chosen}
        onChoose={choose}
        onOpen={({ id }) => screen.open({ kind: 'tutor', id })}
        empty={
          <EmptyState title="Nenhum tutor encontrado" text="Quem é cadastrado aparece aqui com o seu primeiro pet." />
        }
      />
      {chosen ? (
        <TutorColumn key={chosen} screen={screen} id={chosen} corner={corner} />
      ) : (
        <NobodyChosen screen={screen} corner={corner} onNew={add}>
          Novo tutor
        </NobodyChosen>
      )}
    </>
  )
}
