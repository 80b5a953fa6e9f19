/*
 * Turns a stored payment into a receipt, both as a page for the printer and as plain text for a
 * message. The payment is loaded by its reference, cut down to one customer's rows if one is
 * given, and completed with title, company and fallback words. Both outputs are built from that
 * same prepared value, so their sums and balance agree. Nothing is written to the database here.
 */
import { dayText } from '../../../common/dates'
import { currency, roundCurrency } from '../../../common/money'
import { escapeHtml } from '../../../common/text'
import { centred, row, rowIfAny, total } from '../../credit/documents/elements'
import { companyName } from '../../credit/documents/words'
import { settledBelow } from '../../credit/open-balance'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { compactPrintHtml } from '../../reports/compact-print'
import { bold, rowOf, section } from '../../reports/report-rows'
import { storedPayment } from './stored'
import type { FinanceReceipt, ReceiptRef, ReceiptRow, Recipient, StoredPayment } from './types'

/** The receipt of a payment over one entry or many. For one of several customers it shows what is theirs and no more. */
export function financeReceipt458(ref: ReceiptRef, customerId = 0): FinanceReceipt {
  const payment = storedPayment(ref)
  // A customerId of 0 stands for no choice and keeps the rows of everybody, those without a
  // customer included.
  const rows = customerId ? payment.rows.filter(row => row.customerId === customerId) : payment.rows
  // Without this check a customer outside the payment would get a receipt with no rows and a sum
  // of zero.
  if (customerId && !rows.length) throw new Error('Este cliente não faz parte do recebimento.')
  const shown = shownOf(payment, rows)
  return {
    number: payment.number,
    recipients: recipientsOf(rows),
    html: page(shown),
    message: message(shown),
    hasUnlinked: rows.some(row => !row.customerId),
  }
}

type Shown = StoredPayment & { title: string; company: string; day: string; whole: boolean }

/**
 * Prepares what both outputs show. If 60 went as 40 to one customer and 20 to another who owed 40,
 * the second one's receipt shows 20 paid and 20 left, not 60.
 */
function shownOf(payment: StoredPayment, rows: ReceiptRow[]): Shown {
  // The rows are either the payment's own or a selection of them, so equal length means that none
  // was left out.
  const whole = rows.length === payment.rows.length
  // This looks at the rows of the whole payment, not at the selected ones. A receipt for one
  // customer thus also loses the note when others shared the payment.
  const mixed = payment.rows.some(({ customerId }) => customerId !== rows[0]?.customerId)
  // Each amount is rounded before it is added and the running total after it, so that fractions of
  // a cent don't pile up.
  const sum = (amounts: (number | null)[]) =>
    roundCurrency(amounts.reduce<number>((total, amount) => total + roundCurrency(amount), 0))
  // The order matters: later entries replace those spread in from the payment. For a part of the
  // rows, the last block puts that part's sums in place of the totals and drops money handed over,
  // change and store credit, which belong to the payment as a whole.
  return {
    ...payment,
    rows,
    whole,
    title: payment.payable ? 'COMPROVANTE DE PAGAMENTO' : 'COMPROVANTE DE RECEBIMENTO',
    company: companyName(),
    day: dayText(payment.paymentDate) || 'Não informada',
    paymentMethod: payment.paymentMethod || 'Não informada',
    authorizedBy: payment.authorizedBy || 'Administrador',
    // It may speak of another customer.
    note: mixed ? '' : payment.note,
    ...(!whole && {
      amount: sum(rows.map(({ amount }) => amount)),
      remaining: sum(rows.map(({ remaining }) => remaining)),
      balanceLabel: 'Saldo das contas deste cliente após o pagamento',
      tenderedAmount: null,
      changeAmount: 0,
      storeCreditGenerated: 0,
    }),
  }
}

function recipientsOf(rows: readonly ReceiptRow[]): Recipient[] {
  // The set keeps a customer with several installments from being listed twice. A null id matches
  // no row in SQL, so entries without a customer add no recipient, and neither does a customer
  // whose row is gone.
  const ids = new Set(rows.map(({ customerId }) => customerId))
  return [...ids].flatMap(id =>
    statement<Recipient>(
      state.db,
      "SELECT id, name, COALESCE(NULLIF(whatsapp, ''), phone, '') AS phone FROM customers WHERE id = ?",
    ).all(id),
  )
}

/**
 * An empty text falls back as well, not just a missing one.
 */
const nameOf = ({ person }: ReceiptRow) => person || 'Cliente'
const entryOf = ({ description }: ReceiptRow) => description || 'Conta'
const installmentOf = ({ installment }: ReceiptRow) => installment || '1/1'

/** What is left of an entry; nothing where nobody wrote it down. */
function leftOf({ remaining, takenBack }: ReceiptRow, owes: string): string[] {
  // This comes first because the stored balance dates from the payment: an entry then at 0 would
  // otherwise still read as settled after the money went back.
  if (takenBack) return ['ESTORNADA']
  // A rest up to settledBelow counts as settled, so a leftover of rounding is not shown as debt.
  // With 20 left the text is "falta R$ 20,00".
  return remaining === null ? [] : [remaining <= settledBelow ? 'QUITADA' : `${owes} ${currency(remaining)}`]
}

function message(shown: Shown): string {
  // Change and store credit get a line only above zero. The amount handed over is left out only
  // when it is null, so a recorded 0 would be shown.
  const { amount, tenderedAmount, changeAmount, storeCreditGenerated, remaining, balanceLabel, note } = shown
  return [
    shown.title,
    shown.company,
    `Recibo: ${shown.number}`,
    `Data: ${shown.day}`,
    `Forma: ${shown.paymentMethod}`,
    `Valor registrado: ${currency(amount)}`,
    ...(tenderedAmount === null ? [] : [`Valor entregue: ${currency(tenderedAmount)}`]),
    ...(changeAmount > 0 ? [`Troco devolvido: ${currency(changeAmount)}`] : []),
    ...(storeCreditGenerated > 0 ? [`Crédito do cliente gerado: ${currency(storeCreditGenerated)}`] : []),
    '',
    'Detalhes:',
    ...shown.rows.map(row => {
      const entry = [nameOf(row), entryOf(row), installmentOf(row)].join(' • ')
      return [`${entry}: ${currency(row.amount)}`, ...leftOf(row, 'falta')].join(' • ')
    }),
    '',
    remaining === null ? balanceLabel : `${balanceLabel}: ${currency(remaining)}`,
    `Autorizado por: ${shown.authorizedBy}`,
    ...(note ? [`Observação: ${note}`] : []),
  ].join('\n')
}

function page(shown: Shown): string {
  // Unlike the message, the page shows neither the note nor the amount handed over. An unknown
  // balance reads "Não informado" beside its label, where the message prints the label alone.
  const { amount, changeAmount, storeCreditGenerated, remaining, balanceLabel } = shown
  return compactPrintHtml(
    shown.title,
    [
      centred(bold(shown.company), escapeHtml(`Recibo ${shown.number}`), shown.day),
      row('Forma', shown.paymentMethod),
      total('VALOR REGISTRADO', currency(amount)),
      ...rowIfAny('Troco devolvido', changeAmount),
      ...rowIfAny('Crédito gerado', storeCreditGenerated),
      section('CONTAS E PARCELAS ABATIDAS'),
      ...shown.rows.map(entryRow),
      total(balanceLabel, remaining === null ? 'Não informado' : currency(remaining)),
      centred(escapeHtml(`Autorizado por ${shown.authorizedBy}`), 'Comprovante não fiscal. Guarde esta referência.'),
    ].join('\n'),
  )
}

/**
 * The same parts as a line of the message, laid out as a printed row with the installment beneath.
 */
const entryRow = (entry: ReceiptRow): string =>
  rowOf(
    'row',
    entryOf(entry),
    [currency(entry.amount), ...leftOf(entry, 'Falta')],
    [`Parcela ${installmentOf(entry)}`],
    nameOf(entry),
  )
