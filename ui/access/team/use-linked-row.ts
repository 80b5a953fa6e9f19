import { useEffect, useRef } from 'react'
import { useSearchParams } from 'react-router'

/** "?detail=7" opens that person's record, once, as soon as the list has them. */
export function useLinkedRow<Row extends { id: number }>(rows: readonly Row[] | undefined, open: (row: Row) => void) {
  const linked = useSearchParams()[0].get('detail')
  const opened = useRef<string | null>(null)
  useEffect(() => {
    const row = rows?.find(({ id }) => String(id) === linked)
    if (!row || opened.current === linked) return
    opened.current = linked
    open(row)
  })
}
