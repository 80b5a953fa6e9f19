import type { Fields } from '../../../../common/fields'
import { Head } from '../figures/Head'
import { Field } from './Field'
import { Postcode526 } from './Postcode526'

/** Where a customer lives, by the names that the checkout uses. A record may have other fields beside them. */
export type QuickAddress = {
  zipCode?: string
  address?: string
  number?: string
  complement?: string
  neighborhood?: string
  city?: string
  /** The municipality's number, which a fiscal document asks for. It comes with the postcode. */
  cityCode?: string
  state?: string
  reference?: string
}

export type QuickAddressProps<R extends QuickAddress> = {
  value: R
  /** Receives the whole record with the change. */
  onChange(record: R): void
  disabled?: boolean
}

type Typed = Exclude<keyof QuickAddress, 'zipCode' | 'cityCode'>
const fields: [field: Typed, label: string, more?: { full?: true; clean?(text: string): string }][] = [
  ['address', 'Rua / avenida', { full: true }],
  ['number', 'Número / S/N'],
  ['complement', 'Complemento'],
  ['neighborhood', 'Bairro'],
  ['city', 'Cidade'],
  ['state', 'UF', { clean: text => text.toLocaleUpperCase('pt-BR').slice(0, 2) }],
  ['reference', 'Referência', { full: true }],
]

/** The address of a customer who is registered on the way: all of it may stay empty. */
export const QuickAddress527 = <R extends QuickAddress>({ value, onChange, disabled }: QuickAddressProps<R>) => (
  <fieldset className="fields wide" aria-label="Endereço do cliente" disabled={disabled}>
    <Head title="Endereço do cliente · opcional" />
    <Postcode526<R & Fields> value={value} onChange={onChange} zipKey="zipCode" disabled={disabled} />
    {fields.map(([field, label, more]) => (
      <Field key={field} label={label} full={more?.full}>
        <input
          className="input"
          name={field}
          autoComplete="off"
          value={value[field] ?? ''}
          onChange={event => onChange({ ...value, [field]: more?.clean?.(event.target.value) ?? event.target.value })}
        />
      </Field>
    ))}
    <small className="quiet wide">Fica salvo no cadastro e disponível nas próximas compras.</small>
  </fieldset>
)
