import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { useShell } from '../shell/layout/shell'

export type WayProps = {
  /** A route, with what its screen is to show first. */
  to: string
  className?: string
  /** What it says in one sentence. */
  label?: string
  children: ReactNode
}

/** A figure that leads to where it comes from. For those who may not go there it is the figure alone. */
export function Way({ to, className, label, children }: WayProps) {
  const leads = useLeads()
  if (!leads(to)) return <div className={className}>{children}</div>
  return (
    <Link to={to} className={className} aria-label={label} data-dashboard-target={routeOf(to)}>
      {children}
    </Link>
  )
}

const routeOf = (to: string): string => to.split('?')[0]!

/** Whether whoever is here may go there, and there is something. */
export function useLeads(): (to: string) => boolean {
  const { menu } = useShell('menu')
  return to => menu.some(({ route }) => route === routeOf(to))
}
