import { LogOut } from 'lucide-react'
import type { ReactNode } from 'react'
import { IconButton } from '../../shell/kit/buttons/IconButton'

/** The page of somebody who has not entered yet: which account this is, and the way out of it. */
export function GateFrame({
  account,
  logoutLabel = 'Sair da conta',
  onLogout,
  busy,
  start,
  children,
}: {
  account: string
  logoutLabel?: string
  onLogout(): void
  busy?: boolean
  /** At the left of the head. */
  start?: ReactNode
  children: ReactNode
}) {
  return (
    <div className="frame">
      <header className="bar gate-bar">
        {start}
        <p className="two end">
          <small className="quiet">CONTA CONECTADA</small>
          <strong>{account}</strong>
        </p>
        <IconButton icon={LogOut} label={logoutLabel} disabled={busy} onClick={onLogout} />
      </header>
      {children}
    </div>
  )
}
