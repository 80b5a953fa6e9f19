import type { ComponentProps } from 'react'
import { Field } from '../../shell/kit/fields/Field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'

/** The PIN of somebody who may allow a return. Refused, it is typed anew over the old one; all else stays as it was. */
export const AuthorizationPin = ({
  label,
  ...pin
}: Omit<ComponentProps<'input'>, 'ref'> & {
  label: string
  /** What the last try was told about a PIN; empty when it was about something else. */
  refusal: string
}) => (
  <Field label={label} full>
    <PinInput495 name="pin" pattern="[0-9]*" autoComplete="off" minLength={4} {...pin} />
  </Field>
)
