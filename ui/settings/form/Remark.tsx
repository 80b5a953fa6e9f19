import type { ReactNode } from 'react'

/** One quiet thing to know. */
export const Remark = ({ title, children }: { title?: ReactNode; children: ReactNode }) => (
  <p className="remark wide">
    {title && <b>{title}</b>} {children}
  </p>
)
