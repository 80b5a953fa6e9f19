import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../buttons/Icon'
import { IconButton } from '../buttons/IconButton'

export type NoticeType = 'success' | 'error' | 'warning' | 'info'

export const noticeIcons: Record<NoticeType, LucideIcon> = {
  success: CircleCheck,
  error: CircleAlert,
  warning: TriangleAlert,
  info: Info,
}

export type NoticeProps = {
  type?: NoticeType
  /** Shows the error of a request or an action, as long as it has one. */
  of?: { error: string }
  children?: ReactNode
  /** Gives it a button to put it away. */
  onClose?(): void
  className?: string
}

/** A sentence that stands where it matters. Without words there is nothing to see. */
export function Notice({ of, type = of ? 'error' : 'info', children, onClose, className = '' }: NoticeProps) {
  const text = of ? of.error : children
  if (!text) return null
  const urgent = type === 'error'
  return (
    <div
      className={`notice ${type} ${className}`.trim()}
      role={urgent ? 'alert' : 'status'}
      aria-live={urgent ? 'assertive' : 'polite'}
    >
      <Icon of={noticeIcons[type]} />
      <p>{text}</p>
      {onClose && <IconButton icon={X} label="Fechar aviso" onClick={onClose} />}
    </div>
  )
}
