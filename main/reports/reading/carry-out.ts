import { known } from './known'
import { answer } from './reader'
import type { Task } from './threads'

/** The work itself, the same in a thread and, where none can start, in the main process. */
export async function carryOut(task: Task): Promise<Uint8Array> {
  if ('reading' in task) return answer(task)
  const make = (known.makings as Record<string, (payload: unknown) => unknown>)[task.making]!
  const made = (await make(task.payload)) as string | Uint8Array
  return typeof made === 'string' ? Buffer.from(made) : made
}
