import { type ReactNode, useLayoutEffect, useState } from 'react'
import { createPortal } from 'react-dom'

/** The place in the head that a screen fills. */
export const besideTitle = 'beside-title'

/** What a screen of many parts puts beside its title: the way from one to the other takes no room from the work. */
export function BesideTitle({ children }: { children: ReactNode }) {
  const [place, setPlace] = useState<Element | null>(null)
  // The head may be drawn in the same moment as the screen.
  useLayoutEffect(() => setPlace(document.getElementById(besideTitle)), [])
  return place && createPortal(children, place)
}
