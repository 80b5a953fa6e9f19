import { type ComponentProps, useState } from 'react'
import { isShopDay } from '../../../../common/dates'

type DateInputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'onBlur' | 'defaultValue'> & {
  /** A month is "2026-12". */
  type?: 'date' | 'month'
  value: string
  /** Told once it is a whole date of our time, never on the way there. */
  onDate(date: string): void
}

/** On the way from 28/02 to 31/03 there is a 31/02, and before 2026 the year 202: until it is done, it stays as typed. */
export function DateInput({ type = 'date', value, onDate, ...field }: DateInputProps) {
  const [typed, setTyped] = useState<string>()
  return (
    <input
      {...field}
      type={type}
      value={typed ?? value}
      onChange={({ target }) => {
        setTyped(target.value)
        if (isShopDay(target.value)) onDate(target.value)
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}
