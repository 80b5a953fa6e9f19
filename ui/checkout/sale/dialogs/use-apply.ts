import { type KeyboardEvent, useRef, useState } from 'react'
import { errorMessage } from '../../../shell/error-message'

/** Runs what a dialog confirms. Success closes the dialog from there; a failure stays in it, to be put right. */
export function useApply<Answer>(apply: (answer: Answer) => Promise<unknown>) {
  const [state, setState] = useState({ busy: false, error: '' })
  // Beside the state: a second Enter comes before the screen is drawn again.
  const running = useRef(false)

  async function run(answer: Answer, fallback: string): Promise<void> {
    if (running.current) return
    running.current = true
    setState({ busy: true, error: '' })
    let error = ''
    try {
      await apply(answer)
    } catch (failure) {
      error = errorMessage(failure, fallback)
    }
    running.current = false
    setState({ busy: false, error })
  }
  return { ...state, run }
}

/** What was pressed already: Enter has no use there. */
const chosen = '[aria-pressed="true"], [aria-current]'

/**
 * Enter sends the form from every field and from what was just chosen, also from one that is left by Enter; not where a field
 * has a use for it.
 */
export function submitOnEnter(event: KeyboardEvent): void {
  const plain = event.key === 'Enter' && !event.shiftKey && !event.ctrlKey && !event.altKey && !event.metaKey
  if (!plain || event.defaultPrevented || (event.target as Element).closest(`button:not(${chosen})`)) return
  event.preventDefault()
  if (!event.repeat) event.currentTarget.querySelector('form')?.requestSubmit()
}
