import { currency, toCents } from '../money'

/** Money that came in outside the drawer, by the name that the till shows. */
export type MoneyOutside = { name: string; amount: number }

/** "Devolva R$ 60,00 por PIX e R$ 40,00 por Débito: o programa não devolve."; '' where nothing came in outside. */
export function moneyBackText(received: readonly MoneyOutside[]): string {
  const sums = new Map<string, number>()
  for (const { name, amount } of received) if (amount > 0) sums.set(name, (sums.get(name) ?? 0) + amount)
  const parts = [...sums].map(([name, amount]) => `${currency(amount)} por ${name}`)
  if (!parts.length) return ''
  const last = parts.pop()
  return `Devolva ${parts.length ? `${parts.join(', ')} e ` : ''}${last}: o programa não devolve.`
}

/** Cash that the customer gets back, or below 0 pays, and whether a register is open whose drawer follows. */
export type CashToHand = { amount: number; inDrawer: boolean }

/** What is to be done with it; '' where there is none. */
export function cashToHandText({ amount, inDrawer }: CashToHand): string {
  if (!toCents(amount)) return ''
  const sum = currency(Math.abs(amount))
  if (amount > 0) return inDrawer ? `Entregue ${sum} do caixa aberto.` : `Devolva ${sum} e registre a sangria.`
  return inDrawer ? `Receba ${sum} no caixa aberto.` : `Receba ${sum} e registre o suprimento.`
}

/** All that somebody has to give back for a sale: the program moves none of it. */
export type ToGiveBack = { received: MoneyOutside[]; cash: CashToHand }

export const nothingToGiveBack: ToGiveBack = { received: [], cash: { amount: 0, inDrawer: true } }

export const giveBackText = ({ received, cash }: ToGiveBack): string =>
  [cashToHandText(cash), moneyBackText(received)].filter(Boolean).join(' ')
