import { useRef, useState } from 'react'
import { errorMessage } from '../../shell/error-message'

/** What a dialog asks for on its way, one thing at a time. A refusal is told beside what was typed, which stays. */
export function useSteps<Work extends string>() {
  const [{ busy, error }, setWork] = useState({ busy: '' as Work | '', error: '' })
  // Beside the state: a second press comes before the buttons are drawn anew.
  const running = useRef(false)

  async function run(work: Work, step: () => Promise<void>): Promise<void> {
    if (running.current) return
    running.current = true
    setWork({ busy: work, error: '' })
    let error = ''
    try {
      await step()
    } catch (failure) {
      error = errorMessage(failure)
    }
    running.current = false
    setWork({ busy: '', error })
  }
  return { busy, error, run, clearError: () => setWork(({ busy }) => ({ busy, error: '' })) }
}
