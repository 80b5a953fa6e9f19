/*
 * Lists the animals page by page beside a column for the chosen one. The search and page go to the
 * list request, and a chosen row's id goes to PetColumn, which fetches the full record itself.
 * With nobody chosen, the column offers to register a new animal, as does the button above the
 * list.
 */
import { Plus } from 'lucide-react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { kilosText } from '../../common/kilos'
import { petStatusLabel } from '../../common/status-labels'
import type { PetListRow } from '../../main/records/pets/list'
import { Listing } from '../frame/Listing'
import { NobodyChosen } from '../frame/Parts'
import { useFound } from '../frame/use-found'
import { useListingKeys } from '../frame/use-listing-keys'
import { type Petshop, useChosen } from '../frame/use-petshop'
import { PetColumn } from './PetColumn'

/**
 * A current weight of 0 counts as none and falls back to the other: 0 and 12 give 12. If neither
 * holds anything, the cell says that there is no weight.
 */
const weightOf = ({ current_weight, weight }: PetListRow) => current_weight || weight

/**
 * Stands outside the component, so the list gets the same array at each render.
 */
const columns: Column<PetListRow>[] = [
  {
    key: 'pet',
    label: 'Pet',
    like: 'Rex, cachorro sem raça',
    cell: ({ name, species, breed }) => (
      <span className="two">
        <span>{name}</span>
        <small className="quiet">
          {species || 'Pet'} • {breed || 'Sem raça'}
        </small>
      </span>
    ),
  },
  {
    key: 'tutor',
    label: 'Tutor',
    like: 'Uma pessoa com o seu nome',
    cell: ({ customer_name }) => (
      <span className="two">
        <span>{customer_name}</span>
      </span>
    ),
  },
  {
    key: 'weight',
    label: 'Peso',
    number: true,
    // Being inactive has no column of its own, so it is told under the weight.
    cell: pet => {
      const weight = weightOf(pet)
      return (
        <span className="two">
          <span>{weight ? kilosText(weight) : 'Sem peso'}</span>
          {!pet.active && <small className="quiet">{petStatusLabel('inactive')}</small>}
        </span>
      )
    },
  },
]

/** The animals that come here. */
export function PetsPart({ screen }: { screen: Petshop }) {
  // The list calls the typed words search, while the request expects query; the other page values
  // go through as they are.
  const list = useFound(screen, { pageSize: 20 }, ({ search, ...page }) =>
    rendererApi.invoke('petshop:pets:list', { ...page, query: search }),
  )
  // 0 stands for nobody chosen, both as the default and when the keys clear the choice below.
  const [chosen = 0, choose] = useChosen(screen, 'pets')
  const { search, corner } = useListingKeys(list, chosen, () => choose(0))

  const add = () => screen.open({ kind: 'pet' })
  // The key makes React mount a new column for each animal, so that no state of the one before is
  // carried over. Whichever column is drawn gets the corner ref.
  return (
    <>
      <Listing
        name="Pets"
        list={list}
        field={search}
        tools={
          <Button icon={Plus} onClick={add}>
            Novo pet
          </Button>
        }
        columns={columns}
        chosen={chosen}
        onChoose={choose}
        onOpen={({ id }) => screen.open({ kind: 'pet', id })}
        empty={<EmptyState title="Nenhum pet encontrado" text="Use o botão acima para começar." />}
      />
      {chosen ? (
        <PetColumn key={chosen} screen={screen} id={chosen} corner={corner} />
      ) : (
        <NobodyChosen screen={screen} corner={corner} onNew={add}>
          Novo pet
        </NobodyChosen>
      )}
    </>
  )
}
