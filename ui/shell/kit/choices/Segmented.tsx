import type { ReactNode } from 'react'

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
  return (
    <fieldset className="tabs" aria-label={label}>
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
