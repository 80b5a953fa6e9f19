/*
 * Writes the WhatsApp text of what a customer still owes, either the whole debt or a chosen part.
 * Both start from the same list of open installments, late ones first, and take their sums from
 * owedSums, so lines and totals rest on the same rows. The whole debt also takes in other debts
 * besides credit sales; the chosen part leaves those out. Each returns phone, message and sums
 * without sending anything.
 */
import { dayText } from '../../../../common/dates'
import { idOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { businessDate } from '../../../frame/clock'
import { getSetting } from '../../../frame/settings'
import { isOwed, openBalance, owedStatus } from '../../open-balance'
import { type Debtor, debtor, otherDebts, owedSums, type StatementLine, statementLines } from '../statement'
import { debtKind } from '../words'

/**
 * A company name made of spaces counts as none.
 */
const storeName = () => getSetting('company_name').trim() || 'Nossa empresa'
const phoneOf = ({ whatsapp, phone }: Debtor) => textOf(whatsapp) || textOf(phone)

/** What is still to be paid, what is late first. */
const owedLines = (customerId: number): StatementLine[] =>
  statementLines(customerId, "i.status <> 'overdue', i.due_date, i.id").filter(isOwed)

const late = ({ status }: { status: string }) => (status === 'overdue' ? ' • VENCIDA' : '')

/** Everything that a customer owes. */
export function customerDebtWhatsAppReceipt(customerId: unknown) {
  const customer = debtor(customerId)
  // The sort starts with status <> 'overdue', which is 0 for a late line and 1 for the others, so
  // late ones come first, then by due date and id.
  const lines = owedLines(customer.id)
  const debts = otherDebts(customer.id)
  // Having just one of the two kinds of debt is enough for a statement.
  if (!lines.length && !debts.length) throw new Error('Este cliente não possui dívida em aberto.')
  const { fiado, booklet, others, total } = owedSums(lines, debts)
  const message = [
    `📋 *EXTRATO TOTAL DA DÍVIDA — ${storeName()}*`,
    '',
    `Olá, *${customer.name}*! Segue seu saldo atualizado:`,
    `• Fiado / convênio: *${currency(fiado)}*`,
    `• Carnê parcelado: *${currency(booklet)}*`,
    ...(others ? [`• Outras contas: *${currency(others)}*`] : []),
    `• *Total em aberto: ${currency(total)}*`,
    '',
    '*Parcelas em aberto:*',
    ...lines.map(line => {
      const { booklet_enabled, sale_number, installment_number, installments, due_date } = line
      const debt = `${debtKind(booklet_enabled)} • venda ${sale_number} • ${installment_number}/${installments}`
      return `• ${debt} • ${dayText(due_date)} • ${currency(openBalance(line))}${late(line)}`
    }),
    ...debts.map(debt => {
      // A debt without a due date is judged as if it were due today.
      const status = owedStatus(debt.due_date || businessDate())
      return `• ${textOf(debt.description) || 'Conta'} • ${dayText(debt.due_date)} • ${currency(openBalance(debt))}${late({ status })}`
    }),
    '',
    'Se já pagou alguma parcela, envie o comprovante para conferirmos.',
  ].join('\n')
  return { phone: phoneOf(customer), message, customerId: customer.id, total, fiado, booklet }
}

/**
 * The two lists add up: an installment is taken when it is named itself or when its whole debt is.
 */
export type ChosenDebts = {
  customerId: number
  installmentIds?: readonly number[]
  /** Whole debts, with all that is open of them. */
  creditSaleIds?: readonly number[]
}

/**
 * Upper limit for each of the two lists, counted after doubles are gone.
 */
const mostChosen = 500
/**
 * Wrapping and flattening accepts a missing list and a single value as well as an array. Ids that
 * come out as zero are dropped and doubles merged before the cut, so 1, 2, 2 uses two places of
 * the limit, not three. Ids beyond it are left out without an error.
 */
const chosen = (ids: readonly unknown[] | undefined): Set<number> =>
  new Set([...new Set([ids ?? []].flat().map(idOf).filter(Boolean))].slice(0, mostChosen))

/** Some of what a customer owes. */
export function selectedCustomerDebtWhatsAppReceipt({ customerId, installmentIds, creditSaleIds }: ChosenDebts) {
  const customer = debtor(customerId)
  const [installments, debts] = [chosen(installmentIds), chosen(creditSaleIds)]
  if (!installments.size && !debts.size) throw new Error('Selecione ao menos um fiado para enviar.')
  // Filtering the customer's own open lines keeps out ids of other customers and paid
  // installments. A line chosen both by itself and through its debt still appears once.
  const lines = owedLines(customer.id).filter(
    ({ id, credit_sale_id }) => installments.has(id) || debts.has(credit_sale_id),
  )
  // Reached when ids were given but none of them is open for this customer any more.
  if (!lines.length) throw new Error('Os fiados selecionados já foram pagos ou não estão mais disponíveis.')
  const { total } = owedSums(lines)
  // Counts debts, not installments: one line of the first debt and two of the second make 2
  // purchases and 3 installments.
  const purchaseCount = new Set(lines.map(({ credit_sale_id }) => credit_sale_id)).size
  const message = [
    `📋 *FIADOS SELECIONADOS — ${storeName()}*`,
    '',
    `Olá, *${customer.name}*! Seguem os lançamentos escolhidos:`,
    `• ${purchaseCount} compra(s)`,
    `• ${lines.length} parcela(s) em aberto`,
    `• *Total selecionado: ${currency(total)}*`,
    '',
    '*Detalhes:*',
    ...lines.map(line => {
      const { booklet_enabled, sale_number, installment_number, installments, due_date } = line
      const debt = `${debtKind(booklet_enabled)} • venda ${sale_number} • parcela ${installment_number}/${installments}`
      return `• ${debt} • ${dayText(due_date)} • *${currency(openBalance(line))}*${late(line)}`
    }),
    '',
    'Se já realizou algum pagamento, envie o comprovante para conferirmos.',
  ].join('\n')
  return {
    phone: phoneOf(customer),
    message,
    customerId: customer.id,
    total,
    purchaseCount,
    installmentCount: lines.length,
  }
}
