import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'

/** What each subsystem stops when the program ends: controllers, devices, helper programs. May be called twice. */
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
