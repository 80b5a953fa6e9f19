import { isValidCpfCnpj } from '../../../../common/documents'
import {
  accessKeyLength,
  bareAccessKey,
  isAccessKey,
  isProvenAccessKey,
  issuerOfKey,
} from '../../../../common/fiscal/access-key'

/** The access key that a paper invoice repeats on each of its pages; empty where none is found. */
export function printedAccessKey(lines: readonly string[]): string {
  const inLines = lines.flatMap(line => keysIn(line, false))
  // A narrow print breaks it into two lines.
  const keys = new Set(inLines.length ? inLines : keysIn(lines.join('\n'), true))
  if (keys.size > 1) throw new Error('As fotos contêm chaves de notas diferentes. Separe uma nota por importação.')
  return [...keys][0] ?? ''
}

/** Keys are figures, but for those whose issuer has letters in its CNPJ; what reads a photo makes small ones of them. */
function keysIn(text: string, onlyProven: boolean): string[] {
  const ofFigures = keysAmong(text.match(/\d[\d\s.-]{43,}/g), isProven, onlyProven ? isProven : () => true)
  if (ofFigures.length) return ofFigures
  const isIssued = (key: string) => isProven(key) && isValidCpfCnpj(issuerOfKey(key))
  return keysAmong(text.match(/\d[a-z\d\s.-]{42,}\d/gi), isIssued, onlyProven ? isIssued : hasForm)
}

/** The keys among runs of signs. A run that is just as long as a key may be one that was misread. */
function keysAmong(
  runs: readonly string[] | null,
  isKey: (signs: string) => boolean,
  mayBeKey: (signs: string) => boolean,
): string[] {
  return (runs ?? []).map(bareAccessKey).flatMap(signs => {
    // Other figures may stand right beside it: the key is what proves itself among them.
    for (let at = 0; at + accessKeyLength <= signs.length; at++) {
      const part = signs.slice(at, at + accessKeyLength)
      if (isKey(part)) return part
    }
    return signs.length === accessKeyLength && mayBeKey(signs) ? signs : []
  })
}

/** Its month exists, and its model is that of an invoice. */
const hasForm = (key: string): boolean => isAccessKey(key) && /^[1-5]\d{3}(0[1-9]|1[0-2]).{14}[56]5/.test(key)

const isProven = (key: string): boolean => hasForm(key) && isProvenAccessKey(key)
