import { LoaderCircle, type LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Icon } from './Icon'
import { Kbd } from './Kbd'

export type ButtonProps = ComponentProps<'button'> & {
  /** `primary` is the next step: one per screen or dialog. `ghost` is quiet. */
  look?: 'primary' | 'plain' | 'ghost'
  /** There is no way back from what it does. */
  danger?: boolean
  /** Works on it and cannot be pressed; a text stands in for the label meanwhile. */
  busy?: boolean | string
  icon?: LucideIcon
  /** A second line: what it takes, or what stays. */
  small?: string
  shortcut?: string
}

export function Button({
  look = 'plain',
  danger,
  busy,
  icon,
  small,
  shortcut,
  className,
  disabled,
  children,
  ...rest
}: ButtonProps) {
  const words = typeof busy === 'string' && busy ? busy : children
  const filled = look === 'primary' || danger
  return (
    <button
      type="button"
      {...rest}
      className={['btn', filled ? 'primary' : look === 'ghost' && 'ghost', danger && 'danger', className]
        .filter(Boolean)
        .join(' ')}
      disabled={disabled || !!busy}
      aria-busy={busy ? true : undefined}
    >
      {busy ? <Icon of={LoaderCircle} /> : icon && <Icon of={icon} />}
      {small ? (
        <span className="two">
          {words}
          <small>{small}</small>
        </span>
      ) : (
        words
      )}
      <Kbd>{shortcut}</Kbd>
    </button>
  )
}
