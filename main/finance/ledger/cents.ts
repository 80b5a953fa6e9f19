import { toCents } from '../../../common/money'

/** Whole cents of an amount that somebody asks for; what is no number was meant to be another amount than nothing. */
export function askedCents(amount: unknown): number {
  if (!Number.isFinite(Number(amount))) throw new Error('Valor inválido.')
  return toCents(amount)
}
