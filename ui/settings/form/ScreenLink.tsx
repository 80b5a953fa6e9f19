import type { ReactNode } from 'react'
import { useShell } from '../../shell/layout/shell'

/** Leads to a screen; not there where the screen is not. */
export function ScreenLink({ to, children }: { to: string; children: ReactNode }) {
  const { menu } = useShell('menu')
  if (!menu.some(({ route }) => route === to)) return null
  return (
    <a className="btn" href={`#${to}`}>
      {children}
    </a>
  )
}
