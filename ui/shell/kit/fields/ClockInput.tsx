import type { ComponentProps } from 'react'
import { digitsOf } from '../../../../common/text'
import { typedAnew } from './PinInput495'

/** "0630" and "6:30" become "06:30" while they are typed. */
function clockWhileTyped(text: string): string {
  const digits = digitsOf(text.replace(/^(\d)\D$/, '0$1')).slice(0, 4)
  return digits.length > 2 ? `${digits.slice(0, 2)}:${digits.slice(2)}` : digits
}

/** A time of the day, always from 00:00 to 23:59: the browser's own field follows the computer's language. */
export function ClockInput({
  value,
  onChange,
  ...field
}: Omit<ComponentProps<'input'>, 'value' | 'onChange'> & { value: string; onChange(time: string): void }) {
  return (
    <input
      className="input"
      inputMode="numeric"
      placeholder="00:00"
      pattern="([01][0-9]|2[0-3]):[0-5][0-9]"
      title="Hora de 00:00 a 23:59"
      maxLength={5}
      required
      {...field}
      value={value}
      onChange={event => onChange(clockWhileTyped(event.target.value))}
      onFocus={event => event.target.select()}
      // A fifth figure behind "18:00" would be none.
      onMouseDown={typedAnew.onMouseDown}
    />
  )
}
