import { useEffect, useRef } from 'react'

/** What stands beside the list is read again when its line has changed. */
export function useReloadOn(row: unknown, reload: () => void): void {
  const read = useRef(row)
  useEffect(() => {
    if (read.current === row) return
    read.current = row
    reload()
  }, [row, reload])
}
