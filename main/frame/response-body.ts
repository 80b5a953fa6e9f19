import { setImmediate as nextTurn } from 'node:timers/promises'
import { bytesInPieces } from './bytes-in-turns'
import { inTurns } from './turns'

/** A whole shop comes in tens of megabytes, faster than a slow computer finds the memory for them. */
const readAtOnce = 250_000

/**
 * The bytes of an answer from outside, unpacked; null as soon as they are more than allowed, whatever its headers
 * promised. No more than that is ever held.
 */
export async function bodyWithin(response: Response, most: number): Promise<Buffer | null> {
  if (Number(response.headers.get('content-length')) > most) {
    await response.body?.cancel()
    return null
  }
  const parts: Uint8Array[] = []
  let [size, rested] = [0, 0]
  // Leaving the loop ends the transfer.
  for await (const part of response.body ?? []) {
    size += part.length
    if (size > most) return null
    parts.push(part)
    if (size - rested < readAtOnce) continue
    rested = size
    await nextTurn()
  }
  return inTurns(bytesInPieces(parts))
}
