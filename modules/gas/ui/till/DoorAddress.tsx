/*
 * Edits the delivery address inside a details element whose summary repeats it as one line. The
 * postcode search and the plain inputs both work on the same customer object and send a changed
 * copy to onCustomer. The first missing field carries data-door-next, and the key handler on the
 * fieldset uses that mark to move the focus.
 */
import { ChevronDown } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useState } from 'react'
import type { CheckoutCustomer } from '../../../../common/selling/sale'
import { addressLine } from '../../../../ui/fiscal/sale/customer'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { Postcode526 } from '../../../../ui/shell/kit/fields/Postcode526'
import { typedText } from '../../../../ui/shell/words/typed-text'

/**
 * The first word of each pair is the key on the customer, the name of the input and the value that
 * missing is compared with, so the three must stay the same.
 */
const fields = [
  ['address', 'Rua / avenida'],
  ['number', 'Número / S/N'],
  ['complement', 'Complemento'],
  ['neighborhood', 'Bairro'],
  ['city', 'Cidade'],
  ['state', 'UF'],
  ['reference', 'Referência'],
] as const

/** As short as its field. */
const postcodeWords = { button: 'Buscar CEP', hint: 'Preenche rua, bairro e cidade.', found: 'Informe o número.' }

/** Enter goes on to what is still missing, then to the next step. It confirms nothing from here. */
function goOn(event: KeyboardEvent<HTMLElement>): void {
  // Enter in the notes textarea or on a button is not an input's, so it keeps its usual effect.
  if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return
  // Comes before the defaultPrevented test on purpose of order: even an Enter that a field inside
  // has already handled must not travel on to handlers further up.
  event.stopPropagation()
  if (event.defaultPrevented) return
  event.preventDefault()
  // Looks inside this fieldset first; with no mark there, it takes the confirm button of the
  // checkout. It moves the focus without pressing anything, and does nothing if neither exists.
  const next =
    event.currentTarget.querySelector('[data-door-next]') ?? document.querySelector('[data-checkout-confirm]')
  ;(next as HTMLElement | null)?.focus()
}

type DoorAddressProps = {
  customer: CheckoutCustomer
  /** The field that the driver would miss first. */
  missing: string | null
  disabled: boolean
  onCustomer(customer: CheckoutCustomer): void
  /** What else the driver reads on the way. */
  children?: ReactNode
}

/** Where the order goes. What is known stands in one line, and opens to be put right. */
export function DoorAddress({ customer, missing, disabled, onCustomer, children }: DoorAddressProps) {
  // Fixed at mount. If it followed missing, typing the first character into the last empty field
  // could fold the address away under the operator's hands.
  const [opensAtOnce] = useState(missing !== null)
  return (
    <details className="door-address" open={opensAtOnce}>
      <summary>
        <span className="two">
          <strong>Endereço que vai no cupom</strong>
          <small className="quiet">{addressLine(customer) || 'Ainda sem endereço'}</small>
        </span>
        <Icon of={ChevronDown} />
      </summary>
      <fieldset aria-label="Endereço que vai no cupom" onKeyDown={goOn}>
        <Postcode526
          narrow
          value={customer}
          onChange={onCustomer}
          zipKey="zipCode"
          disabled={disabled}
          words={postcodeWords}
        />
        {fields.map(([field, label]) => (
          <Field key={field} label={label}>
            <input
              className="input"
              name={field}
              autoComplete="off"
              maxLength={field === 'state' ? 2 : 160}
              data-door-next={field === missing || undefined}
              disabled={disabled}
              value={typedText(customer[field])}
              onChange={event => onCustomer({ ...customer, [field]: event.target.value })}
            />
          </Field>
        ))}
        {children}
        <small className="quiet">Ao salvar o pedido, este endereço fica no cadastro para as próximas compras.</small>
      </fieldset>
    </details>
  )
}
