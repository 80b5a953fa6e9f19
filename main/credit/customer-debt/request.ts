/*
 * Turns a raw request into a payment that is ready to be booked. wholeDebtPaymentOf reads a fresh
 * quote, compares it with the plan the caller saw, fixes the amounts and checks date, method and
 * note. The money tendered ends up as a part applied to the debt and an excess.
 */
import { randomUUID } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { Approver } from '../../access/authorize'
import { assertHostMasterWrite } from '../../computer/role'
import { askedAmount, askedMethod, askedNote, askedPaymentDate, splitExcess } from '../receive/asked'
import { sharesOf } from './allocate'
import { customerDebtQuote } from './quote'
import type { CustomerDebtQuote, CustomerDebtReceiveRequest } from './types'

export type Debtor = { id: number; name: string; document: string }

export type WholeDebtPayment = {
  requestId: string
  customer: Debtor
  approver: Approver
  quote: CustomerDebtQuote
  tendered: number
  applied: number
  date: string
  method: string
  note: string
} & ReturnType<typeof splitExcess>

export function requestIdOf(value: unknown): string {
  // Without an id a new UUID is made, whose 36 characters fit the pattern below. Such a request
  // cannot be recognised if it is sent again.
  const id = textOf(value) || randomUUID()
  if (!/^[\w-]{12,100}$/.test(id)) throw new Error('Identificação do recebimento inválida. Abra novamente.')
  return id
}

export const debtChanged = 'A dívida mudou. Atualize a conferência antes de receber.'

/** Everything that can be refused is refused here, before anything is written. */
export function wholeDebtPaymentOf(
  request: CustomerDebtReceiveRequest,
  customer: Debtor,
  approver: Approver,
): Omit<WholeDebtPayment, 'requestId'> {
  const quote = customerDebtQuote(customer.id)
  // A request without a planHash skips this comparison.
  if (request.planHash && request.planHash !== quote.planHash) throw new Error(debtChanged)
  if (!quote.rows.length) throw new Error('Este cliente não possui dívida em aberto. Atualize a tela.')
  const tendered = askedAmount(request.amount) ?? quote.total
  // Owing 80 and bringing 100 gives 80 applied and an excess of 20 for splitExcess; bringing 50
  // gives 50 applied and no excess.
  const applied = Math.min(tendered, quote.total)
  // What counts is the rows that the applied amount reaches, not the whole quote.
  if (sharesOf(quote.rows, applied).some(({ row }) => row.fromHost))
    assertHostMasterWrite('Os lançamentos recebidos do Host')
  const date = askedPaymentDate(request.paymentDate)
  const method = askedMethod(request.paymentMethod)
  return {
    customer,
    approver,
    quote,
    tendered,
    applied,
    date,
    method,
    note: askedNote(request.note),
    ...splitExcess(roundCurrency(tendered - applied), method, request.excessDisposition),
  }
}
