import { digitsOf } from '../../../common/text'
import { Field } from '../../shell/kit/fields/Field'

export type Address = {
  zipCode?: string
  address?: string
  number?: string
  complement?: string
  neighborhood?: string
  city?: string
  state?: string
  reference?: string
}

type AddressField = [field: keyof Address, label: string, placeholder: string, clean?: (text: string) => string]

const fields: AddressField[] = [
  ['zipCode', 'CEP', '00000-000', text => digitsOf(text).slice(0, 8)],
  ['number', 'Número / S/N', 'Número'],
  ['address', 'Rua / avenida', 'Endereço do cliente'],
  ['complement', 'Complemento', 'Casa, bloco, sala...'],
  ['neighborhood', 'Bairro', ''],
  ['city', 'Cidade', ''],
  ['state', 'UF', 'SP', text => text.toLocaleUpperCase('pt-BR').slice(0, 2)],
]

type AddressFieldsProps = { value: Address; disabled?: boolean; onChange(change: Partial<Address>): void }

/** Where a customer lives. */
export const AddressFields = ({ value, disabled, onChange }: AddressFieldsProps) =>
  fields.map(([field, label, placeholder, clean = text => text]) => (
    <Field key={field} label={label}>
      <input
        className="input"
        name={field}
        autoComplete="off"
        inputMode={field === 'zipCode' ? 'numeric' : undefined}
        placeholder={placeholder}
        disabled={disabled}
        value={value[field] ?? ''}
        onChange={event => onChange({ [field]: clean(event.target.value) })}
      />
    </Field>
  ))
