import type { ReactNode } from 'react'

/** Title of a part of a page, with the little line above or below it; what can be done stands at the right. */
export function Head({
  title,
  above,
  below,
  level = 2,
  children,
}: {
  title: ReactNode
  above?: ReactNode
  below?: ReactNode
  level?: 1 | 2
  children?: ReactNode
}) {
  const Title = `h${level}` as const
  return (
    <header className="head">
      {above && <small>{above}</small>}
      <Title>{title}</Title>
      {below && <p>{below}</p>}
      {children}
    </header>
  )
}
