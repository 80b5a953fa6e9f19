/*
 * Turns an invoice's total and installments into the financial terms under which it is entered,
 * and edits those terms. The start is built from what the invoice tells; each later step takes a
 * negotiation and returns a changed copy, so the one passed in stays as it was. Adding or removing
 * an installment does not change the amounts of the others, so the sum can differ from the total
 * until it is balanced. Such a difference can be looked up among the invoice's own taxes and
 * charges.
 */
import { calendarDay } from '../../../../common/dates'
import { roundCurrency } from '../../../../common/money'
import type { FinancialMode, Negotiation } from '../../../../common/purchasing/import'
import type { IncomingInvoice, InvoiceInstallment } from '../../../../common/purchasing/invoice'

const inOne = (dueDate: string, amount: number): InvoiceInstallment[] => [{ number: '1', dueDate, amount }]

export function negotiationOf(
  invoice: { total: number; installments: readonly InvoiceInstallment[] },
  today: string,
): Negotiation {
  const total = roundCurrency(invoice.total)
  // An entry with neither a date nor an amount above 0 tells nothing. If none is left, the invoice
  // counts as paid today in one sum.
  const told = invoice.installments.filter(({ dueDate, amount }) => dueDate || amount > 0)
  return {
    financialMode: told.length ? 'payable' : 'paid',
    financialInstallments: told.length
      ? told.map(({ number, dueDate, amount }, at) => ({
          number: number || String(at + 1),
          dueDate: calendarDay(dueDate) || today,
          amount: amount || (at ? 0 : total),
        }))
      : inOne(today, total),
    paymentDate: today,
    paymentMethod: 'A definir',
    paymentTerms: told.length ? `${told.length} parcela(s) conforme XML` : 'À vista',
  }
}

/** Whether the bills are those that the invoice itself names. */
export const isAsInvoiced = (negotiation: Negotiation, invoiced: Negotiation): boolean =>
  JSON.stringify(billsOf(negotiation)) === JSON.stringify(billsOf(invoiced))

/**
 * Numbers are left out, so renumbering alone is no change. Modes without installments give an
 * empty list, which makes any two of them equal here.
 */
const billsOf = ({ financialMode, financialInstallments }: Negotiation) =>
  isInInstallments({ financialMode }) ? financialInstallments.map(({ dueDate, amount }) => [dueDate, amount]) : []

/**
 * Changing to paid replaces the installments with one for the total on the payment date. The other
 * modes leave them in place.
 */
export function withMode(negotiation: Negotiation, financialMode: FinancialMode, total: number): Negotiation {
  const { paymentDate, paymentTerms } = negotiation
  const terms = {
    paid: 'À vista',
    payable: paymentTerms || 'A prazo',
    receivable: 'Crédito do fornecedor',
    none: 'Sem lançamento financeiro',
  }
  return {
    ...negotiation,
    financialMode,
    paymentTerms: terms[financialMode],
    ...(financialMode === 'paid' && { financialInstallments: inOne(paymentDate, total) }),
  }
}

/**
 * Rounded after adding, so that binary fractions such as 0.1 + 0.2 do not show up as a missing
 * amount.
 */
const sumOf = (installments: readonly InvoiceInstallment[]): number =>
  roundCurrency(installments.reduce((sum, { amount }) => sum + amount, 0))

/** What the installments are short of the invoice; below 0 where they are too much. */
export const missingAmount = ({ financialInstallments }: Negotiation, total: number): number =>
  roundCurrency(total - sumOf(financialInstallments))

type Charged = Pick<IncomingInvoice, 'taxComponents' | 'freight' | 'insurance' | 'other' | 'discount'>

/** Which of the invoice's own amounts a difference comes to; empty where none does. */
export function namedAmount(
  difference: number,
  { taxComponents, freight, insurance, other, discount }: Charged,
): string {
  const { ipi, icmsSt, fcpSt, icmsRelief, ibs, cbs, selectiveTax } = taxComponents
  const named: [name: string, amount: number][] = [
    ['IBS, CBS e imposto seletivo', ibs + cbs + selectiveTax],
    ['IPI', ipi],
    ['ICMS-ST', icmsSt + fcpSt],
    ['ICMS desonerado', icmsRelief],
    ['frete', freight],
    ['seguro', insurance],
    ['outras despesas', other],
    ['desconto', discount],
  ]
  // Amounts of 0 are passed over, so a difference of 0 has no name. The sign does not count, and
  // where two amounts are equal the earlier in the list wins.
  return named.find(([, amount]) => amount && roundCurrency(amount) === Math.abs(difference))?.[0] ?? ''
}

/**
 * The new installment falls a month after the last one, or after today if there is none or it has
 * no date. It takes what is missing, and 0 where the others already exceed the total.
 */
export function withOneMore(negotiation: Negotiation, total: number, today: string): Negotiation {
  const { financialInstallments: installments } = negotiation
  const next = {
    number: String(installments.length + 1),
    dueDate: monthLater(installments.at(-1)?.dueDate || today),
    amount: Math.max(0, missingAmount(negotiation, total)),
  }
  return { ...negotiation, financialInstallments: [...installments, next] }
}

/** The same day of the next month. One that it lacks runs over into the month after. */
function monthLater(date: string): string {
  // Date.UTC counts months from 0, so the month as written, counted from 1, is already the next
  // one: 2027-12-10 gives 2028-01-10.
  const [year, month, day] = date.split('-').map(Number)
  return new Date(Date.UTC(year!, month!, day!)).toISOString().slice(0, 10)
}

/**
 * Those that stay are numbered from 1 again. The removed amount is not shared out among them.
 */
export const withoutInstallment = (negotiation: Negotiation, at: number): Negotiation => ({
  ...negotiation,
  financialInstallments: negotiation.financialInstallments
    .filter((_, place) => place !== at)
    .map((installment, place) => ({ ...installment, number: String(place + 1) })),
})

/** The last installment takes what is missing, or too much. */
export function balanced(negotiation: Negotiation, total: number): Negotiation {
  const { financialInstallments: installments } = negotiation
  // Needs at least one installment.
  const last = installments.at(-1)!
  // With 60 and 40 for a total of 90, 10 are too much and the last becomes 30. It stops at 0, so
  // if the earlier ones alone exceed the total, a difference stays.
  const amount = Math.max(0, roundCurrency(last.amount + missingAmount(negotiation, total)))
  return { ...negotiation, financialInstallments: [...installments.slice(0, -1), { ...last, amount }] }
}

export const isInInstallments = ({ financialMode }: Pick<Negotiation, 'financialMode'>): boolean =>
  financialMode === 'payable' || financialMode === 'receivable'
