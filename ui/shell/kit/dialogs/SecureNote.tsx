import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../buttons/Icon'

/** Says, at the head of a protected action, what is about to happen. */
export function SecureNote({
  icon,
  title,
  danger,
  children,
}: {
  icon: LucideIcon
  title: string
  danger?: boolean
  children: ReactNode
}) {
  return (
    <div className={danger ? 'notice error secure-action-note danger' : 'notice info secure-action-note'}>
      <Icon of={icon} />
      <p>
        <strong>{title}</strong>
        <br />
        {children}
      </p>
    </div>
  )
}
