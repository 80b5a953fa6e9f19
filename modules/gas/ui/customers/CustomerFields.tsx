import type { ComponentProps } from 'react'
import type { Fields } from '../../../../common/fields'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { Postcode526 } from '../../../../ui/shell/kit/fields/Postcode526'
import { typedText } from '../../../../ui/shell/words/typed-text'

type Input = Pick<ComponentProps<'input'>, 'type' | 'maxLength' | 'required'> & { full?: boolean }

const fields: [name: string, label: string, input: Input][] = [
  ['name', 'Nome completo *', { full: true, required: true }],
  ['phone', 'Telefone / WhatsApp com DDD *', { type: 'tel', required: true }],
  ['address', 'Rua / avenida *', { full: true, required: true }],
  ['number', 'Número ou S/N *', { required: true }],
  ['complement', 'Complemento', {}],
  ['neighborhood', 'Bairro *', { required: true }],
  ['city', 'Cidade *', { required: true }],
  ['state', 'UF *', { maxLength: 2, required: true }],
  ['reference', 'Ponto de referência', { full: true, maxLength: 300 }],
]

/** The code of a town belongs to its name. */
const withoutCode = (name: string) => (name === 'city' || name === 'state') && { city_code: '' }

/** Who gets the goods, and where. */
export const CustomerFields = <Customer extends Fields>({
  value,
  onChange,
}: {
  value: Customer
  onChange(customer: NoInfer<Customer>): void
}) => (
  <>
    <Postcode526 value={value} onChange={onChange} />
    {fields.map(([name, label, { full, ...input }]) => (
      <Field key={name} label={label} full={full}>
        <input
          className="input"
          name={name}
          autoComplete="off"
          maxLength={160}
          {...input}
          value={typedText(value[name])}
          onChange={event => onChange({ ...value, ...withoutCode(name), [name]: event.target.value })}
        />
      </Field>
    ))}
  </>
)
