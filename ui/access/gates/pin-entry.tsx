import { Keyboard } from 'lucide-react'
import { type ComponentProps, useRef, useState } from 'react'
import { digitsOf } from '../../../common/text'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { PinPad } from '../../shell/kit/buttons/PinPad'
import { Field } from '../../shell/kit/fields/Field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'

const longestPin = 8

/** The PIN fields of one form, typed or tapped: they share a keypad, which writes into the field used last. */
export function usePinEntry<Name extends string>(...names: [Name, ...Name[]]) {
  const [pins, setPins] = useState(() => Object.fromEntries(names.map(name => [name, ''])) as Record<Name, string>)
  const [active, setActive] = useState<Name>(names[0])
  const [keypad, setKeypad] = useState(() => matchMedia('(pointer: coarse)').matches)
  const fields = useRef<Partial<Record<Name, HTMLInputElement | null>>>({})

  const write = (name: Name, value: string) =>
    setPins(before => ({ ...before, [name]: digitsOf(value).slice(0, longestPin) }))

  return {
    pins,
    clear() {
      for (const name of names) write(name, '')
      fields.current[names[0]]?.focus()
    },
    /** For whatever else was done on the screen: the next key belongs to the PIN again. */
    resume: () => fields.current[active]?.focus(),
    field: (name: Name): AccessPinProps => ({
      name,
      ref: (input: HTMLInputElement | null) => {
        fields.current[name] = input
      },
      value: pins[name],
      onChange: event => write(name, event.target.value),
      onFocus: () => setActive(name),
      keypad,
      onKeypad: () => {
        setKeypad(!keypad)
        fields.current[name]?.focus()
      },
    }),
    pad: keypad && (
      <PinPad
        value={pins[active]}
        maxLength={longestPin}
        onChange={value => {
          write(active, value)
          fields.current[active]?.focus()
        }}
      />
    ),
  }
}

type AccessPinProps = ComponentProps<'input'> & { keypad: boolean; onKeypad(): void }

/** A PIN of 4 to 8 digits, with a button that calls up the keypad for fingers. */
export function AccessPIN519({ label, keypad, onKeypad, ...field }: AccessPinProps & { label: string }) {
  return (
    <div className="pin-with-keypad">
      <Field label={label}>
        <PinInput495 {...field} className="large" pattern="[0-9]*" minLength={4} required placeholder="••••" />
      </Field>
      <IconButton
        icon={Keyboard}
        tabIndex={-1}
        label={keypad ? 'Ocultar teclado numérico' : 'Usar teclado numérico'}
        aria-expanded={keypad}
        onMouseDown={event => event.preventDefault()}
        onClick={onKeypad}
      />
    </div>
  )
}
