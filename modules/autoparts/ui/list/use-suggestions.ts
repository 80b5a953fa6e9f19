import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import { errorMessage } from '../../../../ui/shell/error-message'
import { suggesting } from '../../../../ui/shell/kit/choices/Suggestions'
import { notify } from '../../../../ui/shell/kit/notices/notify'

type Search<Row> = {
  /** What stands in the field. */
  text: string
  find(text: string): Promise<readonly Row[]>
  onPick(row: Row): void
}

const typingPauseMs = 170

/**
 * What is found under a field while somebody types, and what its keys do. Enter takes what answers this very text: a
 * scanner presses it before that is there.
 */
export function useSuggestions<Row>(search: Search<Row>) {
  const text = search.text.trim()
  const [found, setFound] = useState<{ text: string; rows: readonly Row[] }>()
  const [active, point] = useState(0)
  const [waiting, wait] = useState(false)
  const listId = useId()
  const answered = found?.text === text
  const rows = found?.rows ?? []
  const current = useRef(search)
  current.current = search

  useEffect(() => {
    wait(false)
    if (!text) return setFound(undefined)
    let isLatest = true
    const timer = setTimeout(async () => {
      try {
        const rows = await current.current.find(text)
        if (!isLatest) return
        setFound({ text, rows })
        point(0)
      } catch (failure) {
        if (isLatest) notify(errorMessage(failure), 'error')
      }
    }, typingPauseMs)
    return () => {
      isLatest = false
      clearTimeout(timer)
    }
  }, [text])

  // Of several nobody has seen yet none is meant.
  useEffect(() => {
    if (!waiting || !answered) return
    wait(false)
    const [only, other] = found.rows
    if (only && !other) current.current.onPick(only)
  }, [waiting, answered, found])

  function onKeyDown(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (!text || event.ctrlKey || (!step && event.key !== 'Enter')) return
    event.preventDefault()
    event.stopPropagation()
    if (step) point(Math.max(0, Math.min(rows.length - 1, active + step)))
    else if (!answered) wait(true)
    else if (rows[active]) search.onPick(rows[active])
  }

  return {
    /** Undefined until the first answer. */
    rows: found?.rows,
    /** Others in the place of those that were found for this text. */
    replace(rows: readonly Row[]) {
      setFound(known => (known?.text === text ? { text, rows } : known))
      point(0)
    },
    field: { ...suggesting(listId, rows.length > 0, active), onKeyDown },
    list: { id: listId, active, onPoint: point, onPick: search.onPick },
  }
}
