import { LoaderCircle } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { Total } from '../figures/Total'
import { Icon } from './Icon'
import { Kbd } from './Kbd'

export type NextStepProps = ComponentProps<'button'> & {
  shortcut?: string
  /** One small line under the words. */
  hint?: ReactNode
  /** The sum that it is about, to be read from the other side of the counter. */
  total?: number
  busy?: boolean | string
  danger?: boolean
}

/** The next step of a whole screen: it fills the lower right corner. */
export function NextStep({
  shortcut,
  hint,
  total,
  busy,
  danger,
  className,
  disabled,
  children,
  ...rest
}: NextStepProps) {
  return (
    <button
      type="button"
      {...rest}
      className={['next primary', total !== undefined && 'pay', danger && 'danger', className]
        .filter(Boolean)
        .join(' ')}
      disabled={disabled || !!busy}
      aria-busy={busy ? true : undefined}
    >
      <span>
        {busy && <Icon of={LoaderCircle} />}
        {typeof busy === 'string' && busy ? busy : children}
        {!busy && <Kbd>{shortcut}</Kbd>}
      </span>
      {hint && !busy && <small>{hint}</small>}
      {total !== undefined && <Total of={total} />}
    </button>
  )
}
