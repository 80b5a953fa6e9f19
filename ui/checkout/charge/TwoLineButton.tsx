import type { ComponentProps } from 'react'

/** A button that says under its name what it takes. */
export const TwoLineButton = ({
  small,
  className = '',
  children,
  ...button
}: ComponentProps<'button'> & { small: string }) => (
  <button type="button" {...button} className={`btn ${className}`.trim()}>
    <span className="two">
      {children}
      <small>{small}</small>
    </span>
  </button>
)
