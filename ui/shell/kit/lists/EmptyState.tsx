import { Inbox, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../buttons/Icon'

/** Nothing here, or nothing came: why, and what to do. */
export function EmptyState({
  icon = Inbox,
  title = 'Nenhum registro',
  text = 'Cadastre o primeiro item para começar.',
  children,
}: {
  icon?: LucideIcon
  title?: ReactNode
  text?: ReactNode
  /** What one can do about it, usually a button. */
  children?: ReactNode
}) {
  return (
    <div className="empty">
      <Icon of={icon} />
      <b>{title}</b>
      {text && <p>{text}</p>}
      {children}
    </div>
  )
}
