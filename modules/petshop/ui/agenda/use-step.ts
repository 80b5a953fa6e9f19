import { useRef } from 'react'
import { comingUp } from '../../../../ui/shell/double-press'
import { useSteps } from '../frame/use-steps'

/** Steps of somebody's booking. The second half of a double press is never the next one. */
export function useStep(name: string, reread: () => Promise<void>) {
  const { busy, step } = useSteps(name)
  const tooEarly = useRef((): boolean => false)
  return {
    busy: busy !== '',
    step(send: () => Promise<unknown>, told: string) {
      if (tooEarly.current()) return
      step('step', async () => {
        await send()
        await reread()
        tooEarly.current = comingUp()
        return told
      })
    },
  }
}
