import { useEffect, useRef } from 'react'
import type { PushName } from '../../../../common/pushes'
import { rendererApi } from '../../client'

/** Hears a push of the main process as long as the component stands. */
export function usePush<Payload = unknown>(channel: PushName, hear: (payload: Payload) => void): void {
  const latest = useRef(hear)
  latest.current = hear
  useEffect(() => rendererApi.on<Payload>(channel, payload => latest.current(payload)), [channel])
}
