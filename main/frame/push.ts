import type { PushName } from '../../common/pushes'
import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'
import { state } from './state'

/** Tells the page that something changed. What was done stands, whether or not the page can hear of it. */
export function push(channel: PushName, record: unknown = {}): void {
  const window = state.mainWindow
  if (!window || window.destroyed()) return
  try {
    window.send(channel, record)
  } catch (error) {
    appendRuntimeLog(`Aviso ${channel} não enviado: ${messageOf(error)}`)
  }
}
