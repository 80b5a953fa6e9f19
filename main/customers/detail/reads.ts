import { messageOf } from '../../frame/failure'

/** Reads a part of the answer; what cannot be read is missing from it, and a warning says so. */
export type Read = <Value>(label: string, fallback: Value, read: () => Value) => Value

/** One damaged table must not hide all the rest that the shop knows about a customer. */
export function guardedReads(): { read: Read; warnings: string[] } {
  const warnings: string[] = []
  const read: Read = (label, fallback, read) => {
    try {
      return read()
    } catch (error) {
      const warning = `${label}: ${messageOf(error) || 'falha desconhecida'}`
      console.error(`[customer:detail] ${warning}`)
      warnings.push(warning)
      return fallback
    }
  }
  return { read, warnings }
}
