import type { KeyboardEvent } from 'react'
import type { Choice } from './Segmented'

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, Home: -Infinity, End: Infinity }

/** Parts of one thing, one shown at a time. The arrow keys go from tab to tab. */
export function Tabs<Value extends string | number>({
  label,
  tabs,
  value,
  onChange,
  panel,
}: {
  label: string
  tabs: readonly Choice<Value>[]
  value: Value
  onChange(value: NoInfer<Value>): void
  /** Id of what the tabs change. */
  panel?: string
}) {
  function move(event: KeyboardEvent<HTMLDivElement>) {
    const step = steps[event.key]
    if (step === undefined) return
    event.preventDefault()
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('button:not(:disabled)')]
    const at = buttons.indexOf(document.activeElement as HTMLElement) + step
    const next = buttons[Math.max(0, Math.min(buttons.length - 1, at))]
    next?.focus()
    next?.click()
  }

  return (
    <div className="tabs" role="tablist" aria-label={label} onKeyDown={move}>
      {tabs.map(tab => (
        <button
          key={tab.value}
          type="button"
          role="tab"
          aria-selected={tab.value === value}
          aria-controls={panel}
          tabIndex={tab.value === value ? 0 : -1}
          disabled={tab.disabled}
          onClick={() => onChange(tab.value)}
        >
          {tab.label}
        </button>
      ))}
    </div>
  )
}
