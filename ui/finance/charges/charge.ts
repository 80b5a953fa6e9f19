import { chargeIdOf, saidOfCharge } from '../../../common/finance/charge'
import { roundCurrency } from '../../../common/money'
import { pixProviderName } from '../../../common/selling/pix-providers'
import { foldSearchText } from '../../../common/text'
import type { ResultOf } from '../../../main/program/channels'

export type Charge = ResultOf<'finance:charges'>[number]
type Kind = 'boleto' | 'pix'

export const kindOf = ({ booklet_payment_kind, charge_type }: Charge): Kind =>
  (booklet_payment_kind || charge_type) === 'boleto' ? 'boleto' : 'pix'

/** Nobody can pay it any more, whatever became of the installment. */
export const hasEnded = ({ booklet_payment_status }: Charge): boolean =>
  saidOfCharge(booklet_payment_status).is === 'ended'

/** The provider made it, though it may not have said where its document is. */
export const wasIssued = (charge: Charge): boolean => chargeIdOf(charge) !== ''

export const isReady = (charge: Charge): boolean =>
  !!charge.booklet_payment_id && !!charge.booklet_payment_url && !hasEnded(charge)

export const isOpen = ({ status }: Pick<Charge, 'status'>): boolean => status === 'open' || status === 'overdue'

export const dueOf = (charge: Charge): number =>
  isOpen(charge) ? Math.max(0, roundCurrency(charge.amount - charge.paid_amount)) : 0

export const providerOf = ({ booklet_payment_provider: provider }: Charge): string =>
  provider ? pixProviderName(provider) : 'Provedor configurado'

export function stateOf(charge: Charge): string {
  const { status, booklet_payment_status: said } = charge
  if (hasEnded(charge))
    return said === 'rejected' || said === 'declined' ? 'Recusado pelo provedor' : 'Encerrado no provedor'
  if (status === 'paid') return 'Pago'
  if (status === 'cancelled') return 'Cancelado'
  if (status === 'overdue') return 'Vencido'
  // A Pix has its code, and needs no page of its own.
  if (isReady(charge) || (kindOf(charge) === 'pix' && charge.booklet_payment_id)) return 'Aguardando pagamento'
  return said === 'scheduled' ? 'Emissão programada' : 'Emissão pendente'
}

export type ChargeFilter = { search: string; kind: Kind | ''; status: string }
export const everyCharge: ChargeFilter = { search: '', kind: '', status: '' }

export const kindChoices = [
  ['', 'Boletos e Pix'],
  ['boleto', 'Boleto bancário'],
  ['pix', 'Pix'],
] as const
export const statusChoices = [
  ['', 'Todas as situações'],
  ['open', 'Em aberto'],
  ['overdue', 'Vencidos'],
  ['unissued', 'Ainda não emitidos'],
  ['paid', 'Pagos'],
  ['cancelled', 'Cancelados'],
] as const

export function isAskedFor(charge: Charge, { search, kind, status }: ChargeFilter): boolean {
  if (kind && kindOf(charge) !== kind) return false
  if (status === 'open' && !isOpen(charge)) return false
  if (status === 'unissued' && (charge.booklet_payment_id || !isOpen(charge))) return false
  if (!['', 'open', 'unissued'].includes(status) && charge.status !== status) return false
  const { customer_name, booklet_code, sale_id, booklet_boleto_line } = charge
  const words = [customer_name, booklet_code, sale_id, booklet_boleto_line].join(' ')
  return !search || foldSearchText(words).includes(foldSearchText(search))
}

/**
 * What is asked for, and what was so when it came into sight: paid meanwhile, a charge stays there and says so. `seen` is
 * remembered as long as the same is asked.
 */
export function chargesInSight(charges: readonly Charge[], filter: ChargeFilter, seen: Set<number>): Charge[] {
  const found = charges.filter(charge => seen.has(charge.id) || isAskedFor(charge, filter))
  for (const { id } of found) seen.add(id)
  return found
}

/** The money comes straight to the shop, and no provider hears of it. */
const isOnOwnKey = ({ booklet_payment_id }: Charge): boolean => !!booklet_payment_id?.startsWith('MANUAL-')

const debtsInRound = 10

/**
 * The debts that a round asks the providers about, what is due first before the others. Where they are many, the next round
 * goes on from there, so that each has its turn.
 */
export function debtsOfRound(charges: readonly Charge[], round: number): number[] {
  const open = charges
    .filter(charge => isOpen(charge) && wasIssued(charge) && !hasEnded(charge) && !isOnOwnKey(charge))
    .sort((one, other) => one.due_date.localeCompare(other.due_date))
  const debts = [...new Set(open.map(({ credit_sale_id }) => credit_sale_id))]
  const start = (round % Math.max(1, Math.ceil(debts.length / debtsInRound))) * debtsInRound
  return debts.slice(start, start + debtsInRound)
}
