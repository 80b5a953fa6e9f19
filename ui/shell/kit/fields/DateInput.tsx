import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { isShopDay } from '../../../../common/dates'
import { refuse, settleRefusals } from './refusal'

type DateInputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'onBlur' | 'defaultValue'> & {
  /** A month is "2026-12". */
  type?: 'date' | 'month'
  value: string
  /** Told once it is a whole date of our time, never on the way there. */
  onDate(date: string): void
}

/** On the way from 28/02 to 31/03 there is a 31/02, and before 2026 the year 202: until it is done, it stays as typed. */
export function DateInput({ type = 'date', value, onDate, ...field }: DateInputProps) {
  const input = useRef<HTMLInputElement>(null)
  const [typed, setTyped] = useState<string>()
  // A day that was chosen elsewhere, such as by "Hoje", holds over what was left here half typed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another day does.
  useEffect(() => {
    if (document.activeElement !== input.current) setTyped(undefined)
  }, [value])
  useEffect(settleRefusals)
  const limit = (day: string) => day.slice(0, type === 'month' ? 7 : 10)
  return (
    <input
      min={limit('2000-01-01')}
      max={limit('2100-12-31')}
      {...field}
      ref={input}
      type={type}
      value={typed ?? value}
      onChange={({ target }) => {
        setTyped(target.value)
        if (isShopDay(target.value)) onDate(target.value)
      }}
      onBlur={({ target }) => (target.validity.valid ? setTyped(undefined) : refuse(target))}
    />
  )
}
