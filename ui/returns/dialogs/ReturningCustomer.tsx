import { UserRoundPlus } from 'lucide-react'
import { people } from '../../cash/form/people-lookup'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { type LookupRecord, RecordLookupField } from '../../shell/kit/fields/RecordLookupField'
import { useAction } from '../../shell/request'

/** Two letters at least, and no number: that would be somebody's phone or document. */
const isName = (words: string) => /\p{L}.*\p{L}/u.test(words) && !/\d/.test(words)

/** Who brings it back. A stranger gets their money, too: a name is enough. */
export function ReturningCustomer({
  value,
  onChange,
}: {
  value: LookupRecord | null
  onChange(customer: LookupRecord | null): void
}) {
  const register = useAction('checkout:customer-save', ({ id, name }) => onChange({ id, name }))
  return (
    <RecordLookupField
      of={people.customer}
      label="Cliente da devolução"
      required
      value={value}
      onChange={onChange}
      missing={name =>
        isName(name) && (
          <MenuEntry
            icon={UserRoundPlus}
            small={register.error}
            disabled={register.busy}
            // The next key belongs where the name was typed.
            onMouseDown={event => event.preventDefault()}
            onClick={() => register({ name })}
          >
            Cadastrar “{name}”
          </MenuEntry>
        )
      }
    />
  )
}
