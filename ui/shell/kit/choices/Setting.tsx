import { Lock } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../buttons/Icon'

/** One line of a settings screen: what it does, and its control. */
export function Setting({
  title,
  hint,
  wide,
  changed,
  locked,
  children,
}: {
  title: ReactNode
  hint?: ReactNode
  /** Over the whole width, for a rule that concerns everything or needs more words. */
  wide?: boolean
  /** Not saved yet: marked in the margin. */
  changed?: boolean
  /** Decided elsewhere; the control is there to be read. */
  locked?: boolean
  /** The control: an `.input`, or a checkbox with the role of a switch. */
  children: ReactNode
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children.
    <label className={wide ? 'setting wide' : 'setting'} data-changed={changed || undefined}>
      <span className="two">
        {title}
        {hint && <small>{hint}</small>}
      </span>
      {locked ? (
        <span className="check">
          <Icon of={Lock} />
          {children}
        </span>
      ) : (
        children
      )}
    </label>
  )
}
