import type { ReactNode } from 'react'

/** One line of a bill: what it is, and its figure at the right. Stands in a `dl.bill`. */
export function Line({
  name,
  hint,
  strong,
  children,
}: {
  name: ReactNode
  hint?: ReactNode
  /** A figure that one looks for, not a word to be read. */
  strong?: boolean
  children: ReactNode
}) {
  return (
    <div>
      <dt className="two">
        {name}
        {hint && <small>{hint}</small>}
      </dt>
      <dd>{strong ? <b>{children}</b> : children}</dd>
    </div>
  )
}
