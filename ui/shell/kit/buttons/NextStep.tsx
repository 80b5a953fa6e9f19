import { LoaderCircle } from 'lucide-react'
import type { ComponentProps, MouseEvent, ReactNode } from 'react'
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

/**
 * The next step of a whole screen: it fills the lower right corner. The second half of a double click was meant for the
 * button that stood there before, such as a form's "Salvar": it presses nothing, and leaves the focus where one writes.
 */
export function NextStep({
  shortcut,
  hint,
  total,
  busy,
  danger,
  className,
  disabled,
  onClick,
  children,
  ...rest
}: NextStepProps) {
  const onFirstPress = (event: MouseEvent<HTMLButtonElement>) =>
    event.detail < 2 ? onClick?.(event) : event.preventDefault()
  return (
    <button
      type="button"
      {...rest}
      onMouseDown={event => event.detail > 1 && event.preventDefault()}
      onClick={onFirstPress}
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
