import { textOf } from '../fields'

const longest = 36_500

/** Both ends of "so many days without a purchase", as somebody typed them; null for an end that was left open. */
export function purchaseDays(from: unknown, to: unknown): { least: number | null; most: number | null } {
  const [least, most] = [daysOf(from), daysOf(to)]
  if (least !== null && most !== null && least > most) throw new Error('O mínimo de dias não pode superar o máximo.')
  return { least, most }
}

function daysOf(typed: unknown): number | null {
  const text = textOf(typed)
  if (!text) return null
  if (!/^\d+$/.test(text) || Number(text) > longest) throw new Error('Informe dias entre 0 e 36500.')
  return Number(text)
}
