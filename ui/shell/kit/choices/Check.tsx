import type { ComponentProps, ReactNode } from 'react'

export type CheckProps = Omit<ComponentProps<'input'>, 'type' | 'onChange'> & {
  /** Radio: one of those with the same `name`. */
  type?: 'checkbox' | 'radio'
  children?: ReactNode
  /** More than two lines of words. */
  long?: boolean
  onChange?(checked: boolean): void
}

export function Check({ type = 'checkbox', children, long, onChange, ...box }: CheckProps) {
  return (
    <label className={long ? 'check long' : 'check'}>
      <input {...box} type={type} onChange={event => onChange?.(event.target.checked)} />
      {children}
    </label>
  )
}
