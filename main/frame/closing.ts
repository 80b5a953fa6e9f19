import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'

/** Filled at the start by the subsystems that have something to stop. Each may be stopped twice. */
export const closings: { name: string; stop(): void }[] = []

export function stopForGood(): void {
  for (const { name, stop } of closings) {
    try {
      stop()
    } catch (error) {
      appendRuntimeLog(`Encerramento de ${name}: ${messageOf(error)}`)
    }
  }
}
