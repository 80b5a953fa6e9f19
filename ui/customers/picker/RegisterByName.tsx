import { UserRoundPlus } from 'lucide-react'
import { isValidCpfCnpj } from '../../../common/documents'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import type { LookupRecord } from '../../shell/kit/fields/RecordLookupField'
import { useAction } from '../../shell/request'

/** Two letters at least. Many are known by their house, as "Maria do 302"; more digits are a phone or a document. */
const isName = (words: string) =>
  /\p{L}.*\p{L}/u.test(words) && words.replace(/\D/g, '').length < 5 && !isValidCpfCnpj(words)

/** Stands in a lookup that found nobody: a stranger is registered by what was typed there, and is chosen. */
export function RegisterByName({ name, onChange }: { name: string; onChange(customer: LookupRecord): void }) {
  const register = useAction('checkout:customer-save', ({ id, name }) => onChange({ id, name }))
  return (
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
  )
}
