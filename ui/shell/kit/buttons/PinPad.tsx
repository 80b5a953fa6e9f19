import { Delete } from 'lucide-react'
import { Icon } from './Icon'

/** Figures for fingers. A press leaves the focus in the field, so that a keyboard can go on at any moment. */
export function PinPad({
  value,
  onChange,
  maxLength = 8,
  disabled,
}: {
  value: string
  onChange(value: string): void
  maxLength?: number
  disabled?: boolean
}) {
  const key = (name: string, next: string, face: React.ReactNode = name) => (
    <button
      key={name}
      type="button"
      aria-label={name}
      disabled={disabled}
      onMouseDown={event => event.preventDefault()}
      onClick={() => onChange(next.slice(0, maxLength))}
    >
      {face}
    </button>
  )
  return (
    <fieldset className="keys pad" aria-label="Teclado numérico">
      {['1', '2', '3', '4', '5', '6', '7', '8', '9'].map(digit => key(digit, value + digit))}
      {key('Limpar PIN', '', 'Limpar')}
      {key('0', `${value}0`)}
      {key('Apagar último número', value.slice(0, -1), <Icon of={Delete} />)}
    </fieldset>
  )
}
