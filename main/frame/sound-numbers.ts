/** Reais, grams or pieces: no shop has more of anything, and beyond it cents get lost. Barcodes and instants fit, too. */
const largest = 1e14

/** A number that no till could mean is refused at the door, before any sum, stock or report has to live with it. */
export function assertSoundNumbers(payload: unknown): void {
  if (typeof payload === 'number') {
    if (Math.abs(payload) <= largest) return
    throw new Error('Um dos números informados é grande demais ou não é um número. Confira os valores.')
  }
  if (typeof payload !== 'object' || payload === null || ArrayBuffer.isView(payload)) return
  for (const value of Array.isArray(payload) ? payload : Object.values(payload)) assertSoundNumbers(value)
}
