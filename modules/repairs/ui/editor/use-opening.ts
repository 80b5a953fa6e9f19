import { useCallback, useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { RepairOptions, RepairOrder } from '../../main/records'

type Opened = { key: number; options: RepairOptions; order: RepairOrder | undefined }

/** Which order stands in the editor. Of two that are opened quickly, the second one counts. */
export function useOpening() {
  const [opened, show] = useState<Opened>()
  const latest = useRef(0)
  useEffect(
    () => () => {
      latest.current++
    },
    [],
  )

  const open = useCallback(async (id?: number) => {
    const key = ++latest.current
    try {
      const [options, order] = await Promise.all([
        rendererApi.invoke('technical:options:get'),
        id ? rendererApi.invoke('technical:orders:detail', { id }) : undefined,
      ])
      if (key === latest.current) show({ key, options, order })
    } catch (failure) {
      if (key === latest.current) notify(errorMessage(failure), 'error')
    }
  }, [])

  const close = useCallback(() => {
    latest.current++
    show(undefined)
  }, [])
  return { opened, open, close }
}
