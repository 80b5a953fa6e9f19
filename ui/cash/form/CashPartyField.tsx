/*
 * Asks who received the money and leaves the answer in the surrounding form, where partyOf reads
 * it back once that form is sent. The chosen kind decides which field is mounted: a free name for
 * 'other', otherwise a record lookup named after the kind, such as supplierId. The person picked
 * is held here, so changing the kind has to drop it.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import type { PartyKind } from '../../../common/selling/cash'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { type LookupRecord, RecordLookupField } from '../../shell/kit/fields/RecordLookupField'
import { Head } from '../../shell/kit/figures/Head'
import { people } from './people-lookup'

const kinds: { value: PartyKind; label: string }[] = [
  { value: 'other', label: 'Avulso' },
  { value: 'customer', label: 'Cliente' },
  { value: 'supplier', label: 'Fornecedor' },
  { value: 'vendor', label: 'Vendedor' },
  { value: 'employee', label: 'Funcionário' },
]

/** Who got the money: a person of the records, or any name. The form carries one of them. */
export function CashPartyField() {
  const [kind, setKind] = useState<PartyKind>('other')
  const [person, setPerson] = useState<LookupRecord | null>(null)

  return (
    <section className="cash-party">
      <Head title="Quem recebeu?" below="Vincule o cadastro para identificar o destino nos relatórios." />
      <Segmented
        label="Tipo de destinatário"
        choices={kinds}
        value={kind}
        onChange={next => {
          // The person must go together with the kind: a customer kept after the switch to
          // 'supplier' would be handed to the field named supplierId.
          setKind(next)
          setPerson(null)
        }}
      />
      {kind === 'other' ? (
        <input
          className="input"
          name="counterpartyName"
          aria-label="Destinatário avulso"
          placeholder="Nome do destinatário, cofre, banco…"
          maxLength={160}
          autoComplete="off"
        />
      ) : (
        <RecordLookupField
          key={kind}
          of={people[kind]}
          name={`${kind}Id`}
          label="Destinatário"
          required
          value={person}
          onChange={setPerson}
        />
      )}
    </section>
  )
}

/** What the form carries of it, for the request. */
export function partyOf(values: FormData) {
  // Number(null) is 0, so a field that is not in the form gives null, as does text that is no
  // number; '12' gives 12.
  const id = (kind: string) => Number(values.get(`${kind}Id`)) || null
  return {
    counterpartyName: textOf(values.get('counterpartyName')),
    customerId: id('customer'),
    supplierId: id('supplier'),
    vendorId: id('vendor'),
    employeeId: id('employee'),
  }
}
