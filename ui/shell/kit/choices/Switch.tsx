import type { ComponentProps, ReactNode } from 'react'

type Box = Omit<ComponentProps<'input'>, 'type' | 'onChange'> & { children?: ReactNode; onChange?(on: boolean): void }

/** On or off, at once. The words are part of the target. */
export function Switch({ children, onChange, ...box }: Box) {
  return (
    <label className="check">
      {/* biome-ignore lint/a11y/useAriaPropsForRole: a checkbox says itself whether it is on. */}
      <input {...box} type="checkbox" role="switch" onChange={event => onChange?.(event.target.checked)} />
      {children}
    </label>
  )
}
