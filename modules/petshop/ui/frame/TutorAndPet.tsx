import { useEffect } from 'react'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { customerLookup } from '../../../../ui/customers/picker/customer-lookup'
import { RecordLookupField } from '../../../../ui/shell/kit/fields/RecordLookupField'
import { RecordField, SelectField } from '../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../ui/shell/kit/record/record'
import { useRequest } from '../../../../ui/shell/request'
import type { PetListRow } from '../../main/records/pets/list'
import type { Tutor } from './use-petshop'

const tutors = { ...customerLookup, placeholder: 'Nome, telefone ou CPF/CNPJ' }

/** Who brings the animal, among all customers. Writes `customerId` and `customerName`, and forgets the former one's pet. */
export function TutorField({ tutor, full }: { tutor?: Tutor; full?: boolean }) {
  const { record, edit } = useRecord()
  const id = idOf(record.customerId)
  const name = textOf(record.customerName) || (tutor?.id === id ? tutor.name : undefined)
  return (
    <RecordField name="customerId" label="Tutor" full={full}>
      <RecordLookupField
        of={tutors}
        name="customerId"
        label="Tutor"
        value={id ? { id, name } : null}
        onChange={found =>
          edit({ customerId: found ? idOf(found.id) : '', customerName: found?.name ?? '', petId: '', petIds: [] })
        }
      />
    </RecordField>
  )
}

/** Undefined as long as they are not known, or nobody is chosen. */
function useKnownPets(customerId: unknown): PetListRow[] | undefined {
  const id = idOf(customerId)
  const { data, busy, error } = useRequest('petshop:pets:list', {
    customerId: id || -1,
    active: 1,
    page: 1,
    pageSize: 100,
  })
  // After a failure those of the former tutor are still there.
  return id && !busy && !error ? data?.rows : undefined
}

/** The tutor's animals that still come here. Those of somebody who was chosen before are nobody's choice any more. */
export const usePetsOf = (customerId: unknown): PetListRow[] => useKnownPets(customerId) ?? []

const choose = 'Selecione'

/** A tutor, then one of their animals. Writes `customerId`, `customerName` and `petId` into the record around it. */
export function TutorAndPet({
  tutor,
  anyPet = choose,
}: {
  /** Who was chosen before the form opened. */
  tutor?: Tutor
  /** What no pet means, where one can do without. */
  anyPet?: string
}) {
  const { record, edit } = useRecord()
  const pets = useKnownPets(record.customerId)
  // Where there is nothing to choose, nobody has to.
  const only = anyPet === choose && pets?.length === 1 ? String(pets[0]!.id) : ''
  useEffect(() => {
    if (only) edit(record => (textOf(record.petId) ? record : { ...record, petId: only }))
  }, [only, edit])
  return (
    <>
      <TutorField tutor={tutor} />
      <SelectField
        name="petId"
        label="Pet"
        hint={pets?.length === 0 && !textOf(record.petId) && 'Este tutor ainda não tem pet: cadastre-o em "Pets".'}
        options={[['', anyPet], ...petOptions(pets ?? [], record)]}
      />
    </>
  )
}

/** While the tutor's animals are on their way, the chosen one is known by its name alone. */
function petOptions(pets: readonly PetListRow[], { petId, petName }: Fields): (readonly [string, string])[] {
  const options = pets.map(
    ({ id, name, species }) => [String(id), [name, species].filter(Boolean).join(' • ')] as const,
  )
  const chosen = textOf(petId)
  const isListed = !chosen || options.some(([id]) => id === chosen)
  return isListed ? options : [...options, [chosen, textOf(petName) || '…'] as const]
}
