/*
 * Turns the signed-in operator, or an actor read back from stored JSON text, into one shape: a
 * missing id becomes null and an empty name becomes 'Administrador'.
 */
import { textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { state } from '../../../main/frame/state'

/** Who did something, as the companies tell each other. */
export type Actor = { id: number | null; name: string }

export function currentActor(): Actor {
  const operator = state.currentOperator
  return { id: operator?.id ?? null, name: textOf(operator?.name).slice(0, 100) || 'Administrador' }
}

export function storedActor(text: unknown): Actor {
  const { id, name } = storedRecord<Actor>(text)
  return { id: id ?? null, name: textOf(name) || 'Administrador' }
}
