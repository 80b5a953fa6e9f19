import { useRef, useState } from 'react'

/** About as many as a screen shows. */
const page = 10

/** One entry of a list is marked for Enter. The arrow keys move the mark while somebody types. */
export function useMarkedEntry(count: number) {
  const [at, mark] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  function move(step: number) {
    const to = Math.max(0, Math.min(count - 1, at + step))
    mark(to)
    list.current?.querySelectorAll('button')[to]?.scrollIntoView({ block: 'nearest' })
  }
  const keys = {
    ArrowDown: () => move(1),
    ArrowUp: () => move(-1),
    PageDown: () => move(page),
    PageUp: () => move(-page),
  }
  return { at, mark, list, keys }
}
