import { useEffect, useRef, useState } from 'react'
import { MoneyInput, type MoneyInputProps } from '../../shell/kit/fields/MoneyInput'

export type MoneyFieldProps = Omit<MoneyInputProps<number>, 'value' | 'onValueChange' | 'emptyValue'> & {
  name: string
  /** Followed until somebody types: it may arrive later than the field. */
  defaultValue?: unknown
}

/** An amount that a form reads when it is sent. Emptied, it is 0; a `required` one must be typed, even a 0. */
export function MoneyField({ defaultValue = 0, readOnly, ...field }: MoneyFieldProps) {
  const [typed, setTyped] = useState<number | null>(null)
  const input = useRef<HTMLInputElement>(null)

  // Focused while it could not be typed into yet: now the typing begins, with the amount selected.
  useEffect(() => {
    if (readOnly || input.current !== document.activeElement) return
    input.current?.blur()
    input.current?.focus()
  }, [readOnly])

  return (
    <MoneyInput
      aria-required
      placeholder="0,00"
      {...field}
      ref={input}
      readOnly={readOnly}
      value={typed ?? (Number(defaultValue) || 0)}
      emptyValue={0}
      onValueChange={value => setTyped(value)}
    />
  )
}
