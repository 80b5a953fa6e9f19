import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useRun } from '../../../../ui/shell/use-run'
import type { RepairOptions } from '../../main/records'

/** What the shop takes in and looks at. Changed from inside an order, it holds for those that follow. */
export function useOptions(known: RepairOptions) {
  const [options, setOptions] = useState(known)
  const { busy, run } = useRun()
  return {
    ...options,
    busy: !!busy,
    /** True once it is stored. */
    save: (change: Partial<RepairOptions>, told: string) =>
      run('options', async () => {
        setOptions(await rendererApi.invoke('technical:options:save', { ...options, ...change }))
        notify(told)
        return true
      }),
  }
}

export type ShopOptions = ReturnType<typeof useOptions>
