import type { LucideIcon } from 'lucide-react'

/** An icon in the size and colour of the text beside it, silent for screen readers. */
export function Icon({ of: Drawing }: { of: LucideIcon }) {
  return <Drawing className="icon" aria-hidden="true" />
}
