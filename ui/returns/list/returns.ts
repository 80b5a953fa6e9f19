/*
 * Turns stored returns and pending containers into the words and lists that the screens show. All
 * of it is pure: `setApart` derives the quarantine list from the history, the text helpers fall
 * back step by step when a field is empty, and `moneyFacts` splits a receipt into named amounts.
 */
import { textOf } from '../../../common/fields'
import type { ListedReturnable } from '../../../main/returns/containers/list'
import type { ReturnDashboard } from '../../../main/returns/goods/types'
import type { ReturnFinancialReceipt } from '../../../main/returns/money/types'
import { formatIsoDate } from '../../shell/words/dates'

export type StoredReturn = ReturnDashboard['history'][number]
/**
 * Each item carries its whole return, so a row can show party, number and date without a lookup.
 */
export type ApartItem = StoredReturn['items'][number] & { returned: StoredReturn }

export const isCancelled = ({ status }: Pick<StoredReturn, 'status'>): boolean => status === 'cancelled'

/** What waits for somebody to decide where it goes. */
export const setApart = (history: readonly StoredReturn[]): ApartItem[] =>
  history.flatMap(returned =>
    returned.items.filter(item => item.quarantine_status === 'pending').map(item => ({ ...item, returned })),
  )

/**
 * Product names come first, then the names of the financial items, then a general phrase. An empty
 * item list joins to an empty text and so reaches the phrase as well.
 */
export const goodsText = ({ product_names, financial }: Pick<StoredReturn, 'product_names' | 'financial'>): string =>
  textOf(product_names) || financial?.items.map(({ name }) => name).join(', ') || 'Produtos devolvidos'

export const partyText = ({
  customer_name,
  return_type,
}: Pick<StoredReturn, 'customer_name' | 'return_type'>): string =>
  textOf(customer_name) || (return_type === 'internal' ? 'Ocorrência interna' : 'Cliente não informado')

type Due = Pick<ListedReturnable, 'due_date' | 'overdue'>

/**
 * Without a date the text is "Sem prazo", whatever `overdue` says.
 */
export const dueText = ({ due_date, overdue }: Due): string =>
  due_date ? `${overdue ? 'Atrasado • ' : 'Até '}${formatIsoDate(due_date)}` : 'Sem prazo'

/**
 * Any method other than `cash` is worded as PIX, so a new method needs its own case here.
 */
const refundWords = (method: string): string => (method === 'cash' ? 'em dinheiro' : 'em PIX')

/** What became of the money, in cents: what was handed over, or what of the credit is left. */
export function moneyFacts(receipt: ReturnFinancialReceipt): { name: string; cents: number }[] {
  // The total always comes first; the other parts appear only where they apply. A voucher adds
  // both what was issued and what is left, with a missing amount read as 0.
  const { amount_cents, debt_cents, refund, voucher_id, issued_cents, balance_cents } = receipt
  return [
    { name: 'Valor devolvido', cents: amount_cents },
    ...(debt_cents > 0 ? [{ name: 'Abatido no fiado', cents: debt_cents }] : []),
    ...(refund ? [{ name: `Reembolso ${refundWords(refund.method)}`, cents: refund.amount_cents }] : []),
    ...(voucher_id
      ? [
          { name: 'Crédito', cents: issued_cents ?? 0 },
          { name: 'Saldo', cents: balance_cents ?? 0 },
        ]
      : []),
  ]
}
