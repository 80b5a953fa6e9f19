import { calendarDay } from '../../../common/dates'
import { listOf, positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import type { FinancialMode, InvoiceImportRequest } from '../../../common/purchasing/import'
import type { IncomingInvoice, InvoiceInstallment } from '../../../common/purchasing/invoice'
import { accounts } from '../../database/schema/finance'
import { insertRow } from '../../database/write-row'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'

const modes: readonly FinancialMode[] = ['paid', 'payable', 'receivable', 'none']

function modeOf({ financialMode, createPayables }: InvoiceImportRequest): FinancialMode {
  const named = textOf(financialMode).toLowerCase()
  if (!named && createPayables === false) return 'none'
  return modes.find(mode => mode === named) ?? 'payable'
}

export type FinancialPlan = { mode: FinancialMode; installments: InvoiceInstallment[] }

/** What is to be paid for an invoice, and when: to the cent what the invoice comes to. */
export function financialPlan(invoice: IncomingInvoice, request: InvoiceImportRequest): FinancialPlan {
  const mode = modeOf(request)
  const total = soundAmount(roundCurrency(invoice.total))
  const dueOn = (date: unknown) => calendarDay(date) || businessDate()
  if (mode === 'paid')
    return { mode, installments: [{ number: '1', dueDate: dueOn(request.paymentDate), amount: total }] }

  const asked = listOf(request.financialInstallments)
  const source = [asked, listOf(invoice.installments)].find(list => list.length) ?? [{ amount: total }]
  const installments = source.map(({ number, dueDate, amount }, place) => {
    return {
      number: textOf(number) || String(place + 1),
      dueDate: dueOn(dueDate),
      amount: roundCurrency(positive(amount)),
    }
  })
  if (mode === 'none') return { mode, installments }

  const last = installments.at(-1)!
  const planned = installments.reduce((sum, { amount }) => sum + amount, 0)
  last.amount = roundCurrency(last.amount + total - planned)
  if (last.amount < 0)
    throw new Error('Os valores da negociação financeira ultrapassam o total da NF-e. Revise as parcelas.')
  // Nobody could ever pay nothing, and it would stay among the open bills.
  return { mode, installments: installments.filter(({ amount }) => amount > 0) }
}

type Billed = {
  purchaseId: number
  supplierId: number | null
  person: string
  number: string
  stamp: string
  request: InvoiceImportRequest
}

/** Enters the invoice into the ledger, one entry for each installment. Answers how many there are. */
export function storeBills(
  { mode, installments }: FinancialPlan,
  { purchaseId, supplierId, person, number, stamp, request }: Billed,
): number {
  if (mode === 'none') return 0
  const isCredit = mode === 'receivable'
  const isPaid = mode === 'paid'
  for (const [place, { dueDate, amount }] of installments.entries()) {
    const installment = `${place + 1}/${installments.length}`
    insertRow(state.db, accounts, {
      type: isCredit ? 'receivable' : 'payable',
      description: `${isCredit ? 'Crédito' : 'NF-e'} ${number || purchaseId} • parcela ${installment}`,
      person,
      amount,
      due_date: dueDate,
      status: isPaid ? 'paid' : 'open',
      paid_at: isPaid ? paidAt(dueDate, stamp) : null,
      paid_amount: isPaid ? amount : 0,
      category: isCredit ? 'Créditos de fornecedor' : 'Compras',
      note: `Gerada pela importação do XML • ${textOf(request.paymentTerms)}`.trim(),
      supplier_id: supplierId,
      purchase_id: purchaseId,
      document_number: number,
      installment,
      payment_method: textOf(request.paymentMethod) || (isPaid ? 'Pago na entrada' : 'A definir'),
      created_at: stamp,
      updated_at: stamp,
    })
  }
  return installments.length
}

/** Money that was paid last month belongs to last month's result, whenever its invoice is entered. */
const paidAt = (day: string, stamp: string): string => (day < businessDate() ? `${day}T12:00:00` : stamp)
