import { type ReactNode, useEffect, useRef } from 'react'
import { digitsOf } from '../../../common/text'
import { Field } from '../../shell/kit/fields/Field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'

/** The personal PIN that allows what the form does. */
export function PinField({
  name,
  label,
  placeholder,
  hint,
  autoFocus,
  refusal,
}: {
  name: string
  label: ReactNode
  placeholder?: string
  hint?: ReactNode
  autoFocus?: boolean
  /** What the form was told: whoever is still here types the PIN anew over the old one. */
  refusal?: string
}) {
  const pin = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (refusal && pin.current === document.activeElement) pin.current?.select()
  }, [refusal])
  return (
    <Field label={label} hint={hint}>
      <PinInput495
        ref={pin}
        name={name}
        pattern="[0-9]*"
        autoComplete="one-time-code"
        minLength={4}
        required
        placeholder={placeholder}
        autoFocus={autoFocus}
        // Nobody mends hidden figures: what is typed takes their place.
        onFocus={event => event.target.select()}
      />
    </Field>
  )
}

export const digitsIn = (values: FormData, name: string): string => digitsOf(values.get(name))
export const isPin = (digits: string): boolean => digits.length >= 4 && digits.length <= 8
