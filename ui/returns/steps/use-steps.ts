import { useRef, useState } from 'react'
import { askedField, errorMessage } from '../../shell/error-message'

/** What a dialog asks for on its way, one thing at a time. A refusal is told beside what was typed, which stays. */
export function useSteps<Work extends string>() {
  const [{ busy, error, asks }, setWork] = useState({ busy: '' as Work | '', error: '', asks: '' })
  // Beside the state: a second press comes before the buttons are drawn anew.
  const running = useRef(false)

  async function run(work: Work, step: () => Promise<void>): Promise<void> {
    if (running.current) return
    running.current = true
    setWork({ busy: work, error: '', asks: '' })
    const end = { error: '', asks: '' }
    try {
      await step()
    } catch (failure) {
      Object.assign(end, { error: errorMessage(failure), asks: askedField(failure) })
    }
    running.current = false
    setWork({ busy: '', ...end })
  }
  return { busy, error, asks, run, clearError: () => setWork(({ busy }) => ({ busy, error: '', asks: '' })) }
}
