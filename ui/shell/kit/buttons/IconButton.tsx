import { LoaderCircle, type LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Icon } from './Icon'

export type IconButtonProps = Omit<ComponentProps<'button'>, 'children'> & {
  icon: LucideIcon
  /** What it does: read out, and shown when the pointer rests on it. */
  label: string
  busy?: boolean
  /** A small number at its corner, such as unread notices. */
  count?: number
}

export function IconButton({ icon, label, busy, count = 0, className = '', disabled, ...rest }: IconButtonProps) {
  return (
    <button
      type="button"
      title={label}
      {...rest}
      className={`icon-btn ${className}`.trim()}
      aria-label={label}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
    >
      <Icon of={busy ? LoaderCircle : icon} />
      {count > 0 && <span className="count">{count > 99 ? '99+' : count}</span>}
    </button>
  )
}
