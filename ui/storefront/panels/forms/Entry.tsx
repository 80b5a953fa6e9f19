import { ChevronDown } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { Icon } from '../../../shell/kit/buttons/Icon'

/** One of several in a form: folded, a line says what it holds. One that was just added begins open. */
export function Entry({
  title,
  holds,
  fresh,
  tools,
  children,
}: {
  title: ReactNode
  holds?: ReactNode
  fresh: boolean
  /** What can be done with the whole. */
  tools: ReactNode
  children: ReactNode
}) {
  const [open, setOpen] = useState(fresh)
  const entry = useRef<HTMLDetailsElement>(null)
  const begins = useRef(fresh)
  useEffect(() => {
    // On the button that added it, a blank would add another one. A name that was only proposed is typed over.
    if (begins.current) entry.current?.querySelector('input')?.select()
  }, [])
  return (
    <li className="store-entry">
      <details
        ref={entry}
        open={open}
        onToggle={event => setOpen(event.currentTarget.open)}
        // Nobody can be led to a field that is folded away.
        onInvalidCapture={event => {
          event.currentTarget.open = true
        }}
      >
        <summary>
          <Icon of={ChevronDown} />
          <b>{title}</b>
          <small className="quiet">{holds}</small>
        </summary>
        {children}
      </details>
      <span className="tools">{tools}</span>
    </li>
  )
}
