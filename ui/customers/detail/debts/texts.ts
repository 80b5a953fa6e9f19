/*
 * Turns a debt, an installment or a receipt of a customer into the Portuguese words that a screen
 * can show as they are. Each function works from the one record it is given and keeps no state, so
 * they can be called in whatever order the screen needs. Money goes through moneyText and dates
 * through formatDate or formatIsoDate; receiptAmount alone gives back a bare number. Whether
 * something is still owed is left to isOpen, for a debt's status as for the balance after a
 * consolidated receipt.
 */
import { numberOf, textOf } from '../../../../common/fields'
import type { CustomerDebt, CustomerReceipt } from '../../../../main/customers/detail/types'
import { moneyText } from '../../../shell/kit/fields/money-text'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import { formatDate, formatIsoDate } from '../../../shell/words/dates'
import { isOpen } from '../../list/lines'

/**
 * Text and type are chosen apart. A settled debt reads "Quitada" whatever its terms, but an
 * imported one keeps the type "info" even then, never "success". A booklet comes before the
 * source: imported with booklet_enabled 1, an open debt reads "Carnê parcelado", still as "info".
 */
export function debtStatus({ balance, booklet_enabled, source }: CustomerDebt): { text: string; type: NoticeType } {
  const open = isOpen(balance)
  const imported = source === 'imported'
  const terms = numberOf(booklet_enabled) === 1 ? 'Carnê parcelado' : imported ? 'Fiado importado' : 'Fiado / convênio'
  return { text: open ? terms : 'Quitada', type: imported ? 'info' : open ? 'warning' : 'success' }
}

/**
 * Without a sale number the sale's id stands in, and the debt's own id when that is null or 0:
 * sale_id 12 gives "Compra / venda #12".
 */
export const debtName = ({ sale_number, sale_id, id }: CustomerDebt): string =>
  `Compra / venda ${textOf(sale_number) || `#${sale_id || id}`}`

/** What was agreed, and how far it is kept. Only a debt of another program has an agreement beside its installments. */
export function debtFacts(debt: CustomerDebt): [string, string][] {
  const parts = debt.installments_detail
  // Agreement and installments may disagree, and the larger count wins: 5 by the agreement and 2
  // paid in the list show 5.
  const paid = Math.max(
    numberOf(debt.agreement_paid_installments),
    parts.filter(({ status }) => status === 'paid').length,
  )
  // A 0 counts as not given and falls through to the next source; the final 1 keeps the plan from
  // reading "0/0".
  const all = numberOf(debt.agreement_total_installments) || numberOf(debt.installments) || 1
  // Without an agreed amount, the first installment not yet paid gives it, in the order the list
  // has.
  const agreed =
    numberOf(debt.agreement_installment_amount) || numberOf(parts.find(({ status }) => status !== 'paid')?.amount)
  return [
    ['Valor original', moneyText(debt.principal)],
    ['Juros e acréscimos', moneyText(debt.interest_amount)],
    ['Próximo pagamento', formatDate(debt.next_due)],
    ['Parcela combinada', moneyText(agreed)],
    ['Plano', `${paid}/${all}`],
    ['Já recebido', moneyText(debt.paid_total)],
  ]
}

type Installment = CustomerDebt['installments_detail'][number]

export function installmentLine(installment: Installment): { name: string; amount: string; late: boolean } {
  const { status } = installment
  // Whatever is neither "paid" nor "overdue" reads as open, unknown statuses included.
  const state = status === 'paid' ? 'paga' : status === 'overdue' ? 'vencida' : 'em aberto'
  return {
    name: `${installment.installment_number}ª • ${formatIsoDate(installment.due_date)} • ${state}`,
    amount: moneyText(status === 'paid' ? installment.paid_amount : installment.balance),
    late: status === 'overdue',
  }
}

/**
 * A group amount of 0 is still taken; only null or undefined falls back to the receipt's own
 * amount.
 */
export const receiptAmount = ({ group_amount, amount }: CustomerReceipt): number => numberOf(group_amount ?? amount)

/** What a receipt was for, and what was left after it. */
export function receiptLines(receipt: CustomerReceipt): [string, string] {
  // A payment group decides both lines: with one, the second tells of the customer's whole debt;
  // without, of one installment and its purchase.
  const group = textOf(receipt.payment_group)
  const for_ = group
    ? `Recebimento consolidado • ${numberOf(receipt.group_installment_count) || 1} parcela(s) abatida(s) • `
    : textOf(receipt.sale_number) && `Venda ${receipt.sale_number} • `
  const first = `${for_}${formatIsoDate(receipt.payment_date)} • ${textOf(receipt.payment_method) || 'Não informado'}`
  if (group) {
    const after = receipt.customer_balance_after
    return [
      first,
      `Dívida antes ${moneyText(receipt.customer_balance_before)} • saldo total após ${isOpen(after) ? moneyText(after) : 'QUITADO'}`,
    ]
  }
  // Older receipts never knew what was left of the whole purchase.
  const left = receipt.balance_total_after
  // Named only above 0. The balance left is treated otherwise: a 0 there is a known figure and is
  // printed, while null or undefined counts as unknown.
  const interest = numberOf(receipt.carry_interest_amount)
  return [
    first,
    `Parcela antes ${moneyText(receipt.balance_before)}${
      left === null || left === undefined
        ? ' • recibo anterior: confira o saldo atual no documento'
        : ` • saldo da compra após ${moneyText(left)}`
    }${interest > 0 ? ` • juros ${moneyText(interest)}` : ''}`,
  ]
}
