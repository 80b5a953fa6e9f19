import { useRef, useState } from 'react'

/**
 * A figure in a line of the list: saved when it is left. What was refused stays there, marked, until it is put right; who
 * only passes through it gets the stored one back.
 */
export function useFigure(stored: number, save: (figure: number) => Promise<boolean>) {
  const [typed, setTyped] = useState<number>()
  const [refused, setRefused] = useState(false)
  // Beside the state: the field is left before the last keystroke is drawn.
  const latest = useRef<number>(undefined)

  function hold(figure: number | undefined) {
    latest.current = figure
    setTyped(figure)
    setRefused(false)
  }
  return {
    value: typed ?? stored,
    'aria-invalid': refused || undefined,
    onValueChange: (figure: number | null) => hold(figure ?? undefined),
    async onBlur() {
      const figure = latest.current
      if (figure === undefined || figure === stored) return hold(undefined)
      const isSaved = await save(figure)
      // Somebody may be typing in it again.
      if (latest.current !== figure) return
      if (isSaved) return hold(undefined)
      latest.current = undefined
      setRefused(true)
    },
  }
}
