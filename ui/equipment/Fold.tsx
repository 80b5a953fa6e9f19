import '../shell/kit/record/record.css'
import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Icon } from '../shell/kit/buttons/Icon'

/** What it holds is there once it was opened. */
export function Fold({ title, children }: { title: string; children: ReactNode }) {
  const [open, setOpen] = useState(false)
  return (
    <details onToggle={event => setOpen(event.currentTarget.open)}>
      <summary>
        <b>{title}</b>
        <small />
        <Icon of={ChevronDown} />
      </summary>
      {open && <div className="record-part">{children}</div>}
    </details>
  )
}
