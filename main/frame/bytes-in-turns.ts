/** Lays parts together, one in each turn: a slow computer needs a moment to lay hands on tens of megabytes. */
export function* bytesInPieces(parts: readonly Uint8Array[]): Generator<unknown, Buffer<ArrayBuffer>> {
  const bytes = Buffer.allocUnsafeSlow(parts.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const part of parts) {
    bytes.set(part, at)
    at += part.length
    yield
  }
  return bytes
}
