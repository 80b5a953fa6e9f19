import './documents.css'
import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'

/** What a machine said, for those who can read it: folded until somebody asks. */
export function TechnicalText({
  summary,
  hint,
  text,
  children,
}: {
  summary: string
  hint?: string
  text: string
  /** What can be done with it. */
  children?: ReactNode
}) {
  return (
    <div className="fiscal-said">
      <details>
        <summary>
          <span className="two">
            {summary}
            {hint && <small className="quiet">{hint}</small>}
          </span>
          <Icon of={ChevronDown} />
        </summary>
        <pre>{text}</pre>
      </details>
      {children}
    </div>
  )
}
