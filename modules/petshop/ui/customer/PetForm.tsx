import { type Fields, textOf } from '../../../../common/fields'
import { CustomerAssetForm } from '../../../../ui/customers/editor/assets/CustomerAssetForm'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { isChanged, type Refusal } from '../../../../ui/shell/kit/record/record'
import { emptyCustomerPet } from './blank-pet'
import { PetFields } from './PetFields'

type FormProps = { pet?: Fields; customerId: number; onClose(): void; onSaved(): void }

/** A tutor's new animal, or one that is known. What was not touched is not sent: others weigh and edit it meanwhile. */
export function PetForm({ pet, customerId, onClose, onSaved }: FormProps) {
  async function save(record: Fields, loaded: Fields): Promise<undefined> {
    const changed = Object.entries(record).filter(([name, value]) => isChanged(value, loaded[name]))
    const sent = pet ? { id: pet.id, ...Object.fromEntries(changed) } : record
    await rendererApi.invoke('petshop:pet:save', { ...sent, customer_id: customerId })
    onSaved()
  }

  function refusalOf(failure: unknown, { name }: Fields): Refusal {
    const message = errorMessage(failure)
    notify(message, 'error')
    return { message, field: textOf(name) ? undefined : 'name' }
  }

  return (
    <CustomerAssetForm
      title={pet ? `Editar ${textOf(pet.name)}` : 'Cadastrar animal'}
      eyebrow="PET SHOP • PRONTUÁRIO DO TUTOR"
      saveLabel="Salvar no prontuário"
      stored={pet}
      blank={emptyCustomerPet(customerId)}
      first="name"
      save={save}
      refusalOf={refusalOf}
      onClose={onClose}
    >
      <PetFields known={!!pet} />
    </CustomerAssetForm>
  )
}
