/** Holds the place of a text that is coming, as long as the given one. */
export function Skeleton({ children }: { children: string }) {
  return (
    <span className="skeleton" aria-hidden="true">
      {children}
    </span>
  )
}
