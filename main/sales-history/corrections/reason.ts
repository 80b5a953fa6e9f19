import { textOf } from '../../../common/fields'

/** Nobody reads more, and the audit keeps it for ever. */
const longest = 1000

/** Why a stored sale is changed, on one line. */
export function reasonOf(reason: unknown): string {
  const text = textOf(reason).replace(/\s+/g, ' ')
  if (text.length > longest) throw new Error(`O motivo pode ter até ${longest} caracteres. Resuma o motivo.`)
  return text
}
