import { useEffect, useRef } from 'react'

const own = new Map<string, () => void>()

/** What the screen in front does itself with one of the program's keys; elsewhere the key leads to another screen. */
export const screenAction = (id: string): (() => void) | undefined => own.get(id)

export function useScreenAction(id: string, act: () => void): void {
  const latest = useRef(act)
  latest.current = act
  useEffect(() => {
    const mine = () => latest.current()
    own.set(id, mine)
    return () => {
      if (own.get(id) === mine) own.delete(id)
    }
  }, [id])
}
