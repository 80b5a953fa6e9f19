import { textOf, writtenNumber } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { momentOf } from '../../../main/frame/clock'

export const shortText = (value: unknown, most = 200): string => textOf(value).slice(0, most)

export const digits = (value: unknown): string => digitsOf(shortText(value))

const mostReais = 1_000_000

/** Reais as somebody typed them, in cents. What is no amount is refused, and never taken for nothing. */
export function centsIn(value: unknown): number {
  const reais = typeof value === 'string' ? writtenNumber(value) : Number(value ?? 0)
  if (!Number.isFinite(reais) || reais < 0 || reais > mostReais) throw new Error('Informe um valor válido.')
  return Math.round(reais * 100)
}

export function identifier(value: unknown): number {
  const id = Number(value)
  if (!Number.isSafeInteger(id) || id < 1) throw new Error('Identificador inválido.')
  return id
}

/** When a delivery is wanted; '' for as soon as possible. */
export function wantedAt(value: unknown, refusal: string): string {
  const text = shortText(value, 80)
  const moment = momentOf(text)
  if (text && !moment) throw new Error(refusal)
  return moment
}
