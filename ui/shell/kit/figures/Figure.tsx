import type { ReactNode } from 'react'

/** One of the `.figures`: what it counts, the count, and a quiet line under it. */
export const Figure = ({ name, hint, children }: { name: ReactNode; hint?: ReactNode; children: ReactNode }) => (
  <div>
    <small>{name}</small>
    <b>{children}</b>
    {hint && <small>{hint}</small>}
  </div>
)
