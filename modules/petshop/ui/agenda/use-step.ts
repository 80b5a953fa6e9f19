import { useRef } from 'react'
import { comingUp } from '../../../../ui/shell/double-press'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { Petshop } from '../frame/use-petshop'

/** Steps of a booking. The second half of a double press is never the next one. */
export function useStep({ run }: Petshop, reread: () => Promise<void>) {
  const tooEarly = useRef((): boolean => false)
  return (send: () => Promise<unknown>, told: string) => {
    if (tooEarly.current()) return
    run('step', async () => {
      await send()
      notify(told)
      await reread()
      tooEarly.current = comingUp()
    })
  }
}
