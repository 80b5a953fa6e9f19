const pieceChars = 64_000
const mostEntries = 1000

/**
 * The entries of a list as JSON, without its brackets, as many together as make a piece: each may be a row or a whole day.
 * One text of megabytes takes the engine three times as long, and whoever waits for a turn waits for all of it.
 */
export function* entriesInPieces(entries: readonly unknown[], most = mostEntries): Generator<string> {
  for (let at = 0, many = 1; at < entries.length; ) {
    const text = JSON.stringify(entries.slice(at, at + many)).slice(1, -1)
    yield text
    at += many
    many = Math.min(most, Math.ceil((many * pieceChars) / (text.length + 1)))
  }
}
