import { onFirstUse } from './on-first-use'

/** Rounds reais to cents. Every amount goes through here at every step, so that screen, sale and paper agree. */
export function roundCurrency(value: unknown): number {
  const amount = Number(value)
  if (Number.isNaN(amount)) return 0
  return Math.round(amount * 100) / 100
}

/** Whole cents, for comparing two amounts: reais as floating numbers never compare well. */
export const toCents = (value: unknown): number => Math.round(roundCurrency(value) * 100)

/** An amount in equal parts of whole cents. The first parts take the cents that are left over. */
export function splitCurrency(amount: unknown, parts: unknown): number[] {
  const count = Math.max(1, Math.trunc(Number(parts)) || 1)
  const cents = toCents(amount)
  const share = Math.floor(cents / count)
  return Array.from({ length: count }, (_, index) => (share + (index < cents - share * count ? 1 : 0)) / 100)
}

/** No shop has more reais, pieces or kilos of anything, and far beyond it sums lose their cents. */
export const largestAmount = 999_999_999.99

/** An amount or a quantity that somebody asks to store, or a refusal when no shop could mean it. */
export function soundAmount(amount: number): number {
  if (Math.abs(amount) > largestAmount)
    throw new Error('Confira os valores: nenhum preço, custo, total ou estoque pode passar de 999.999.999,99.')
  return amount
}

// Less than half a cent below nothing is shown as nothing, not as a debt of "-R$ 0,00".
const reais = onFirstUse(
  () => new Intl.NumberFormat('pt-BR', { style: 'currency', currency: 'BRL', signDisplay: 'negative' }),
)

/** "R$ 1.234,50", with the no-break space that keeps the sign and the amount on one line. */
export const currency = (value: unknown): string => reais().format(Number(value || 0) || 0)
