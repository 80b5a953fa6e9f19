import { type ReactNode, useLayoutEffect, useRef } from 'react'

export type Choice<Value> = { value: Value; label: ReactNode; disabled?: boolean }

/** One of a few, all in sight: a period, a filter. */
export function Segmented<Value extends string | number>({
  label,
  choices,
  value,
  onChange,
}: {
  label: string
  choices: readonly Choice<Value>[]
  value: Value
  onChange(value: NoInfer<Value>): void
}) {
  const row = useRef<HTMLFieldSetElement>(null)
  // Where there is no room for all of them, the chosen one stands in the middle.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another one is pressed then.
  useLayoutEffect(() => {
    const pressed = row.current?.querySelector('[aria-pressed="true"]')
    if (row.current && pressed) row.current.scrollLeft += middleOf(pressed) - middleOf(row.current)
  }, [value])
  return (
    <fieldset ref={row} className="tabs" aria-label={label}>
      {choices.map(choice => (
        <button
          key={choice.value}
          type="button"
          aria-pressed={choice.value === value}
          disabled={choice.disabled}
          onClick={() => onChange(choice.value)}
        >
          {choice.label}
        </button>
      ))}
    </fieldset>
  )
}

function middleOf(element: Element): number {
  const { left, width } = element.getBoundingClientRect()
  return left + width / 2
}
