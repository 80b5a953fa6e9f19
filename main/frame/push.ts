import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'
import { state } from './state'

/** What the main process tells the page without being asked: each name with what it carries. The program's list fills it. */
// biome-ignore lint/suspicious/noEmptyInterface: subsystems add their own
export interface Pushes {}

export type PushName = keyof Pushes

/** A push that only says that something happened carries an empty record. */
type Carried<Name extends PushName> =
  Record<string, never> extends Pushes[Name] ? [record?: Pushes[Name]] : [record: Pushes[Name]]

/** Tells the page that something changed. What was done stands, whether or not the page can hear of it. */
export function push<Name extends PushName>(channel: Name, ...[record]: Carried<Name>): void {
  const window = state.mainWindow
  if (!window || window.destroyed()) return
  try {
    window.send(channel, record ?? {})
  } catch (error) {
    appendRuntimeLog(`Aviso ${channel} não enviado: ${messageOf(error)}`)
  }
}
