import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'

/** One entry of a history: what it was and what it came to in a line, all the rest behind it. */
export const Fold = ({
  title,
  note,
  tag,
  amount,
  children,
}: {
  title: ReactNode
  note: ReactNode
  tag?: ReactNode
  amount?: ReactNode
  children: ReactNode
}) => (
  <details>
    <summary>
      <span className="two">
        <span>{title}</span>
        <small className="quiet">{note}</small>
      </span>
      {tag}
      {amount !== undefined && <b>{amount}</b>}
      <Icon of={ChevronDown} />
    </summary>
    <div className="folded">{children}</div>
  </details>
)
