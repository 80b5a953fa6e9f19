import type { CartLine } from '../../../../../common/selling/sale'
import { codesOf } from './PartCard'

/** "Firmo FP-2041": of two pads for one car the number tells which one it is. */
export function PartOfLine({ line }: { line: CartLine }) {
  const codes = codesOf(line)
  return codes ? `${codes} • ` : null
}
