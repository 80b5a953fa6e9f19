import { useLayoutEffect, useRef } from 'react'
import { dismissToast, useToast } from './notify'
import { Toast } from './Toast'

/** Less than this between the title and the first button is no room for a sentence. */
const leastRoom = 400

/** Where `notify` speaks: over the head of the screen, where it covers no work. Drawn once by the layout. */
export function Toasts() {
  const toast = useToast()
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const { current } = place
    if (!toast || !current) return
    putBesideTitle(current)
    // Buttons come with what is known, and another screen has another head.
    const observer = new MutationObserver(() => putBesideTitle(current))
    observer.observe(document.body, { childList: true, subtree: true, characterData: true })
    return () => observer.disconnect()
  }, [toast])
  return (
    <div className="toasts" ref={place}>
      <Toast toast={toast} onClose={dismissToast} />
    </div>
  )
}

/** Between the title of the screen and the buttons of its head; under the head where they leave too little. */
function putBesideTitle({ style }: HTMLElement): void {
  const title = document.querySelector('.frame > .bar > h1')
  const from = title?.getBoundingClientRect().right ?? 0
  const to = title?.nextElementSibling?.getBoundingClientRect().left ?? 0
  const fits = to - from >= leastRoom
  style.setProperty('--middle', fits ? `${(from + to) / 2}px` : '')
  style.setProperty('--room', fits ? `${to - from - 16}px` : '')
  style.setProperty('--down', title && !fits ? `${title.parentElement!.getBoundingClientRect().bottom}px` : '')
}
