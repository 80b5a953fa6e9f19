import { checkDigit } from '../../../../common/documents'
import { digitsOf } from '../../../../common/text'

const keyLength = 44

/** The access key that a paper invoice repeats on each of its pages; empty where none is found. */
export function printedAccessKey(lines: readonly string[]): string {
  const inLines = lines.flatMap(line => keysIn(line, false))
  // A narrow print breaks it into two lines.
  const keys = new Set(inLines.length ? inLines : keysIn(lines.join('\n'), true))
  if (keys.size > 1) throw new Error('As fotos contêm chaves de notas diferentes. Separe uma nota por importação.')
  return [...keys][0] ?? ''
}

function keysIn(text: string, onlyProven: boolean): string[] {
  return (text.match(/\d[\d\s.-]{43,}/g) ?? []).map(digitsOf).flatMap(digits => {
    if (digits.length < keyLength) return []
    // Other figures may stand right beside it: the key is what proves itself among them.
    for (let at = 0; at + keyLength <= digits.length; at++) {
      const part = digits.slice(at, at + keyLength)
      if (isAccessKey(part)) return part
    }
    return digits.length === keyLength && !onlyProven ? digits : []
  })
}

/** Its month exists, its model is that of an invoice, and its last digit follows from all others. */
function isAccessKey(key: string): boolean {
  if (!/^[1-5]\d{3}(0[1-9]|1[0-2])\d{14}[56]5/.test(key)) return false
  return Number(key.at(-1)) === checkDigit(key.slice(0, -1))
}
