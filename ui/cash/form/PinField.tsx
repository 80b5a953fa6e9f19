import type { ReactNode } from 'react'
import { Field } from '../../shell/kit/fields/Field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'

/** The personal PIN that allows what the form does. */
export function PinField({
  name,
  label,
  placeholder,
  hint,
  autoFocus,
}: {
  name: string
  label: ReactNode
  placeholder?: string
  hint?: ReactNode
  autoFocus?: boolean
}) {
  return (
    <Field label={label} hint={hint}>
      <PinInput495
        name={name}
        inputMode="numeric"
        pattern="[0-9]*"
        autoComplete="one-time-code"
        minLength={4}
        maxLength={8}
        required
        placeholder={placeholder}
        autoFocus={autoFocus}
      />
    </Field>
  )
}

export const digitsIn = (values: FormData, name: string): string => String(values.get(name) ?? '').replace(/\D/g, '')
export const isPin = (digits: string): boolean => digits.length >= 4 && digits.length <= 8
