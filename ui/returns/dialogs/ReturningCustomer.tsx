import { people } from '../../cash/form/people-lookup'
import { RegisterByName } from '../../customers/picker/RegisterByName'
import { type LookupRecord, RecordLookupField } from '../../shell/kit/fields/RecordLookupField'

/** Who brings it back. A stranger gets their money, too: a name is enough. */
export function ReturningCustomer({
  value,
  onChange,
}: {
  value: LookupRecord | null
  onChange(customer: LookupRecord | null): void
}) {
  return (
    <RecordLookupField
      of={people.customer}
      label="Cliente da devolução"
      required
      value={value}
      onChange={onChange}
      missing={name => <RegisterByName name={name} onChange={onChange} />}
    />
  )
}
