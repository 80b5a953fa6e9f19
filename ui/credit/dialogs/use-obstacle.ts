import { useEffect, useRef } from 'react'
import { notify } from '../../shell/kit/notices/notify'

/** What a dialog is about cannot be read: it says why, and goes. */
export function useObstacle({ data, error }: { data: unknown; error: string }, onClose: () => void): void {
  const close = useRef(onClose)
  close.current = onClose
  const obstacle = data ? '' : error
  useEffect(() => {
    if (!obstacle) return
    notify(obstacle, 'error')
    close.current()
  }, [obstacle])
}
