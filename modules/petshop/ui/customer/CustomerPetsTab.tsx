import { PawPrint } from 'lucide-react'
import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { AssetList } from '../../../../ui/customers/editor/assets/AssetList'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import type { notify as Notify } from '../../../../ui/shell/kit/notices/notify'
import { useAction, useRequest } from '../../../../ui/shell/request'
import { formatDate } from '../../../../ui/shell/words/dates'
import { kilosText } from '../../common/kilos'
import { petStatusLabel } from '../../common/status-labels'
import type { PetListRow } from '../../main/records/pets/list'
import type { PetRecord } from '../../main/records/pets/read'
import { PetForm } from './PetForm'
import { PetHistory } from './PetHistory'
import { sexName } from './pet-fields'
import { usePetRefusal } from './use-pet-refusal'

/** The animals that a customer brings, each with its record. */
export function CustomerPetsTab({ customer, notify }: { customer: Fields; notify: typeof Notify }) {
  const customerId = idOf(customer.id)
  const refusal = usePetRefusal()
  const { data, error, reload } = useRequest('petshop:pets:list', { customerId, page: 1, pageSize: 100 })
  const [edited, setEdited] = useState<PetListRow | 'new'>()
  const [opened, setOpened] = useState<PetRecord>()
  const open = useAction('petshop:pet:get', setOpened)

  return (
    <>
      <Head
        title={`Animais e prontuários de ${textOf(customer.name)}`}
        below={refusal || 'Cachorro, gato, hamster e outras espécies vinculados ao mesmo tutor do checkout e fiado.'}
      >
        {!refusal && <Button onClick={() => setEdited('new')}>Cadastrar animal</Button>}
      </Head>
      <AssetList
        rows={data?.rows}
        error={error}
        onRetry={reload}
        loading="Carregando animais…"
        empty={{
          icon: PawPrint,
          title: 'Nenhum animal cadastrado para este tutor',
          text: 'Cadastre o animal aqui e use o mesmo vínculo no atendimento e checkout.',
        }}
        shown={pet => ({ name: pet.name, about: aboutPet(pet), icon: PawPrint })}
        history="Prontuário completo"
        busy={open.busy}
        onHistory={({ id }) => open({ id })}
        onEdit={!refusal && setEdited}
      />
      {edited && (
        <PetForm
          pet={edited === 'new' ? undefined : edited}
          customerId={customerId}
          onClose={() => setEdited(undefined)}
          onSaved={() => {
            setEdited(undefined)
            reload()
            notify('Pet vinculado ao tutor, checkout, agenda, fiado e prontuário.')
          }}
        />
      )}
      {opened && <PetHistory of={opened} onClose={() => setOpened(undefined)} />}
    </>
  )
}

function aboutPet({ species, breed, sex, birth_date, current_weight, weight, active }: PetListRow): string {
  const kilos = current_weight ?? weight
  return [
    !active && petStatusLabel('inactive'),
    species || 'Animal',
    breed || 'sem raça informada',
    sexName(sex),
    birth_date && `Nascimento ${formatDate(birth_date)}`,
    kilos > 0 && kilosText(kilos),
  ]
    .filter(Boolean)
    .join(' • ')
}
