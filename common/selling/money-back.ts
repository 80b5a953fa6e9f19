import { currency, toCents } from '../money'

/** Money that came in outside the drawer, by the name that the till shows. */
export type MoneyOutside = { name: string; amount: number }

/** "R$ 60,00 por PIX e R$ 40,00 por Débito"; '' where there is none. */
function sumsByName(money: readonly MoneyOutside[]): string {
  const sums = new Map<string, number>()
  for (const { name, amount } of money) if (amount > 0) sums.set(name, (sums.get(name) ?? 0) + amount)
  const parts = [...sums].map(([name, amount]) => `${currency(amount)} por ${name}`)
  const last = parts.pop() ?? ''
  return parts.length ? `${parts.join(', ')} e ${last}` : last
}

/** "Devolva R$ 60,00 por PIX e R$ 40,00 por Débito: o programa não devolve."; '' where nothing came in outside. */
export function moneyBackText(received: readonly MoneyOutside[]): string {
  const sums = sumsByName(received)
  return sums && `Devolva ${sums}: o programa não devolve.`
}

/** "Cobre mais R$ 89,70 por Débito."; '' where nothing is missing. */
function moneyMissingText(received: readonly MoneyOutside[]): string {
  const sums = sumsByName(received.map(({ name, amount }) => ({ name, amount: -amount })))
  return sums && `Cobre mais ${sums}.`
}

/**
 * Cash that the customer gets back, or below 0 pays, and whether a register is open whose drawer follows. It is `uncounted`
 * where it may never change hands, as for a sale that no drawer ever had: only who hands it over knows.
 */
export type CashToHand = { amount: number; inDrawer: boolean; uncounted?: boolean }

/** What is to be done with it; '' where there is none. */
export function cashToHandText({ amount, inDrawer, uncounted }: CashToHand): string {
  if (!toCents(amount)) return ''
  const sum = currency(Math.abs(amount))
  if (uncounted) {
    const [happens, step] = amount > 0 ? ['saírem', 'a sangria'] : ['entrarem', 'o suprimento']
    return `O caixa não conta ${sum} desta venda. Se ${happens} em dinheiro, registre ${step}.`
  }
  if (amount > 0) return inDrawer ? `Entregue ${sum} do caixa aberto.` : `Devolva ${sum} e registre a sangria.`
  return inDrawer ? `Receba ${sum} no caixa aberto.` : `Receba ${sum} e registre o suprimento.`
}

/**
 * All that somebody has to give back for a sale: the program moves none of it. A sale that was corrected may cost more than
 * was paid: what is still to be received stands below 0.
 */
export type ToGiveBack = { received: MoneyOutside[]; cash: CashToHand }

export const nothingToGiveBack: ToGiveBack = { received: [], cash: { amount: 0, inDrawer: true } }

export const giveBackText = ({ received, cash }: ToGiveBack): string =>
  [cashToHandText(cash), moneyBackText(received), moneyMissingText(received)].filter(Boolean).join(' ')
