import { type Fields, textOf } from '../fields'

/* How the Pix code or bank slip of an installment stands at its provider. Whoever wants to know asks here. */

export type Charge =
  | { is: 'none' }
  /** A slip that is issued closer to its due date. */
  | { is: 'scheduled' }
  /** The provider would still collect it; empty where it says no end. What was begun before that may arrive later. */
  | { is: 'payable'; until: string }
  /** The provider has the money and keeps it for the shop. */
  | { is: 'paid' }
  /** Nobody can pay it any more, or the money went back. */
  | { is: 'ended'; wentBack: boolean }

const paidStatuses = ['approved', 'paid', 'accredited']
const wentBackStatuses = ['refunded', 'reversed', 'charged_back']
const endedStatuses = ['cancelled', 'canceled', 'rejected', 'declined', 'expired', 'failed', ...wentBackStatuses]

/** What a provider's own word says. One that nobody here knows may still be paid. */
export function saidOfCharge(status: unknown, until = ''): Charge {
  const said = textOf(status).toLowerCase()
  if (paidStatuses.includes(said)) return { is: 'paid' }
  if (endedStatuses.includes(said)) return { is: 'ended', wentBack: wentBackStatuses.includes(said) }
  return { is: 'payable', until }
}

const undocumented = /^O Mercado Pago criou o boleto (\d+), mas não devolveu o link do documento\./

/** The name that an installment's charge has at its provider; empty for none. Some slips were stored by a sentence alone. */
export const chargeIdOf = (installment: Fields): string =>
  textOf(installment.booklet_payment_id) || (undocumented.exec(textOf(installment.booklet_admin_note))?.[1] ?? '')

/** A code on the shop's own key is known to no provider. */
const isOnOwnKey = (id: string): boolean => id.startsWith('MANUAL-')

export function chargeOf(installment: Fields): Charge {
  const id = chargeIdOf(installment)
  const { booklet_payment_status: status, booklet_expires_at: until } = installment
  if (!id) return { is: textOf(status) === 'scheduled' ? 'scheduled' : 'none' }
  return isOnOwnKey(id) ? { is: 'none' } : saidOfCharge(status, textOf(until))
}

const words = (statuses: readonly string[]): string => statuses.map(status => `'${status}'`).join(', ')

/** The same for the database, of the column that holds the provider's word. */
export const saysPaid = (column: string) => `${column} IN (${words(paidStatuses)})`
export const saysEnded = (column: string) => `${column} IN (${words(endedStatuses)})`
