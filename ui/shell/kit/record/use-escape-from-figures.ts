import { type KeyboardEvent, useRef } from 'react'

/** Escape in a figure that is being typed drops what was typed; the next one closes the editor. */
export function useEscapeFromFigures() {
  const typing = useRef<EventTarget | null>(null)
  const dropped = useRef(false)
  return {
    form: {
      onInput: (event: { target: EventTarget }) => {
        const figure = event.target instanceof HTMLInputElement && event.target.inputMode === 'decimal'
        typing.current = figure ? event.target : null
      },
      onKeyDownCapture: (event: KeyboardEvent) => {
        dropped.current = event.key === 'Escape' && typing.current === event.target
        if (dropped.current) typing.current = null
      },
      onFocus: (event: { target: EventTarget }) => {
        if (event.target !== typing.current) typing.current = null
      },
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Escape' && dropped.current) event.preventDefault()
    },
  }
}
