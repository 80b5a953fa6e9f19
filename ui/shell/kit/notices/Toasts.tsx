import { useLayoutEffect, useRef, useState } from 'react'
import { FoldedNotice } from './FoldedNotice'
import { dismissToast, holdToast, useToast } from './notify'
import { Toast } from './Toast'

/** Less than this is no room for a sentence. */
const leastRoom = 260
/** As much as a sentence needs at most. */
const mostRoom = 544
/** A notice is as high as the head of a screen or a dialog. */
const headHeight = 56
const gap = 8

/** Where `notify` speaks: in the head of what lies on top, beside its title, where it covers no work. Drawn once by the layout. */
export function Toasts() {
  const toast = useToast()
  const place = useRef<HTMLDivElement>(null)
  const [room, setRoom] = useState(mostRoom)
  useLayoutEffect(() => {
    const { current } = place
    if (!toast || !current) return
    const put = () => {
      const { left, top, width } = freePlace()
      Object.assign(current.style, { left: `${left}px`, top: `${top}px`, width: `${width}px` })
      setRoom(width)
    }
    put()
    // Buttons come with what is known, and another screen or dialog has another head.
    const observer = new MutationObserver(put)
    observer.observe(document.body, { childList: true, subtree: true, characterData: true })
    window.addEventListener('resize', put)
    return () => {
      observer.disconnect()
      window.removeEventListener('resize', put)
    }
  }, [toast])
  // A long one takes two small lines, whatever it says, and unfolds for whoever wants to read on.
  const fits = toast && toast.message.length * 8 < room - 104
  return (
    <div className="toasts" ref={place}>
      {toast && !fits ? (
        <FoldedNotice
          type={toast.type ?? 'success'}
          words={inShort(toast.message)}
          onRead={holdToast}
          onClose={dismissToast}
        >
          {toast.message}
        </FoldedNotice>
      ) : (
        <Toast toast={toast} onClose={dismissToast} />
      )}
    </div>
  )
}

/** Where there is no room for both: why it failed, not that it did. */
const inShort = (message: string) => message.replace(/^Não foi possível concluir [^:]+: /, '')

type Place = { left: number; top: number; width: number }

const centred = (from: number, to: number, top: number): Place => {
  const width = Math.min(mostRoom, to - from - 2 * gap)
  return { left: (from + to - width) / 2, top, width }
}

function freePlace(): Place {
  const dialog = [...document.querySelectorAll('.modal-backdrop > .modal')].at(-1)
  const whole = (top: number) => centred(0, innerWidth, top)
  // Over a small dialog there is only what it has put aside.
  if (dialog && dialog.getBoundingClientRect().top >= headHeight) return whole(gap / 2)
  const head = dialog ? dialog.querySelector(':scope > header') : document.querySelector('.frame > .bar')
  const title = head?.querySelector(':scope > :is(h1, h2)')
  if (!head || !title) return whole(gap / 2)
  const { top, bottom, right } = head.getBoundingClientRect()
  const edge = title.getBoundingClientRect().right
  // What rests there always may be covered for a moment.
  const others = [...head.querySelectorAll(':scope > :not(.update-notice)')]
    .map(child => child.getBoundingClientRect())
    .filter(({ left, width }) => width > 0 && left >= edge)
  return (
    widest(edge, right, others, top + gap / 2) ??
    (dialog ? null : widest(0, innerWidth, titlesAt(bottom), bottom + gap / 2)) ??
    whole(bottom + gap / 2)
  )
}

/** The widest place in a line that nothing takes, if a sentence fits there. */
function widest(from: number, to: number, taken: readonly DOMRect[], top: number): Place | null {
  let [start, end, free] = [from, from, from]
  for (const { left, right } of [...taken.toSorted((one, other) => one.left - other.left), { left: to, right: to }]) {
    if (left - free > end - start) [start, end] = [free, left]
    free = Math.max(free, right)
  }
  return end - start - 2 * gap >= leastRoom ? centred(start, end, top) : null
}

/** What a screen is called in its first line, below the head. */
const titlesAt = (top: number): DOMRect[] =>
  [...document.querySelectorAll('main .head > :is(small, h1, h2)')]
    .map(title => {
      // The element is as wide as its column.
      const words = document.createRange()
      words.selectNodeContents(title)
      return words.getBoundingClientRect()
    })
    .filter(words => words.bottom > top && words.top < top + headHeight)
