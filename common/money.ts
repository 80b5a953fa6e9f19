/** Rounds reais to cents. Every amount goes through here at every step, so that screen, sale and paper agree. */
export function roundCurrency(value: unknown): number {
  const amount = Number(value)
  if (Number.isNaN(amount)) return 0
  return Math.round(amount * 100) / 100
}

/** Whole cents, for comparing two amounts: reais as floating numbers never compare well. */
export const toCents = (value: unknown): number => Math.round(roundCurrency(value) * 100)

// Less than half a cent below nothing is shown as nothing, not as a debt of "-R$ 0,00".
const reais = new Intl.NumberFormat('pt-BR', { style: 'currency', currency: 'BRL', signDisplay: 'negative' })

/** "R$ 1.234,50", with the no-break space that keeps the sign and the amount on one line. */
export const currency = (value: unknown): string => reais.format(Number(value || 0) || 0)
