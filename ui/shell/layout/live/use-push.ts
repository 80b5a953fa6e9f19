import { useEffect, useRef } from 'react'
import type { Pushes, PushName } from '../../../../main/frame/push'
import { rendererApi } from '../../client'

/** Hears a push of the main process as long as the component stands. */
export function usePush<Name extends PushName>(channel: Name, hear: (record: Pushes[Name]) => void): void {
  const latest = useRef(hear)
  latest.current = hear
  useEffect(() => rendererApi.on(channel, record => latest.current(record)), [channel])
}
