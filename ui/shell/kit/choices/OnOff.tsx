import type { ReactNode } from 'react'

/** The switch at the end of a setting's line. The line itself is its label. */
export function OnOff({
  name,
  on,
  disabled,
  onChange,
  children,
}: {
  name?: string
  on: boolean
  disabled?: boolean
  onChange(on: boolean): void
  /** In a word, what holds now. */
  children?: ReactNode
}) {
  return (
    <span className="check">
      {children}
      <input
        type="checkbox"
        // biome-ignore lint/a11y/useAriaPropsForRole: a checkbox says itself whether it is on.
        role="switch"
        name={name}
        checked={on}
        disabled={disabled}
        onChange={event => onChange(event.target.checked)}
      />
    </span>
  )
}
